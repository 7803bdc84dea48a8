#pragma once
#include <deque>

#include "navigation/movers/auto_move.h"

class CActorObject;

// Walks a monster over the navigation mesh, in scenes that contain their own monsters.
class VRN_MonsterMove : public VRN_IMove {
public:
    void OnWake() override;
    void OnTick() override;

    void Init() override;
    bool CanArrived(engine::Vec3 pos) override;
    void MovePos(engine::Vec3 pos) override;
    void Stop(bool isSendEvent) override;
    void SetSpeed(float speed) override;
    float GetSpeed() override;
    void BeginRun();

    static void Describe(engine::Class<VRN_MonsterMove>& c);

private:
    engine::Ref<CActorObject> m_ActorBase;
    bool m_isRuning = false;
    float fRemainPath = 0;  // length of the rest of the path in the last frame
    engine::Vec3 m_dstPos{0};
};

// Walks a monster along a path on the navigation mesh, from corner to corner at a constant speed.
class VRN_MonsterMoveEx : public VRN_IMove {
public:
    void OnWake() override;
    void OnTick() override;
    void MovePos(engine::Vec3 pos) override;

    static void Describe(engine::Class<VRN_MonsterMoveEx>& c);

private:
    std::deque<engine::Vec3> m_listPath;
    double m_startTime = 0;  // when it left the first point of the list
};
