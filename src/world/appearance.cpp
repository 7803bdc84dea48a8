// Finds the models for a player's clothes, weapon and wing, and dresses the player in them.
#include "actor/animation_mgr.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/player_object.h"
#include "actor/player_data.h"
#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "core/missing_content.h"
#include "engine/services/text.h"
#include "features/growth/shen_bing_mgr.h"
#include "features/growth/tranform_mgr.h"
#include "features/items/equip_data_mgr.h"
#include "messages/scene.h"
#include "navigation/movers/follow_player.h"
#include "script/config/config_data_mgr.h"
#include "world/actor_loader.h"
#include "world/preload_pool.h"

using engine::SceneObject;
using engine::Vec3;

namespace {

constexpr int kDefaultMagicKey = 2;

VRN_ItemDataConfig& Items() { return ConfigDataMgr::Instance()->BagItem(); }

// Returns the id of a profession's first item; `field` is "dress" or "arm".
int FirstItem(int job, const char* field) {
    return ConfigDataMgr::Instance()->Actor().GetPlayerInfoConfig(job).GetOr<int>(field);
}

}  // namespace

int ActorLoader::GetClothesModelID(int fashion, int equip, int job, int equipStarMin) {
    if (fashion) return Items().GetFashionModelID(fashion, job, equipStarMin);
    if (!equip) equip = FirstItem(job, "dress");
    if (!equip) {
        LogMgr::LogError("角色职业默认衣服配置错误，衣服编号为0");
        return 0;
    }
    const LuaTable row = Items().GetEquipConfig(equip);
    if (!row) {
        LogMgr::LogError("没有找到编号为{0}的衣服", equip);
        return 0;
    }
    const int star = EquipDataMgr::Instance()->GetEquipStarModelID(job, equipStarMin);
    return star ? star : row.GetOr<int>(engine::Format("vmesh{0}", job));
}

int ActorLoader::ClothesOf(const BaseAttr& look) {
    if (look.WeddingId) {
        if (ConfigDataMgr::Instance()->Common().GetModelConfig(look.WeddingId)) return look.WeddingId;
        TellMissingRow("t_model", look.WeddingId);
    }
    return GetClothesModelID(look.Shown(look.FashionDress), look.Dress, look.Prof(), look.EquipStarMin);
}

int ActorLoader::GetWingModelID(int fashion, int equip, int job) {
    return fashion ? Items().GetFashionModelID(fashion, job, 0) : Items().GetWingModelID(equip);
}

int ActorLoader::GetWeaponModelID(int fashion, int magicweapon, int equip, int job) {
    if (fashion) return Items().GetFashionModelID(fashion, job, 0);
    if (magicweapon) {
        ShenBingMgr& magic = *ShenBingMgr::Instance();
        if (const int skin = magic.GetShenBingSkinModelID(magicweapon); skin > 0) return skin;
        const int id = int(std::int64_t(magicweapon) + std::int64_t(job) * 100);
        if (const int model = magic.GetShenBingModelId(id); model > 0) return model;
        LogMgr::DebugLog("模型配置表有误,找不到神兵模型id {0}", id);
    }
    if (!equip) equip = FirstItem(job, "arm");
    if (!equip) {
        LogMgr::LogError("角色职业默认武器配置错误，武器编号为0");
        return 0;
    }
    const LuaTable row = Items().GetItemConfig(equip);
    if (!row) {
        LogMgr::LogError("没有找到编号为{0}的武器", equip);
        return 0;
    }
    return job >= 1 && job <= 4 ? row.GetOr<int>(engine::Format("vmesh{0}", job)) : 0;
}

SceneObject* ActorLoader::LoadModelObject(int modelID, bool isTemplate, bool ui, bool isPvp) {
    const LuaTable row = ConfigDataMgr::Instance()->Common().GetModelConfig(modelID);
    if (!row) return nullptr;
    std::string path = row.GetOr<std::string>(ui ? "sklui" : "skl");
    if (isPvp && !ui) path = CommonTools::AddPvpPostfix(path);
    const auto source = CoreEntry::gResLoader()->Load(path);
    if (!source) return nullptr;
    return isTemplate ? source->Root() : engine::Instantiate(source->Root());
}

SceneObject* ActorLoader::LoadMagicKey(CActorObject* owner, int modelID, Vec3 position, Vec3 eulerAngles,
                                       Vec3 scale, bool isPkShow) {
    if (owner && isPkShow && owner->serverID != PlayerData::Instance()->RoleID) return nullptr;
    SceneObject* key = CreateSceneObject(modelID, position, eulerAngles, scale, isPkShow);
    if (!key) {
        modelID = CommonTools::GetDefaultModelId(kDefaultMagicKey, modelID);
        key = CreateSceneObject(modelID, position, eulerAngles, scale, isPkShow);
        if (key) CoreEntry::gObjPoolMgr()->Lend(key, modelID);
    }
    if (!key) return nullptr;
    auto* follower = key->GetOrAdd<FollowPlayer>();
    follower->Master = owner;
    FindModelClips(*key, ConfigDataMgr::Instance()->Common().GetModelConfig(modelID),
                   {follower->idle, follower->leisure, follower->run});
    return key;
}

void ActorLoader::RecycleMagicKey(int modelID, SceneObject* object, bool isPkShow) {
    if (object) CoreEntry::gObjPoolMgr()->VRN_RecycleObject(modelID, object, isPkShow);
}

SceneObject* ActorLoader::LoadMinglun(CActorObject*, int modelID, Vec3 position, Vec3 eulerAngles, Vec3 scale,
                                      bool isPkShow) {
    return CreateSceneObject(modelID, position, eulerAngles, scale, isPkShow);
}

// ---- Dressing a player. This takes several frames, to keep each of them short. Meanwhile the player may leave,
// so each step checks the reference.

engine::Routine ActorLoader::ChangePlayerShow(ActorRef player) {
    const PlayerData& data = *PlayerData::Instance();
    co_await engine::NextFrame();
    if (!player) co_return;
    if (!CoreEntry::gMorphMgr()->IsMorphing()) {
        player->ChangeWeapon(data.GetWeaponModelID());
        co_await engine::NextFrame();
        if (!player) co_return;
        player->ChangeWing(data.GetWingModelID());
        co_await engine::NextFrame();
        if (!player) co_return;
    }
    const BaseAttr& look = data.BaseAttr;
    player->FootPrintStye(look.Footprints);
    player->ChangeFaBao(look.FaBao);
    player->ChangeZhenFa(look.ZhenFa);
    player->ChangeLord(look.LordSuitId);
    player->ChangeMinglun(look.MinglunID);
}

engine::Routine ActorLoader::ChangeOtherPlayerShow(ActorRef player,
                                                   std::shared_ptr<MsgData_sSceneObjectEnterHuman> es) {
    if (!es) throw engine::NullReference("the player's record is missing");
    const auto shown = [&es](int fashion) { return es->FashionState ? 0 : fashion; };  // may change meanwhile
    co_await engine::NextFrame();
    if (!player) co_return;
    player->ChangeWing(GetWingModelID(shown(es->FashionWing), es->Wing, es->Prof));
    co_await engine::NextFrame();
    if (!player) co_return;
    player->FuckHorse(es->Ride);
    co_await engine::NextFrame();
    if (!player) co_return;
    if (!CoreEntry::gMorphMgr()->IsInMorph(es->Guid))
        player->ChangeWeapon(GetWeaponModelID(shown(es->FashionWeapon), es->ShenBin, es->Weapon, es->Prof));
    co_await engine::NextFrame();
    if (!player) co_return;
    player->ChangeFaBao(es->MagicKey);
    co_await engine::NextFrame();
    if (!player) co_return;
    player->ChangeZhenFa(es->ZhenfaId);
    co_await engine::NextFrame();
    if (!player) co_return;
    player->FootPrintStye(es->Footprints);
    player->ChangeLord(es->LordSuitId);
    player->ChangeMinglun(es->MingLun);
}
