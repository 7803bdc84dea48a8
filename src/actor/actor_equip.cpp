#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/combat_records.h"
#include "engine/clip_player.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CActorObject::ChangeWeapon(int id) { NOT_BUILT(); }

void CActorObject::PlayWeaponAction(const std::string& rightClip, const std::string& leftClip) { NOT_BUILT(); }

void CActorObject::ChangeWing(int id) { NOT_BUILT(); }

void CActorObject::ChangeClothes(int id) { NOT_BUILT(); }

void CActorObject::PlayOnFootClip() { NOT_BUILT(); }

auto CActorObject::GetSkinnedMeshRenderer(engine::Node* transform) -> engine::SkinnedRenderer* {
    NOT_BUILT();
    return {};
}

void CActorObject::SetBones(engine::SceneObject* goBodyPart, engine::SceneObject* goAvatarPart,
                            engine::SceneObject* root, engine::SceneObject* boneRoot) {
    NOT_BUILT();
}

void CActorObject::MeterialSet(engine::Node* self, engine::Node* to) { NOT_BUILT(); }

auto CActorObject::RecursiveFindChild(engine::Node* t, std::string_view name) -> engine::Node* {
    NOT_BUILT();
    return {};
}
