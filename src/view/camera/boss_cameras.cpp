#include "view/camera/boss_cameras.h"

#include "actor/actor_object_mgr.h"
#include "actor/kinds/player_object.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/objects/routine.h"
#include "view/camera/camera_follow.h"

using engine::Vec3;

// ---- VRN_CameraBossProcess

namespace {

engine::Node* PlayerNode() {
    const auto& player = CoreEntry::gActorMgr()->MainPlayer;
    return player ? player->node() : nullptr;
}

// Holds the settings of the follow camera during a boss fight. It is on an inactive object, which ends with the
// map.
engine::Ref<CameraFollow> beforeFight;

void CopySettings(const CameraFollow& from, CameraFollow& to) {
    using F = CameraFollow;
    const auto copy = [&](auto... fields) { ((to.*fields = from.*fields), ...); };
    copy(&F::m_target, &F::mLastCameraPosition, &F::m_initDistance, &F::m_distance, &F::m_minDistance,
         &F::m_height, &F::m_rotationAngle, &F::m_rotationAngleX, &F::m_horizontal, &F::IgnoreTimeScale,
         &F::TransparentMaterial);
}

void KeepSettings(const CameraFollow& camera) {
    if (beforeFight) engine::DestroyNow(beforeFight->object());
    engine::SceneObject* holder = engine::NewObject("FollowCameraBeforeFight");
    holder->SetActive(false);
    beforeFight = holder->Add<CameraFollow>();
    CopySettings(camera, *beforeFight);
}

engine::Routine TakeSettings(CameraFollow& camera) {
    CopySettings(*beforeFight, camera);
    engine::DestroyNow(beforeFight->object());
    if (!camera.m_target) camera.m_target = PlayerNode();  // the player has got another model during the fight
    // The camera's `OnBegin` sets these as at the start of a map.
    const float start = camera.m_initDistance, distance = camera.m_distance;
    const float height = CameraFollow::CurHeight, angle = CameraFollow::CurRotationAngle;
    co_await engine::NextFrame();
    if (camera.m_initDistance == start) camera.m_distance = distance;  // else a script has chosen a distance
    CameraFollow::CurHeight = height, CameraFollow::CurRotationAngle = angle;
}

// Destroys the other modes at once, or they would go on placing the camera, too. A `VRN_CameraFocusPos` doesn't,
// and stays.
template <class New>
bool Switch() {
    engine::SceneObject* camera = engine::FindTagged("MainCamera");
    if (!camera) return false;
    for (const auto& mode : camera->GetAll<CameraMode>()) {
        if (dynamic_cast<New*>(mode.Get()) || dynamic_cast<VRN_CameraFocusPos*>(mode.Get())) continue;
        if (const auto* follow = dynamic_cast<CameraFollow*>(mode.Get())) KeepSettings(*follow);
        engine::DestroyNow(mode.Get());
    }
    if (camera->Get<New>()) return true;
    auto* mode = camera->Add<New>();
    if constexpr (std::is_same_v<New, CameraFollow>)
        if (beforeFight) mode->Run(TakeSettings(*mode));
    return true;
}

engine::Node* FindBoss() {
    engine::SceneObject* boss = engine::FindTagged("boss");
    return boss ? boss->node() : nullptr;
}

}  // namespace

bool VRN_CameraBossProcess::FollowToRotate() { return Switch<VRN_CameraRotate>(); }
bool VRN_CameraBossProcess::FollowToFocus() { return Switch<VRN_CameraFocus>(); }
bool VRN_CameraBossProcess::RotateToFocus() { return Switch<VRN_CameraFocus>(); }
bool VRN_CameraBossProcess::FocusToFollow() { return Switch<CameraFollow>(); }

bool VRN_CameraBossProcess::FollowToFocusPos(Vec3 vCamera, Vec3 vTarget) {
    engine::SceneObject* camera = engine::FindTagged("MainCamera");
    const bool there = camera && camera->Get<VRN_CameraFocusPos>();
    const bool switched = Switch<VRN_CameraFocusPos>();
    if (switched && !there) camera->Get<VRN_CameraFocusPos>()->SetCameraLookatPos(vCamera, vTarget);
    return switched;
}

// The player may have left the last map before the end of the fight.
void VRN_CameraBossProcess::EndFight() {
    engine::SceneObject* camera = engine::FindTagged("MainCamera");
    if (auto* fixed = camera ? camera->Get<VRN_CameraFocusPos>() : nullptr) engine::DestroyNow(fixed);
    if (beforeFight) FocusToFollow();
}

// ---- VRN_CameraRotate

void VRN_CameraRotate::OnLateTick() {
    if (!PlayerNode()) return;
    if (!m_target)
        m_target = FindBoss();
    else
        EntranceStep();
}

void VRN_CameraRotate::EntranceStep() {
    constexpr float kHeight = 4.5f / 11, kNear = 23, kLastAngle = -10;
    const Vec3 boss = m_target->position();
    const Vec3 away = engine::FromEuler({0, rotationAngle, 0}) * engine::kForward * m_dist;
    node()->SetPosition(boss + away + Vec3(0, kHeight * m_dist, 0));
    node()->LookAt(boss);
    if (m_dist >= kNear)
        m_dist -= 1;
    else if (rotationAngle <= kLastAngle)
        rotationAngle += 1;
    else
        VRN_CameraBossProcess::RotateToFocus();
}

// ---- VRN_CameraFocus

void VRN_CameraFocus::OnWake() {
    VRN_ICameraBase::OnWake();
    events_.On(GE_MONSTER_DEATH, this, &VRN_CameraFocus::OnMonsterDeath);
    events_.On(GE_BOSS_RISE_TO_SKY_START, this, &VRN_CameraFocus::OnBossRises);
    events_.On(GE_BOSS_RISE_TO_SKY_END, this, &VRN_CameraFocus::OnBossCameDown);
}

void VRN_CameraFocus::OnBegin() {
    VRN_ICameraBase::OnBegin();
    m_playertransform = PlayerNode();
}

std::optional<FocusView::Scene> VRN_CameraFocus::Scene() const {
    if (!m_playertransform) return {};
    const Vec3 boss = m_monstertransform ? m_monstertransform->position() : Vec3(0);
    return FocusView::Scene{node()->position(), m_playertransform->position(), boss};
}

void VRN_CameraFocus::OnLateTick() {
    if (engine::Node* player = PlayerNode(); m_playertransform.Get() != player)
        m_playertransform = player;
    else if (!m_monstertransform)
        TurnToNextBoss();
    else
        PlacedNow();
}

void VRN_CameraFocus::TurnToNextBoss() {
    m_monstertransform = FindBoss();
    view_ = {};  // the death of the last boss has moved the camera away from the player
    view_.StartAt(node()->position());
}

engine::Node* VRN_CameraFocus::UpdateMainCameraTransform() {
    const auto scene = Scene();
    const auto shot =
        scene && m_monstertransform ? view_.Step(*scene, float(engine::Clock::Delta())) : std::nullopt;
    if (shot) {
        node()->SetPosition(shot->at);
        node()->LookAt(shot->lookAt);
    }
    return node();
}

void VRN_CameraFocus::OnMonsterDeath(EventArg event) {
    const bool isBoss = m_monstertransform && event && event->goParameter == m_monstertransform->Owner();
    if (const auto scene = Scene(); scene && isBoss) view_.OnDeath(*scene);
}

void VRN_CameraFocus::OnBossRises() {
    if (const auto scene = Scene()) view_.OnBossRises(*scene);
}

// ---- VRN_CameraFocusPos

void VRN_CameraFocusPos::SetCameraLookatPos(Vec3 vCamera, Vec3 vTarget) {
    node()->SetPosition(vCamera);
    node()->LookAt(vTarget);
}
