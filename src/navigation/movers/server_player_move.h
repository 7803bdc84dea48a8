#pragma once
#include "navigation/movers/move_base.h"
#include "world/move_msg_hub.h"

// Moves an actor as the server's messages say.
class ServerPlayerMove : public VRN_IMoveBase, public IMoveHandler {
public:
    void DoInit(CActorObject* actor) override;
    void UpdateImpl(float deltaTime) override;
    void OnActivate() override;
    void OnDeactivate() override;

    void OnMoveTo(engine::Vec2 from, engine::Vec2 to) override;
    void OnChangeDir(float dir) override;
    void OnMoveStop(engine::Vec2 stopPos, float stopDir) override;
    void OnMonsterMoveTo(engine::Vec2 to) override;
    void Continue(const ServerPlayerMove& before);  // the walk of the actor's last body

private:
    void OnSynchronize(engine::Vec2 to, float atYaw, MoveStatus newStatus, float wantedHurry);

    std::int64_t registeredId_ = 0;
    engine::Vec3 destination{0};  // without its height
    float yaw = 0;                // the direction to face after arriving at a stop
    float hurry = 1;              // times the actor's speed
    float waited = 0;             // seconds since the arrival
};
