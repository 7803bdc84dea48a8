#pragma once
#include "navigation/movers/move_base.h"

namespace engine {
class ClipPlayer;
}

// Walks its object to where the ground is tapped, in scenes without a server.
class MapMove : public engine::Component {
public:
    void OnWake() override;
    void OnTick() override;

    virtual void FaceTo(engine::SceneObject* target);
    virtual void FaceTo(engine::Vec3 position);
    virtual void OnStatusChanged();
    virtual void Stop() { SetStatus(MoveStatus::Stopped); }
    MoveStatus Status() const { return status; }

    static void Describe(engine::Class<MapMove>& c);

private:
    void SetStatus(MoveStatus value);
    void LookForTap();
    void Aim();
    void Walk(float deltaTime);

    MoveStatus status = MoveStatus::Stopped;
    engine::Ref<engine::ClipPlayer> anim;
    engine::Vec3 moveSpeed{0};  // units per second, on the ground
    engine::Vec3 destination{0};
    engine::Vec3 lastPosition{0};
};
