/*
 * Moves actors that a hit has thrown, either straight up and down under gravity or along a line
 * away from the attacker. `StartHitToSky` begins a flight, and `SetOriginV` gives it a speed, a
 * start time and a start point. From these `OnTick` computes the height and turns a rise into a
 * fall, until `OnLateTick` finds the actor on the ground and calls `DoOnGround`. `m_isUseGravity`
 * marks the flight, and the navigation agent is off during it. Hits in the air pass through
 * `DoBehit`, which may start a new flight or end this one.
 */
#include "combat/air_motion.h"

#include <cmath>

#include "actor/actor_object.h"
#include "actor/base_tool.h"
#include "actor/states/states_behit.h"
#include "combat/curve_motion.h"
#include "combat/tween_position_y.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "engine/objects/class.h"
#include "engine/objects/frame.h"
#include "engine/physics/nav_agent.h"
#include "engine/physics/physics.h"
#include "engine/show/tween.h"
#include "script/gamedb/game_db_mgr.h"

using engine::Vec3;

namespace {
constexpr const char *kRises = "hit010", *kFalls = "hit011", *kLands = "hit012", *kStruck = "hit013";
constexpr const char* kKnockedDown = "hit006";
// `OnTick` keeps a falling actor 0.01 above the ground, so `kTouches` must stay larger than that,
// or the actor might not count as landed.
constexpr float kHighest = 5, kTouches = 0.011f;
}  // namespace

// ---- the height of a flight

FlightVelocity Launch(float value, float angle) {
    angle = std::fmod(angle, 360.0f);
    // The factor turns degrees into radians. 3 at 75 degrees gives an upward speed of about 2.9,
    // and 1 at 270 degrees gives -1.
    return {value, angle, std::sin(angle * 0.017453292f) * value};
}

float FlightHeight(const FlightVelocity& velocity, float gravity, float seconds, bool falls) {
    // With 2.9 upwards and gravity 8, the height after 0.25 seconds is 0.25 * (2.9 - 1) = 0.475. A
    // fall from rest reaches -1 after 0.5 seconds, which the factor 0.8 softens to -0.8.
    const float height = seconds * (velocity.up - 0.5f * gravity * seconds);
    return std::min(falls ? height * 0.8f : height, kHighest);
}

// ---- VRN_GravityMotionBase

void VRN_GravityMotionBase::Init() {
    m_actor = Get<CActorObject>();
    m_BehitState = m_actor ? m_actor->State<BehitState>() : nullptr;
}

// Turns the navigation agent on again, however the flight has ended: the actor must be able to walk.
void VRN_GravityMotionBase::LeaveAir() {
    // Only the first call in a flight gets past this line, so `OnTick` can call it on every frame
    // for a dead actor.
    if (!std::exchange(m_isUseGravity, false)) return;
    if (auto* agent = Get<engine::NavAgent>()) agent->SetEnabled(true);
}

void VRN_GravityMotionBase::Play(const char* clip, bool crossFade) {
    m_actor->StopAll();
    m_actor->PlayAction(clip, crossFade);
}

void VRN_GravityMotionBase::SetOriginV(float value, float angle) {
    // Does nothing outside a flight, so `StartHitToSky` must set `m_isUseGravity` before it calls
    // this.
    if (!m_isUseGravity || !m_actor) return;
    m_originVelocity = Launch(value, angle);
    // Heights count from this moment and place, so a new speed in mid-air continues from the
    // current height without a jump.
    m_startMotionTime = engine::Clock::Now();
    m_startPos = m_actor->GetPosition();
    angle = m_originVelocity.angle;
    // The type decides how the motion ends: `GMT_UP` cannot land and is watched for its top, while
    // the others may land. `Launch` has reduced the angle, so 360 counts as 0 here.
    if (angle == 0 || angle == 180)
        m_gravityMotionType = GMT_PUSH;
    else if (angle > 0)
        m_gravityMotionType = angle < 180 ? GMT_UP : GMT_DOWN;
    if (auto* agent = Get<engine::NavAgent>()) agent->SetEnabled(false);
    if (m_BehitState) m_BehitState->m_isNonControl = true;
}

void VRN_GravityMotionBase::StartHitToSky(float value, float angle) {
    if (!m_actor) return;
    // Must come before `SetOriginV`: stopping a throw may set the actor on the ground, and the
    // flight has to start from that place.
    EndPulls(*m_actor);
    SetEnabled(true);  // switched off since the end of the last reaction to a hit
    // An actor that is thrown again while in the air keeps its count, so new throws do not delay
    // the knock-down in `DoBehit`.
    if (!std::exchange(m_isUseGravity, true)) nCount = 0;
    F_ACCE = 0;
    SetOriginV(value, angle);
    const ActorType type = m_actor->m_ActorType;
    Play(type == AT_LOCAL_PLAYER || type == AT_PVP_PLAYER || type == AT_BOSS ? kFalls : kRises, false);
    // The height limit in `OnTick` counts from here, across the bounces that later hits add.
    m_startToSkyPos = m_actor->GetPosition();
}

void VRN_GravityMotionBase::OnTick() {
    if (!m_actor) return;
    if (m_actor->IsDeath() || m_actor->m_IgnoredGravityMotion) return LeaveAir();
    if (!m_isUseGravity) return;
    const auto seconds = float(engine::Clock::Now() - m_startMotionTime);
    Vec3 place = m_actor->GetPosition();  // a knock-back may move the actor meanwhile
    const float ground = VRN_BaseTool::GetGroundPoint(place).y;
    place.y = m_startPos.y + FlightHeight(m_originVelocity, Gravity(), seconds, m_gravityMotionType == GMT_DOWN);
    const float height = place.y;
    // Only the place is corrected; `height` keeps the computed value for the limit below.
    if (height < ground) place.y = ground + 0.01f;
    m_actor->SetPosition(place);

    // `FlightHeight` limits a single flight, but a hit in the air starts the next one higher up.
    // This limits the sum of them and sends the actor down at speed 1 with full gravity.
    if (height - m_startToSkyPos.y >= kHighest) {
        F_ACCE = 0;
        SetOriginV(1, 270);
    } else if (m_gravityMotionType == GMT_UP && m_originVelocity.up - seconds * Gravity() <= 0.0001f) {
        // The upward speed is used up, which takes about 0.36 seconds for 2.9 under gravity 8. The
        // actor now falls from rest at this height.
        F_ACCE = 0;
        SetOriginV(0, 270);
        Play(kFalls, false);
    }
}

void VRN_GravityMotionBase::OnLateTick() {
    if (!m_actor) return;
    if (m_actor->IsDeath()) return LeaveAir();
    if (!m_isUseGravity || !IsStandInGround()) return;
    DoOnGround();
}

float VRN_GravityMotionBase::GetHeightToGround() const {
    if (!m_actor) return 0;
    const Vec3 place = m_actor->GetPosition();
    return place.y - VRN_BaseTool::GetGroundPoint(place).y;
}

bool VRN_GravityMotionBase::IsStandInGround() {
    // A rise must not count as standing, because an actor that has just been thrown is still close
    // to the ground.
    return m_gravityMotionType != GMT_UP && GetHeightToGround() <= kTouches;
}

void VRN_GravityMotionBase::DoOnGround() {
    // A dead actor leaves the air too, but gets no landing clip.
    LeaveAir();
    if (!m_actor || m_actor->IsDeath()) return;
    // A pending call from this flight would otherwise break into the next one.
    CancelCalls<&VRN_GravityMotionBase::AutoCancelStatic>();
    CancelCalls<&VRN_GravityMotionBase::MoveDistanceEnd>();
    if (m_BehitState) {
        if (m_actor->m_ActorType == AT_BOSS || m_actor->IsLocalPlayer())
            m_BehitState->m_isNonControlProtect = true;
        m_BehitState->SetHitDown();
    }
    Play(kLands, true);
    ExitBehitStateAfter(kLands);
}

// A stun, for example, may have ended the reaction to the hit in the air. Its end would stop whatever the actor
// does by then.
void VRN_GravityMotionBase::ExitBehitStateAfter(const std::string& clip) {
    if (m_actor->curActorState() == AS_BEHIT)
        RestartCall<&VRN_GravityMotionBase::ExitBehitState>(m_actor->GetActionLength(clip));
}

// ---- hits in the air

void VRN_GravityMotionBase::KnockDown(const std::string& clip, float speed) {
    Play(clip.c_str(), true);
    m_actor->SetActionSpeed(clip, speed);
    // The flight ends before the actor is set down, or `OnTick` would put it back at the height of
    // the flight. If the ray finds no ground within 10 units, the actor stays where it is.
    LeaveAir();
    if (const auto hit =
            engine::Physics::Raycast(m_actor->GetPosition(), -engine::kUp, 10, engine::LayerMask({"ground"})))
        m_actor->SetPosition(hit->point);
    m_actor->UseCurveData1(clip, 2.5f, false);
    ExitBehitStateAfter(clip);
}

void VRN_GravityMotionBase::DoBehit() {
    if (!m_actor) return;
    if (m_BehitState) m_BehitState->m_isNonControl = true;
    constexpr int kMostHits = 3;
    // The first three hits raise `nCount` to 3, and the fourth ends the flight here.
    if (nCount >= kMostHits) return KnockDown(kKnockedDown, 2);
    ++nCount;
    const auto damage = m_actor->m_behitParam ? m_actor->m_behitParam->damgageInfo : nullptr;
    if (!damage) return;
    // The weight of the skill selects the display entry, unless the hit brings a positive weight
    // of its own.
    int weight = m_actor->GetCurSkillDesc(damage->skillID).GetOr<int>("skillweight");
    if (damage->weight > 0) {
        weight = damage->weight;
        LogMgr::Log("Gravity dobehit skillid={0}, reset weight={1}", damage->skillID, weight);
    }
    const auto* display = CoreEntry::gGameDBMgr()->GetSkillBehitDisplayDesc(weight, m_actor->m_bodyType);
    // Such a hit leaves the flight as it is, although it has been counted above.
    if (!display || !display->isNonControl) return;
    const std::string clip = display->actionList.empty() ? "" : display->actionList.front();
    switch (display->behitType) {
        case BT_NORMAL:
            SetOriginV(3, 75);
            break;
        case BT_HITBACK:
            // The larger bounce needs a clip with a movement curve, and a hit that allows its use.
            // Otherwise the actor makes a small hop of 1 straight up.
            if (!damage->isNotUseCurveMove && m_actor->GetAnimationCurveLength(clip) > 0.001f)
                SetOriginV(3, 75);
            else
                SetOriginV(1, 90);
            break;
        case BT_HITDOWN:
            return KnockDown(clip, 1);
        case BT_HITSKY:  // the flight goes on
            // Speed and start point stay as they were; only the pending hover or drop is
            // cancelled, and gravity is full again.
            CancelCalls<&VRN_GravityMotionBase::MoveDistanceEnd>();
            CancelCalls<&VRN_GravityMotionBase::AutoCancelStatic>();
            F_ACCE = 0;
            break;
        default:
            SetOriginV(1, 90);
    }
    Play(kStruck, false);
}

// ---- scripts may call these

void VRN_GravityMotionBase::MoveDistanceEnd() {
    CancelCalls<&VRN_GravityMotionBase::MoveDistanceEnd>();
    // Gravity becomes 8 - 8 = 0, and the new flight has no speed, so the actor floats at its
    // height until another flight begins.
    F_ACCE = G_ACCE;
    SetOriginV(0, 0);
}

void VRN_GravityMotionBase::AutoCancelStatic() {
    CancelCalls<&VRN_GravityMotionBase::AutoCancelStatic>();
    F_ACCE = 0;
    // The speed is 0, but the angle 270 marks the motion as a fall, so gravity alone brings the
    // actor down.
    SetOriginV(0, 270);
    if (m_isUseGravity) Play(kFalls, false);
}

void VRN_GravityMotionBase::ExitBehitState() {
    // Drops the delayed call from `ExitBehitStateAfter`, so that the same reaction is not ended a
    // second time.
    BreakExitBehitState();
    if (m_BehitState) m_BehitState->ExitBehitState();
}

void VRN_GravityMotionBase::BreakExitBehitState() { CancelCalls<&VRN_GravityMotionBase::ExitBehitState>(); }

void VRN_GravityMotionBase::Describe(engine::Class<VRN_GravityMotionBase>& c) {
    c.Name("VRN_GravityMotionBase").Base<engine::Component>();
    MEMBERS(c, Property, isUseGravityState);
    MEMBERS(c, Method, StartHitToSky, SetOriginV, DoBehit, DoOnGround, IsStandInGround, GetHeightToGround,
            MoveDistanceEnd, AutoCancelStatic, ExitBehitState, BreakExitBehitState);
}

// ---- other motions

bool IsInAir(const CActorObject& actor) {
    return actor.m_gravityMotionBase && actor.m_gravityMotionBase->isUseGravityState();
}

void EndPulls(CActorObject& actor) {
    if (actor.m_animationCurveBase) actor.m_animationCurveBase->SetMoveState(false);
    engine::StopTweens(actor.node());
    engine::DestroyNow(actor.Get<TweenPositionY>());
    if (auto* throws = actor.Get<VRN_HitFlyMotionBase>()) throws->Stop();
}

void EndFlights(CActorObject& actor) {
    // A flight then ends like a landing, with the landing clip and the delayed end of the
    // reaction.
    EndPulls(actor);
    if (IsInAir(actor)) actor.m_gravityMotionBase->DoOnGround();
}

// ---- VRN_HitFlyMotionBase

void VRN_HitFlyMotionBase::StartMove(float time, float distance, CActorObject* attacker) {
    mDuration = time;
    mStartPos = node()->position();
    // The direction points at the attacker and is subtracted below: with the actor at x = 0, the
    // attacker at x = 2 and a distance of 3, the aim is x = -3. Without an attacker the actor
    // moves backwards.
    const Vec3 towards = attacker ? engine::Normalized(attacker->GetPosition() - mStartPos) : node()->forward();
    mTargetPos = VRN_BaseTool::GetLineReachablePos(mStartPos, mStartPos - towards * distance);
    height_ = mStartPos.y - VRN_BaseTool::GroundToWalkOn(mStartPos).value_or(mStartPos.y);
    mStartTime = engine::Clock::Now();
    mIsStopMove = false;
}

// An actor that is still in the air, such as one that dies there, must not stay there.
void VRN_HitFlyMotionBase::Stop() {
    if (std::exchange(mIsStopMove, true)) return;
    const Vec3 at = node()->position();
    node()->SetPosition({at.x, VRN_BaseTool::GroundToWalkOn(at).value_or(at.y), at.z});
}

void VRN_HitFlyMotionBase::OnTick() {
    if (mIsStopMove) return;
    const auto seconds = float(engine::Clock::Now() - mStartTime);
    // The last tick uses a share of 1, so the throw ends exactly at its target. A duration of 0
    // ends on the first tick and is never used as a divisor.
    mIsStopMove = seconds >= mDuration;
    const float share = mIsStopMove ? 1 : seconds / mDuration;
    Vec3 place = engine::Lerp(mStartPos, mTargetPos, share);
    // The starting height shrinks evenly over whatever ground lies below: 2 units at the start are
    // 1 unit halfway and 0 at the end.
    place.y =
        VRN_BaseTool::GroundToWalkOn({place.x, node()->position().y, place.z}).value_or(0) + height_ * (1 - share);
    node()->SetPosition(place);
}

void VRN_HitFlyMotionBase::Describe(engine::Class<VRN_HitFlyMotionBase>& c) {
    c.Name("VRN_HitFlyMotionBase").Base<engine::Component>();
    MEMBERS(c, Method, StartMove);
}
