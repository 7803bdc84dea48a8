#include "combat/cells/move_cells.h"

#include "actor/actor_object.h"
#include "actor/base_tool.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "combat/skill_mgr.h"
#include "core/core_entry.h"
#include "engine/objects/frame.h"
#include "engine/physics/physics.h"
#include "navigation/maps/scene_data_mgr.h"

using engine::Vec3;

// ---- VRN_CurveMoveCell

void VRN_CurveMoveCell::OnPreload() {
    if (desc.efxTemplate.empty()) return;
    if (engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(desc.efxTemplate))
        CoreEntry::gGameObjPoolMgr()->Destroy(effect);
}

void VRN_CurveMoveCell::StartStep() {
    CActorObject* caster = Caster();
    const int skill = Skill()->m_skillID;
    caster->ReqirueCanNotBeControlledByInput();
    locked_ = caster;
    if (!caster->GetCurSkillDesc(skill)) return LogMgr::LogError("non SkillDesc! {0}", skill);
    const Vec3 end = DashEnd();
    if (end == Vec3(0)) return;
    m_param = std::make_shared<VRN_CurveMoveParam>();
    m_param->isCarryOffTarget = desc.isCarryOffTarget;
    m_param->isStopForTarget = desc.isStopForTarget;
    m_param->aimActorTypeList.assign(desc.resetAimActorTypeList.begin(), desc.resetAimActorTypeList.end());
    if (const LuaTable action = CoreEntry::gSkillMgr()->GetSkillActon(skill))
        m_uuid = caster->UseCurveData3(action.GetOr<std::string>("animation"),
                                       caster->IsMainPlayer() ? end : caster->m_CurveMovePos, m_param);
    ShowEffect();
}

Vec3 VRN_CurveMoveCell::DashEnd() {
    // Without a target, the other players see the dash end exactly where the local player has requested. This may
    // be just beyond the edge of the map. The dash then ends at the edge, because there is no ground behind it.
    const auto& asked = Skill()->askedDash;
    if (asked && !asked->target) return asked->goal;
    const std::optional<float> length = DashLength();
    if (!length) return Vec3(0);
    const Vec3 from = node()->position();
    const Vec3 ahead = VRN_BaseTool::GetGroundPoint(from + node()->forward() * *length);
    if (ahead == Vec3(0)) return ahead;
    return VRN_BaseTool::GetGroundPoint(VRN_BaseTool::GetLineReachablePos(from, ahead));
}

std::optional<float> VRN_CurveMoveCell::DashLength() {
    CActorObject& caster = *Caster();
    const Vec3 from = node()->position();
    float most = desc.moveDistance;
    // The requested target may have died since. The dash then ends as if it lived, as the other players see it.
    const auto& asked = Skill()->askedDash;
    CActorObject* target = asked ? asked->target.Get() : Skill()->GetSelTarget();
    if (target && caster.IsMainPlayer())
        most = std::min(engine::Distance(from, target->GetPosition()) - 0.5f, most);
    if (!target) target = Skill()->m_hitActor.Get();
    if (!target) {
        LogMgr::Log("CurveMove:no target");
        return most;
    }
    if (!desc.isStopForTarget) return desc.moveDistance;
    const float gap = engine::Distance(from, target->GetPosition()) -
                      (caster.GetColliderRadius() + target->GetColliderRadius()) - 0.2f;
    if (gap <= 0) return std::nullopt;
    return std::min(gap, most);
}

void VRN_CurveMoveCell::ShowEffect() {
    if (desc.efxTemplate.empty()) return;
    if (engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->InstantiateEffect(desc.efxTemplate))
        effect->GetOrAdd<VRN_EffectAttachPool>()->Init(Caster()->node(), 1, true);
}

void VRN_CurveMoveCell::OnEvent(SkilCellActionType eventType) {
    if (eventType == SE_STOP_CARRYOFF_TARGET && m_param) m_param->isCarryOffTarget = false;
}

void VRN_CurveMoveCell::OnDeactivate() {
    CActorObject* caster = locked_.Get();
    if (!caster) return;
    caster->ReleaseCanNotBeControlledByInput();
    if (m_uuid != -1) caster->ExitAnimationCurveMove(m_uuid);
}

// ---- VRN_PositionCell

void VRN_PositionCell::OnInit() {
    const CActorObject* caster = Caster();
    if (!caster || IsPreview()) return;
    Skill()->shouldUpdatePositionToCastObj = false;
    orgPos = caster->GetPosition();
    orgFront = caster->node()->forward();
    orgRight = caster->node()->right();
    // `BehaviorSkillId` names a skill that is to choose the target. None can do so yet: there is no target then.
    target_ = desc.BehaviorSkillId > 0 ? ActorRef() : Skill()->m_hitActor;
    Place();
    flownFrom_ = currentIndex;
    PutAt(curMovingPos);
    if (desc.SyncOwnerPosition && !caster->IsDeath()) Blink();

    rotatingAngle = (caster->node()->eulerAngles().y - 180) * 0.017453292f;
    if (desc.DelayMovingTime < 0) return;
    if (const float left = TimeUntil(desc.DelayMovingTime); left > 0)
        Call<&VRN_PositionCell::StartToMove>(left);
    else
        isStartMoving = true;
}

void VRN_PositionCell::Place() {
    curMovingPos = RidesOnTarget() ? desc.AttachOffset : orgPos;
    if (RidesOnTarget()) return;
    if (desc.AttachToActor) {
        SyncPosition();
    } else if (!desc.PointList.empty()) {
        currentIndex = 0;
        curMovingPos = GetPos(0);
    }
}

// Puts the caster at the skill's object, or beside it when that is in a wall: a target may stand with its back to
// one.
void VRN_PositionCell::Blink() {
    Vec3 place = VRN_SceneDataMgr::Instance()->FreePlaceAt(Moved().position(), orgPos);
    place.y = VRN_BaseTool::GroundToWalkOn(place).value_or(place.y);
    Caster()->CEntity::SetPosition(place);
}

Vec3 VRN_PositionCell::InFrame(Vec3 offset) const {
    return orgRight * offset.x + engine::kUp * offset.y + orgFront * offset.z;
}
Vec3 VRN_PositionCell::GetPos(int index) const {
    const bool listed = index >= 0 && index < int(desc.PointList.size());
    return orgPos + (listed ? InFrame(desc.PointList[std::size_t(index)].VRN_Point) : Vec3(0));
}
// Null when the target is gone or inactive.
const CActorObject* VRN_PositionCell::Target() const {
    const CActorObject* target = target_.Get();
    return target && target->object()->Active() ? target : nullptr;
}
Vec3 VRN_PositionCell::GetTargetPos() const {
    const CActorObject* target = Target();
    if (!target) return curMovingPos;
    const Vec3 at = target->GetPosition();
    return at - engine::kUp * GroundRise(orgPos, at) + InFrame(desc.AttachOffset);
}
Vec3 VRN_PositionCell::OverHills(Vec3 point) const { return point + engine::kUp * GroundRise(orgPos, point); }
// When the skill's object rides on its target, `position` is relative to the target. It never becomes the target's
// child, because it would end with the target.
void VRN_PositionCell::PutAt(Vec3 position) {
    if (!RidesOnTarget()) return Moved().SetPosition(OverHills(position));
    const CActorObject* target = Target();
    if (!target) return;
    const Vec3 at = target->GetPosition(), place = target->node()->ToWorld(position);
    Moved().SetPosition(place + engine::kUp * GroundRise(at, {place.x, at.y, place.z}));
    Moved().SetRotation(target->node()->rotation());
}
const VRN_PointDesc* VRN_PositionCell::NextPoint() const {
    const int next = currentIndex + 1;
    return next > 0 && next < int(desc.PointList.size()) ? &desc.PointList[std::size_t(next)] : nullptr;
}

void VRN_PositionCell::SyncPosition() {
    curMovingPos = GetTargetPos();
    if (desc.LookAtActor) Moved().LookAt(OverHills(curMovingPos));
}

void VRN_PositionCell::OnLateTick() {
    if (!Caster() || IsPreview()) return;
    if (!isStartMoving) {
        if (RidesOnTarget()) PutAt(curMovingPos);
        return;
    }
    const auto seconds = float(engine::Clock::Delta());
    if (!desc.AttachToActor && desc.Speed > 0 && NextPoint()) Fly(seconds);
    if (!Skill()) return;  // the point just reached may have ended the cast
    if (desc.AttachToActor && !desc.SyncRotation) SyncPosition();
    if (!desc.RotationList.empty())
        Circle(seconds);
    else
        PutAt(curMovingPos);
}

void VRN_PositionCell::Fly(float seconds) {
    flownFrom_ = currentIndex;
    const VRN_PointDesc& next = *NextPoint();
    const bool back = next.BackToActor && Target();
    const Vec3 from = back || next.SkipWhenTouch ? curMovingPos : GetPos(currentIndex);
    const Vec3 to = back ? GetTargetPos() : GetPos(currentIndex + 1);
    const Vec3 way = to - from, ahead = engine::Normalized(way);
    const float step = desc.Speed * seconds, near = back ? 1 : 0;
    Moved().LookAt(OverHills(to));
    const bool arrives = glm::dot(to - curMovingPos, ahead) <= std::max(step, near);
    const Vec3 start = std::exchange(curMovingPos, arrives ? to : curMovingPos + ahead * step);
    if ((next.SkipWhenTouch && StopsAtActor(start)) || !arrives) return;
    const bool ends = next.EndSkill;
    PutAt(curMovingPos);
    if (way != Vec3(0)) Moved().SetForward(ahead);
    ++currentIndex;
    if (ends) Skill()->SkillEnd();
}

// Touches are found only where the effect is at the end of a frame. In a long frame it stops where it touches the
// first actor on its way instead of jumping over it.
bool VRN_PositionCell::StopsAtActor(Vec3 from) {
    auto* own = Get<engine::Collider>();
    if (!own) return false;
    const Vec3 to = curMovingPos;
    PutAt(to);
    for (const auto& other : engine::Physics::JumpedOver(*own, OverHills(from)))
        for (float share = 0; IsOtherActor(*other) && share < 1; share += 0.05f) {
            curMovingPos = glm::mix(from, to, share);
            PutAt(curMovingPos);
            if (engine::Physics::Overlap(*own, *other)) return true;
        }
    curMovingPos = to;
    return false;
}

void VRN_PositionCell::Circle(float seconds) {
    const VRN_RotationDesc& part = desc.RotationList[currentRotationIndex];
    rotatingTimer += seconds;
    rotatingAngle += seconds * part.Speed;
    const float time = rotatingTimer - accumlatedRotatingDuration;
    const float share = part.Duration > 0 ? std::clamp(time / part.Duration, 0.0f, 1.0f) : 1;
    const float radius = part.BeginRadius + (part.EndRadius - part.BeginRadius) * share;
    PutAt(curMovingPos + engine::kForward * (radius * std::cos(rotatingAngle)) +
          engine::kRight * (radius * std::sin(rotatingAngle)));
    if (time < part.Duration || currentRotationIndex + 1 == desc.RotationList.size()) return;
    accumlatedRotatingDuration = part.Duration;  // not the sum of all parts: the data was authored against this
    ++currentRotationIndex;
}

bool VRN_PositionCell::IsOtherActor(const engine::Collider& touched) const {
    const auto* actor = touched.node()->Root()->Get<CActorObject>();
    if (!actor) actor = touched.Get<CActorObject>();
    return actor && actor != Caster();
}

void VRN_PositionCell::OnTouchEnter(engine::Collider* other) {
    const VRN_PointDesc* next = NextPoint();
    // It may have reached the point in this frame, too: then the touch doesn't skip the point after it.
    if (other && next && next->SkipWhenTouch && currentIndex == flownFrom_ && IsOtherActor(*other)) ++currentIndex;
}
