#include "actor/other_player.h"
#include "actor/player_object.h"
#include "engine/log.h"
#include "messages/scene.h"
#include "world/actor_loader.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

auto ActorLoader::GetClothesModelID(int fashion, int equip, int job, int equipStarMin) -> int {
    NOT_BUILT();
    return {};
}

auto ActorLoader::GetWingModelID(int fashion, int equip, int job) -> int {
    NOT_BUILT();
    return {};
}

auto ActorLoader::GetWeaponModelID(int fashion, int magicweapon, int equip, int job) -> int {
    NOT_BUILT();
    return {};
}

auto ActorLoader::LoadModelObject(int modelID, bool isTemplate, bool ui, bool isPvp) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::LoadMagicKey(CActorObject* owner, int modelID, engine::Vec3 position, engine::Vec3 eulerAngles,
                               engine::Vec3 scale, bool isPkShow) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

void ActorLoader::RecycleMagicKey(int modelID, engine::SceneObject* object, bool isPkShow) { NOT_BUILT(); }

auto ActorLoader::LoadMinglun(CActorObject* actor, int modelID, engine::Vec3 position, engine::Vec3 eulerAngles,
                              engine::Vec3 scale, bool isPkShow) -> engine::SceneObject* {
    NOT_BUILT();
    return {};
}

auto ActorLoader::ChangePlayerShow(engine::Ref<CPlayerObject> player) -> engine::Routine {
    NOT_BUILT();
    co_return;
}

auto ActorLoader::ChangeOtherPlayerShow(engine::Ref<VRN_COtherPlayer> player,
                                        std::shared_ptr<MsgData_sSceneObjectEnterHuman> es) -> engine::Routine {
    NOT_BUILT();
    co_return;
}
