#pragma once
#include "navigation/movers/player_move.h"

// Walks an actor over the navigation mesh, in cutscenes and when `NavigateTo` sends it somewhere. `Stop` does
// nothing: the walk always goes on to its end.
class PlayerAutoMove : public VRN_PlayerMove {
public:
    // Returns the object's mover, and creates it when there is none.
    static PlayerAutoMove* Of(engine::SceneObject& object);

    void OnWake() override { Init(); }
    void OnTick() override {}
    void Init() override;
    void SetMoveSpeed(float speed) override;
    void MovePos(engine::Vec3 pos) override;
    void Stop(bool) override {}
    void SetSpeed(float) override {}

    static void Describe(engine::Class<PlayerAutoMove>& c);
};
