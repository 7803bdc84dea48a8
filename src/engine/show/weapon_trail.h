#pragma once
#include <vector>

#include "engine/objects/object.h"
#include "engine/show/visible.h"

namespace engine {

// The trail of a moving blade: records the line from base to tip in each frame while `emit` is on. It starts
// again each time it is activated.
class WeaponTrail : public Component {
public:
    struct Edge {
        Vec3 base, tip;
        double time;
    };

    Ref<Node> base, tip;
    bool emit = true;
    float emitTime = 0;  // seconds left to emit; 0: no limit
    float lifeTime = 1;  // seconds until an edge is removed
    const std::vector<Edge>& Edges() const { return edges_; }

    void OnPresence(bool here) override { Visible::Set(*this, here); }
    void OnWake() override { authoredEmitTime_ = emitTime; }
    void OnActivate() override;
    void OnDeactivate() override;
    void OnLateTick() override;

private:
    std::vector<Edge> edges_;
    Ref<SceneObject> trail_;  // an object with the renderer of the trail
    float authoredEmitTime_ = 0;
};

}  // namespace engine
