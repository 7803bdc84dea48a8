#pragma once
#include <vector>

#include "engine/objects/object.h"

namespace engine {

// The trail of a blade: its edge, from base to tip, at the moments in which it emitted. Pooled effects carry it:
// each time it is switched on it begins anew.
class WeaponTrail : public Component {
public:
    struct Edge {
        Vec3 base, tip;
        double time;
    };

    Ref<Node> base, tip;
    bool emit = true;
    float emitTime = 0;  // seconds that are left to emit; 0: without end
    float lifeTime = 1;  // seconds that an edge is seen
    const std::vector<Edge>& Edges() const { return edges_; }

    void OnWake() override { authoredEmitTime_ = emitTime; }
    void OnActivate() override;
    void OnDeactivate() override;
    void OnLateTick() override;

private:
    std::vector<Edge> edges_;
    Ref<SceneObject> trail_;  // what draws them
    float authoredEmitTime_ = 0;
};

}  // namespace engine
