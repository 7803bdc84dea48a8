#pragma once
#include "engine/objects/object.h"

namespace engine {
class NavAgent;
}

// Base of the movers that replace an actor's usual mover, for example in cutscenes.
class VRN_IMove : public engine::Component {
public:
    engine::Vec3 m_curTouchDir{0};
    engine::Ref<engine::NavAgent> m_agent;
    bool m_bPaused = false;

    virtual void Init() {}
    virtual bool CanArrived(engine::Vec3) { return false; }
    virtual void SetAgentEnable(bool enable);
    virtual void SetMoveSpeed(float) {}
    virtual void MovePos(engine::Vec3) {}
    virtual void MoveDir(engine::Vec3) {}
    virtual void Stop(bool /*isSendEvent*/) {}
    virtual bool IsMoveDir() { return false; }
    virtual void LookAtDir() {}
    virtual void SetSpeed(float) {}
    virtual float GetSpeed() { return 0; }
    virtual void RotateToDir(engine::Vec3) {}
    virtual engine::NavAgent* GetNavigationAgent();
    virtual void SetPaused(bool paused) { m_bPaused = paused; }
};
