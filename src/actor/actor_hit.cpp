#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/combat_records.h"
#include "engine/clip_player.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CActorObject::OnSkillBeHit(const std::shared_ptr<VRN_BehitParam>& behitParam) { NOT_BUILT(); }

auto CActorObject::OnDamage(int hp, int skillID, bool bIsMainPlayer,
                            const std::shared_ptr<VRN_BehitParam>& behitParam) -> bool {
    NOT_BUILT();
    return {};
}

void CActorObject::OnHitBack(CActorObject* attack, int MotionSpeed, float PosX, float PosY, float MotionTime) {
    NOT_BUILT();
}

void CActorObject::OnDead(int skillID, CActorObject* attackObj,
                          const std::shared_ptr<VRN_BehitParam>& behitParam) {
    NOT_BUILT();
}

void CActorObject::Suicide() { NOT_BUILT(); }

void CActorObject::OnPlayBehitEfx(int skillID) { NOT_BUILT(); }

void CActorObject::GetEffect(const std::string& path, engine::Node* obj) { NOT_BUILT(); }

auto CActorObject::GetBehitEfxTransform(int skillID) -> engine::Node* {
    NOT_BUILT();
    return {};
}

auto CActorObject::GetBehitEfxPosition() -> engine::Vec3 {
    NOT_BUILT();
    return {};
}

void CActorObject::PreloadCommonObj() { NOT_BUILT(); }

void CActorObject::RecoverHealth(float protectTime) { NOT_BUILT(); }

void CActorObject::ResetRecoverHealth() { NOT_BUILT(); }

void CActorObject::SetBrightenShader() { NOT_BUILT(); }

void CActorObject::CancelBrightenShader() { NOT_BUILT(); }

void CActorObject::SetBrightenColor() { NOT_BUILT(); }

void CActorObject::CancleBrightenColor() { NOT_BUILT(); }

auto CActorObject::ChangeShader(const std::string& shaderPath) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::AddShader(const std::string& shaderPath) -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::RemoveShader(const std::string& shaderPath) -> bool {
    NOT_BUILT();
    return {};
}

void CActorObject::RemoveShader() { NOT_BUILT(); }

auto CActorObject::CancelCollider() -> bool {
    NOT_BUILT();
    return {};
}

auto CActorObject::IsHitDownState() -> bool {
    NOT_BUILT();
    return {};
}

void CActorObject::ResetBehit() { NOT_BUILT(); }
