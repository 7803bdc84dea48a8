// Moves an actor along the curves of an animation clip: knock-backs, dashes, leaps.
#include "actor/actor_object.h"
#include "actor/base_tool.h"
#include "actor/states/states_behit.h"
#include "combat/combat_records.h"
#include "combat/curve_motion.h"
#include "core/log_mgr.h"

using engine::Vec3;

namespace {

bool IsZero(Vec3 v) { return engine::SameVector(v, Vec3(0)); }

// Moves a point that is at most 5 units below the ground up to the ground.
Vec3 OutOfGround(Vec3 point) { return VRN_BaseTool::IsGroundDown(point) ? VRN_BaseTool::OnGround(point) : point; }

}  // namespace

// ---- moves that can't be ended by number

void CActorObject::UseCurveData1(const std::string& strClipName, float hitBackDistance, bool bHitBack) {
    Vec3 direction = -node()->forward();
    if (const auto* behit = curActorState() == AS_BEHIT ? State<BehitState>() : nullptr)
        if (const CActorObject* attacker = behit->AttackerActor()) direction = attacker->node()->forward();
    if (m_animationCurveBase)
        m_animationCurveBase->MoveToPos(strClipName, OutOfGround(GetPosition() + direction * hitBackDistance),
                                        bHitBack);
}

void CActorObject::UseCurveData(const std::string& strClipName, Vec3 dstPos) {
    if (m_animationCurveBase) m_animationCurveBase->MoveToPos(strClipName, dstPos, false);
}

// ---- numbered moves: a caller can end the move that it started, but no later one

int CActorObject::StartCurveMove(const std::string& strClipName, Vec3 dstPos,
                                 const std::shared_ptr<VRN_CurveMoveParam>& param) {
    const bool moves = m_animationCurveBase->StartMove(strClipName, dstPos, param, ++m_useCurveMoveUUID);
    if (auto* behit = State<BehitState>(); behit && moves) behit->EndSlide();
    return m_useCurveMoveUUID;
}

int CActorObject::UseCurveData2(const std::string& strClipName, float hitBackDistance,
                                std::shared_ptr<VRN_CurveMoveParam> param) {
    if (!m_canCurveMove || !m_animationCurveBase) return -1;
    return StartCurveMove(strClipName, OutOfGround(GetPosition() - node()->forward() * hitBackDistance), param);
}

// When `dstPos` is the zero vector, the actor moves to where the clip's curves end.
int CActorObject::UseCurveData3(const std::string& strClipName, Vec3 dstPos,
                                std::shared_ptr<VRN_CurveMoveParam> param) {
    if (!m_canCurveMove || !m_animationCurveBase) return -1;
    if (IsZero(dstPos)) {
        const Vec3 end = m_animationCurveBase->GetCurveMoveEndPosition(strClipName);
        if (IsZero(end)) return -1;
        dstPos = VRN_BaseTool::OnGround(end);
    }
    return StartCurveMove(strClipName, dstPos, param);
}

void CActorObject::ExitAnimationCurveMove(int uuid) {
    if (m_animationCurveBase) m_animationCurveBase->SetExit(uuid);
}
void CActorObject::ExitAnimationCurveMove() {
    if (m_animationCurveBase) m_animationCurveBase->SetExit();
}
void CActorObject::CanotCurveMove() {
    ExitAnimationCurveMove(m_useCurveMoveUUID);
    m_canCurveMove = false;
}

float CActorObject::GetAnimationCurveLength(const std::string& strClipName) {
    const Vec3 end = m_animationCurveBase ? m_animationCurveBase->GetCurveMoveEndPosition(strClipName) : Vec3(0);
    if (!IsZero(end)) return engine::Distance(end, GetPosition());
    LogMgr::LogError("UseCurveData() error!");
    return 0;
}
