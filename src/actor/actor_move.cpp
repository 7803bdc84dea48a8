// Requests to move and to turn. The actor decides whether it may move now; its mover does the rest.
#include "actor/actor_object.h"
#include "actor/states/actor_state.h"
#include "combat/air_motion.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "navigation/movers/auto_move.h"
#include "navigation/movers/move_base.h"

namespace {
bool IsStuck(const CActorObject& actor) { return actor.IsDeath() || actor.isRideAni || !actor.m_move; }
}  // namespace

bool CActorObject::MoveToPos(engine::Vec3 position, bool bChangeState) {
    if (IsStuck(*this)) return false;
    if (!bChangeState) {
        m_move->MovePosition(position);
        return true;
    }
    m_bRunToAttack = m_bRunToCollect = false;  // a new destination cancels the approach to a target
    FaceTo(position);
    if (RequestChangeState(NewState(AS_RUN))) {
        if (m_bAutoMove && m_AutoMove) {
            m_AutoMove->MovePos(position);
            return true;
        }
        if (m_move->MovePosition(position)) return true;
        m_move->Stop();  // even when the mover was standing: this ends the run state that was just entered
        return false;
    }
    if (ProcessMoveDirWhenCannotMove(position - GetPosition()) || !CanMove()) return false;
    StateMove();
    return m_move->MovePosition(position);
}

bool CActorObject::MoveToActor(CActorObject* actor, bool bChangeState) {
    return actor && MoveToPos(actor->GetPosition(), bChangeState);
}

void CActorObject::MoveToDir(engine::Vec3 direction) {
    if (IsStuck(*this) || !CanBeControlledByInput() || !CanBeControlledByInputFromNormalAttack) return;
    if (!RequestChangeState(NewState(AS_RUN))) {
        ProcessMoveDirWhenCannotMove(direction);
        if (!CanMove()) return;
        StateMove();
    }
    m_move->MoveDirection(direction);
}

void CActorObject::StopMove(bool isSendEvent) {
    if (IsDeath() || !m_move) return;
    if (m_bAutoMove && m_AutoMove)
        m_AutoMove->Stop(isSendEvent);
    else if (m_move->Status() != MoveStatus::Stopped)
        m_move->Stop();
}

// An actor that is aiming turns towards the direction instead of walking.
bool CActorObject::ProcessMoveDirWhenCannotMove(engine::Vec3 direction) {
    if (curActorState() != AS_AIMING) return false;
    FaceTo(GetPosition() + direction);
    return true;
}

void CActorObject::FaceTo(engine::Vec3 position) {
    const ACTOR_STATE state = curActorState();
    if (state == AS_DIZZY || state == AS_DEATH || IsInEndure()) return;
    engine::Vec3 direction = position - GetPosition();
    direction.y = 0;
    if (glm::length(direction) < 0.00001f) return;
    (upperPart ? upperPart.Get() : node())->SetForward(direction);
}

std::vector<engine::Vec3> CActorObject::GetRestPathPos() {
    return m_move ? m_move->GetRestPath() : std::vector<engine::Vec3>();
}

bool CActorObject::CanArrived(engine::Vec3 position) { return m_move && m_move->IsCanArrived(position); }

void CActorObject::SetServerPosition(float x, float z) {
    EndPulls(*this);
    if (m_move) m_move->SetServerPosition({x, z});
}

void CActorObject::SetMoveSpeed(float fSpeed) {
    if (m_bAutoMove && m_AutoMove) m_AutoMove->SetMoveSpeed(fSpeed);
}

void CActorObject::OnChangeDir(float radians) {
    engine::Vec3 angles = node()->eulerAngles();
    angles.y = radians * 180 / 3.1415927f;
    node()->SetEulerAngles(angles);
}

void CActorObject::SetNavGate(bool value) {
    m_bNavGate = value;
    PlayAction(value ? StateParameter::ANI_NAME_RUN : StateParameter::ANI_NAME_STAND);
}

void CActorObject::SetAutoPathFind(bool value) {
    m_AutoPathFind = value;
    if (IsMainPlayer()) Fire(GE_AUTO_PATH_FIND_STATE);
}
