#pragma once
#include "navigation/movers/auto_move.h"

namespace engine {
class CapsuleMover;
}

// Walks a player as a capsule, straight to a point or in a direction, in scenes that contain their own players.
class VRN_PlayerMove : public VRN_IMove {
public:
    void OnWake() override;
    void OnBegin() override { started_ = true; }
    void OnTick() override;

    void MovePos(engine::Vec3 dstPos) override;  // (0, 0, 0) means no destination
    void MoveDir(engine::Vec3 dir) override;     // moves one step
    void Stop(bool isSendEvent) override;
    bool IsMoveDir() override { return m_curTouchDir != engine::Vec3(0); }
    void LookAtDir() override;
    void RotateToDir(engine::Vec3 dir) override;
    void SetSpeed(float speed) override;
    float GetSpeed() override { return m_speed; }

    static void Describe(engine::Class<VRN_PlayerMove>& c);

private:
    void ShowRing();
    void MoveToDir(engine::Vec3 dir);

    engine::Ref<engine::CapsuleMover> m_ch;
    float m_speed = 6;
    engine::Vec3 m_dstPos{0};
    engine::Vec3 m_dstDir{0};
    bool started_ = false;
};
