#pragma once
#include "navigation/auto_move.h"

// Walks an actor over the navigation mesh, in cutscenes and arenas. Its agent walks on its own.
class PlayerAutoMove : public VRN_IMove {
public:
    // The one of the object, made and prepared when it has none.
    static PlayerAutoMove* Of(engine::SceneObject& object);

    void OnWake() override { Init(); }
    void Init() override;
    void SetMoveSpeed(float speed) override;
    void MovePos(engine::Vec3 pos) override;
    float GetSpeed() override { return 6; }
    void BeginRun() { CancelCalls("BeginRun"); }

    static void Describe(engine::Class<PlayerAutoMove>& c);
};
