/*
 * Plays the effect of a zone and shakes the camera while the local player stands in it. On waking,
 * the manager makes each child a zone and hands it two callbacks. A zone reports its index and the
 * duration of its effect on entering, and its index on leaving. From these reports the manager
 * keeps a list of entered zones and lets DoShake schedule itself again until the list is empty.
 */
#include "actor/actor_object.h"
#include "combat/effect_components.h"
#include "core/core_entry.h"
#include "engine/physics/physics.h"
#include "view/camera/camera_base.h"
#include "view/camera/camera_mgr.h"

void VRN_ExplosionNode::Init(int index, Enter enterCallback, Exit exitCallback) {
    mIndex = index;
    mEnterCallback = std::move(enterCallback);
    mExitCallback = std::move(exitCallback);
    if (!mEffectGo) return;
    // The duration becomes the time between two shakes. It stays 0 when the effect has no particle
    // system on its own object.
    if (auto* particles = mEffectGo->Get<engine::ParticleSystem>()) mDuration = particles->duration;
    mEffectGo->SetActive(false);
}

bool VRN_ExplosionNode::IsPositiveCollider(engine::Collider* collider) {
    const auto* actor = collider ? collider->Get<CActorObject>() : nullptr;
    return actor && actor->IsMainPlayer();
}

void VRN_ExplosionNode::OnTouchEnter(engine::Collider* other) {
    if (!IsPositiveCollider(other)) return;
    isInside_ = true;
    player_ = other->Get<CActorObject>();
    if (mEffectGo) mEffectGo->SetActive(true);
    if (mEnterCallback) mEnterCallback(mIndex, mDuration);
}

void VRN_ExplosionNode::OnTouchExit(engine::Collider* other) {
    if (IsPositiveCollider(other)) Leave();
}

// Maps with the same scene keep its zones, but the player gets a new body. Nothing reports that the old one is
// gone.
void VRN_ExplosionNode::OnTick() {
    if (isInside_ && !player_) Leave();
}

// Also runs for a zone that nobody has entered, when it is deactivated. ExitNode then finds
// nothing to erase.
void VRN_ExplosionNode::Leave() {
    isInside_ = false;
    if (mEffectGo) mEffectGo->SetActive(false);
    if (mExitCallback) mExitCallback(mIndex);
}

void VRN_ExplosionMgr::OnWake() {
    int index = 0;
    for (auto& child : node()->Children()) {
        child->Owner()->GetOrAdd<VRN_ExplosionNode>()->Init(
            index++,
            [self = engine::Ref(this)](int i, float duration) {
                if (self) self->EnterNode(i, duration);
            },
            [self = engine::Ref(this)](int i) {
                if (self) self->ExitNode(i);
            });
    }
}

// A shake must end here, or the camera would stay under its control.
void VRN_ExplosionMgr::OnDeactivate() {
    CancelCalls<&VRN_ExplosionMgr::DoShake>();
    EndShake();
}

void VRN_ExplosionMgr::EnterNode(int index, float time) {
    entered_.emplace_back(index, time);
    // Restarting keeps a single chain of calls, however many zones are entered.
    RestartCall<&VRN_ExplosionMgr::DoShake>(Delay);
}

void VRN_ExplosionMgr::ExitNode(int index) {
    // Removes repeated entries of the zone, too. A shake that has begun still plays to its end.
    std::erase_if(entered_, [index](const auto& zone) { return zone.first == index; });
    if (entered_.empty()) CancelCalls<&VRN_ExplosionMgr::DoShake>();
}

void VRN_ExplosionMgr::DoShake() {
    if (engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera(); camera && !mCameraBase)
        mCameraBase = camera->Get<VRN_ICameraBase>();
    // A finished shake is released before the camera is asked whether it has one.
    if (shake_ && shake_->Over()) EndShake();
    if (mCameraBase && !mCameraBase->m_cameraShake()) shake_ = CurveShake::Begin(mCameraBase->node(), mAniCurve);
    // If zones of 2 and then 1.5 seconds are entered, the next call comes after 1.5; once the
    // second is left, 2 applies again.
    if (!entered_.empty()) Call<&VRN_ExplosionMgr::DoShake>(entered_.back().second);
}

void VRN_ExplosionMgr::OnLateTick() {
    if (shake_ && !shake_->Step()) shake_ = nullptr;
}
