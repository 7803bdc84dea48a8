/*
 * Stresses hits by changing the speed of a clip, stopping the game's clock, or shaking, pushing
 * and blurring the main camera. The two frame-stop cells note an end in real time and undo their
 * change on a tick or on deactivation, whichever comes first. The camera cells move the picture in
 * the late tick. Blur and zoom are holds that end when the pointer is cleared.
 */
#include "combat/cells/frame_cells.h"

#include "actor/actor_object.h"
#include "core/game_time_mgr.h"
#include "engine/objects/frame.h"
#include "view/camera/camera_base.h"
#include "view/effects/radial_blur.h"

void AddFrameStop(VRN_SkillBase& skill, const std::string& templatePath,
                  const std::optional<VRN_FrameStopCellDesc>& desc, CActorObject& struck) {
    // The default description lives only until Init returns, so a cell must copy what it needs
    // from it.
    if (VRN_ISkillCell* stop = skill.TakeCell(templatePath))
        stop->Init(desc.value_or(VRN_FrameStopCellDesc()), &skill, &struck);
}

// ---- VRN_FrameStopCell

void VRN_FrameStopCell::Init(const VRN_ISkillCellData&, VRN_SkillBase* skillBase, CActorObject* actorBase) {
    m_skillBase = skillBase;
    m_actor = actorBase;
}

void VRN_FrameStopCell::StartStep() {
    constexpr double kSeconds = 0.2;
    constexpr float kFaster = 1.5f;
    if (!m_actor) return;
    // Remembered so that End resets this very clip, even if the actor plays another by then.
    clip_ = m_actor->GetCurPlayAction();
    m_actor->SetActionSpeed(clip_, kFaster);
    end_ = engine::Clock::RealTime() + kSeconds;
}

void VRN_FrameStopCell::OnTick() {
    if (end_ > 0 && engine::Clock::RealTime() > end_) End();
}
void VRN_FrameStopCell::End() {
    // Clearing `end_` makes a second call do nothing, so the tick and the deactivation may both
    // get here.
    if (std::exchange(end_, 0) > 0 && m_actor) m_actor->SetActionSpeed(clip_, 1);
}

// ---- VRN_FrameStopCellEx

void VRN_FrameStopCellEx::Init(const VRN_ISkillCellData& cellData, VRN_SkillBase* skillBase, CActorObject*) {
    m_skillBase = skillBase;
    // A description of another type gives a time of 0, and StartStep then leaves the clock alone.
    const auto* desc = dynamic_cast<const VRN_FrameStopCellDesc*>(&cellData);
    m_frameStopTime = desc ? desc->frameStopTime : 0;
}

void VRN_FrameStopCellEx::StartStep() {
    // The end is in real time because the game's own clock stands still meanwhile.
    if (m_frameStopTime > 0 && VRN_TimeScaleTool::SetValue(0)) end_ = engine::Clock::RealTime() + m_frameStopTime;
}

void VRN_FrameStopCellEx::OnTick() {
    if (end_ > 0 && engine::Clock::RealTime() > end_) End();
}
// Leaves the clock alone when another effect holds it: this one has never begun then.
void VRN_FrameStopCellEx::End() {
    if (std::exchange(end_, 0) > 0) VRN_TimeScaleTool::ResetValue();
}

// ---- the main camera

template <class Desc>
void CameraCell<Desc>::OnActivate() {
    if (engine::SceneObject* camera = engine::FindTagged("MainCamera"))
        m_cameraFollow = camera->Get<VRN_ICameraBase>();
}

// The template's body is in this source file, so each further description type needs a line here
// to link.
template class CameraCell<VRN_CameraShakeCellDesc>;
template class CameraCell<VRN_CameraZoomCellDesc>;

// ---- VRN_CameraShakeCell

void VRN_CameraShakeCell::OnInit() {
    if (IsPreview()) return;
    Call<&VRN_CameraShakeCell::BeginShake>(desc.playTime + 0.000002f);
    if (desc.fBlurTime <= 0) return;
    // The blur starts at once, not with the shake: with `playTime` 0.5 and `fBlurTime` 0.3 it is
    // over before the shaking begins.
    blur_ = VRN_RadialBlur::HoldOnMainCamera();
    Call<&VRN_CameraShakeCell::EndBlur>(desc.fBlurTime);
}

void VRN_CameraShakeCell::BeginShake() {
    if (m_cameraFollow) shake_ = CurveShake::Begin(m_cameraFollow->node(), m_animationCurve);
}

void VRN_CameraShakeCell::OnLateTick() {
    if (shake_ && !shake_->Step()) shake_ = nullptr;
}

void VRN_CameraShakeCell::OnEvent(SkilCellActionType eventType) {
    if (eventType != SE_STOP_SHAKE_CAMERA) return;
    shake_ = nullptr;
    // Without a camera, a BeginShake that is still pending does nothing either.
    m_cameraFollow = nullptr;
}

// ---- VRN_CameraZoomCell

void VRN_CameraZoomCell::OnInit() {
    const CActorObject* caster = Caster();
    active_ = !IsPreview() && caster && (caster->IsMainPlayer() || caster->m_ActorType == AT_BOSS);
    beginTime = engine::Clock::Now();
}

void VRN_CameraZoomCell::OnLateTick() {
    if (!active_ || !m_cameraFollow) return;
    const auto time = float(engine::Clock::Now() - beginTime);
    // The curve starts at `playTime`: 0.7 into the cell with a `playTime` of 0.5, it is read at
    // 0.2.
    if (!isZoomEnd && time >= desc.playTime) Zoom(time - desc.playTime);
    if (desc.blurStart >= 0) Blur(time - desc.blurStart);
}

void VRN_CameraZoomCell::Zoom(float time) {
    engine::Node* camera = m_cameraFollow->PlacedNow();
    zoom_ = m_cameraFollow->HoldZoom();
    const float push = time >= 0.001f ? m_animationCurve.At(time) : 0;
    // The whole push for this moment, not a step: a curve value of 0.5 and a distance of 4 put the
    // camera 2 ahead.
    push_ = camera->forward() * (push * desc.distance);
    camera->SetPosition(camera->position() + push_);
    if (time < m_animationCurve.LastTime()) return;
    isZoomEnd = true;
    // The last push stays for this frame; PullBack removes it on the next tick.
    zoom_ = nullptr;
}

// Undoes the push of the last frame. Without this, the pushes would add up whenever the mode leaves the camera
// where it is, as in a fight close to a boss.
void VRN_CameraZoomCell::PullBack() {
    const engine::Vec3 push = std::exchange(push_, engine::Vec3(0));
    if (m_cameraFollow && push != engine::Vec3(0))
        m_cameraFollow->node()->SetPosition(m_cameraFollow->node()->position() - push);
}

void VRN_CameraZoomCell::Blur(float time) {
    // A start of 0.2 and a duration of 0.5 blur from 0.2 until just before 0.7.
    if (time < 0 || time >= desc.blurDuration)
        blur_ = nullptr;
    else if (!blur_)
        blur_ = VRN_RadialBlur::HoldOnMainCamera();
}
