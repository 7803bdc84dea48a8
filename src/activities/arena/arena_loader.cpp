/*
 * Builds the actor that the local player fights, from the server's record of another player.
 * LoadArenaOpponent finds a model, places it on the terrain, fills in the attributes and only then
 * registers the actor and gives it weapon and wing. The clothes of the record are tried first. If
 * they yield no scene object, LoadFirstClothes follows the config from profession to clothes to
 * model, with a default row at each step. The caller gets null when this fails as well.
 */
#include "activities/arena/arena_loader.h"

#include "actor/actor_object_mgr.h"
#include "actor/actor_on.h"
#include "actor/base_attr.h"
#include "actor/kinds/other_player.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "messages/dungeons.h"
#include "script/config/config_data_mgr.h"
#include "world/actor_loader.h"

using engine::SceneObject;

namespace {

// Returns the row, else the default row, else null. The names describe the rows in the log: "ModelConfig ModelId".
LuaTable RowOrDefault(RowGetter& rows, int id, int defaultID, const char* name, const char* defaultName) {
    constexpr const char* kMissing = "ArenaMgr.LoadFigters error, {0}:{1} cfg not exist";
    // A missing row is logged even when the default then helps, so gaps in the config show up in
    // the log.
    if (LuaTable row = rows(id)) return row;
    LogMgr::LogError(kMissing, name, id);
    LuaTable row = rows(defaultID);
    if (!row) LogMgr::LogError(kMissing, defaultName, defaultID);
    return row;
}

// Creates a body with the first clothes of the profession, for an opponent whose own clothes have no model.
SceneObject* LoadFirstClothes(int job) {
    auto& config = *ConfigDataMgr::Instance();
    const LuaTable player = RowOrDefault(config.Actor().GetPlayerInfoConfig, job, 1, "PlayerInfoConfig job",
                                         "PlayerInfoConfig defaultJob");
    if (!player) return nullptr;
    const LuaTable clothes = RowOrDefault(config.BagItem().GetEquipConfig, player.GetOr<int>("dress"), 200000002,
                                          "EquipConfig EquipId", "EquipConfig defaultEquipId");
    if (!clothes) return nullptr;
    // The column name depends on the profession: job 2 reads "vmesh2" from the row of the clothes.
    const LuaTable model =
        RowOrDefault(config.Common().GetModelConfig, clothes.GetOr<int>(engine::Format("vmesh{0}", job)), 30001,
                     "ModelConfig ModelId", "ModelConfig defaultModelId");
    if (!model) return nullptr;
    // The ID is read from the row that was found, because this can be the default row and not the
    // one asked for.
    const int id = model.GetOr<int>("id");
    SceneObject* body = CoreEntry::gSceneLoader()->CreateSceneObject(id);
    if (!body)
        LogMgr::LogError("ArenaMgr.LoadFigters error, createSceneObject error, lastModeId:{0} resource not exsit",
                         id);
    return body;
}

}  // namespace

VRN_COtherPlayer* LoadArenaOpponent(const MsgData_sResArenaMemVo& fighter, engine::Vec2 place) {
    ActorLoader& loader = *CoreEntry::gSceneLoader();
    const std::string name = CommonTools::BytesToString(fighter.Name);
    const int modelID = loader.GetClothesModelID(fighter.FashionDress, fighter.Dress, fighter.Job, 0);
    SceneObject* model = loader.CreateSceneObject(modelID);
    if (!model) {
        LogMgr::LogError(
            "ArenaMgr.LoadFigters error, createSceneObject error, roleId:{0} roleName:{1} fashionDress:{2} "
            "dress:{3} job:{4} modelId:",
            fighter.RoleID, name, fighter.FashionDress, fighter.Dress, fighter.Job, modelID);
        model = LoadFirstClothes(fighter.Job);
    }
    if (!model) return nullptr;

    VRN_COtherPlayer& player = *ActorOn<VRN_COtherPlayer>(*model);
    // The second coordinate of place is the z of the world: (12, 30) becomes x 12, z 30, with the
    // terrain's height between them.
    model->node()->SetPosition({place.x, CommonTools::GetTerrainHeight(place), place.y});
    model->node()->SetRotation(engine::Quat(1, 0, 0, 0));
    model->node()->SetLocalScale(engine::Vec3(1));
    player.Init(modelID, modelID, fighter.RoleID, "", true, false);
    player.mFaction = 1;
    BaseAttr& attr = *player.m_BaseAttr;
    attr.Name = name;
    attr.SetProf(fighter.Job);  // decides how the opponent holds a weapon
    attr.SetLevel(fighter.Level);
    // The HP of the record is cut to a whole number and used as maximum and current value, so the
    // opponent starts with full health: 1500.9 gives 1500 of 1500.
    player.m_curHP = engine::TruncToInt64(fighter.HP);
    attr.SetMaxHP(player.m_curHP);
    attr.SetCurHP(player.m_curHP);
    // ArenaMgr later finds the opponent through the actor manager by its server ID, so an actor
    // that isn't added here would take no part in the fight.
    CoreEntry::gActorMgr()->AddActorObj(&player);
    player.ChangeWeapon(
        loader.GetWeaponModelID(fighter.FashionWeapon, fighter.ShenBing, fighter.Weapon, fighter.Job));
    player.ChangeWing(loader.GetWingModelID(0, fighter.Wing, fighter.Job));
    return &player;
}
