/*
 * Turns the records of things entering the scene into actors on the map. A loader works out a
 * model id from config or clothes, takes that model or a default one from the pool, places it on
 * the ground, attaches and initialises the actor component, fills in its attributes and registers
 * it with the actor manager. Several loaders then fire an event for the rest of the game. A
 * missing model, or a missing row that is required, gives null, except for the local player, who
 * gets an empty object if need be.
 */
#include "world/actor_loader.h"

#include "actor/actor_object_mgr.h"
#include "actor/actor_on.h"
#include "actor/base_attr.h"
#include "actor/base_tool.h"
#include "actor/kinds/monster_object.h"
#include "actor/kinds/npc_object.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/kinds/player_object.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "actor/role_data.h"
#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/missing_content.h"
#include "cutscene/story_trigger.h"
#include "engine/services/text.h"
#include "engine/show/camera.h"
#include "features/growth/tranform_mgr.h"
#include "handlers/net_logic_game.h"
#include "messages/scene.h"
#include "navigation/agents/player_agent.h"
#include "navigation/maps/map_mgr.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"
#include "view/camera/camera_follow.h"
#include "view/camera/camera_mgr.h"
#include "view/effects/particle_scaler.h"
#include "world/preload_pool.h"

using engine::SceneObject;
using engine::Vec3;

namespace {

constexpr float kShadowSize = 4.8f;
constexpr int kIdleModels = 20;  // unused models that the pool of one model keeps
constexpr int kNpcSpeed = 4;     // until the server sends another speed: the record of an NPC has none

// These kinds go to `CommonTools::GetDefaultModelId`, so their numbers are fixed. Its second
// argument is the profession for players and the wanted model id for the others.
enum DefaultModel : int { kPlayer = 1, kPet = 3, kMonster = 4, kNpc = 5, kCart = 7, kPatrol = 8 };

// Positions from the server have the height 0: below a raised elevator, their actors appear on the ground.
void Place(SceneObject& model, Vec3 position, Vec3 eulerAngles, Vec3 scale) {
    engine::Node& node = *model.node();
    // The height of `position` is replaced by that of the ground, or by 0 when no ground is found;
    // callers may pass 0.
    node.SetPosition({position.x, VRN_BaseTool::GroundToWalkOn(position).value_or(0), position.z});
    node.SetEulerAngles(eulerAngles);
    node.SetLocalScale(scale);
}

template <class Record>
Vec3 PositionOf(const Record& es) {
    return CommonTools::ServerPosToClient(es.PosX, es.PosY);
}

void DisableAgent(SceneObject& model) {
    if (auto* agent = model.Get<PlayerAgent>()) agent->SetEnabled(false);
}

void Register(CActorObject* actor) { CoreEntry::gActorMgr()->AddActorObj(actor); }

// Returns the path of a profession's first clothes: the model for a player whose other models are all missing.
std::string FirstClothesPath(int job) {
    // Goes from profession to dress item, to model id, to path. Profession 2, for example, reads
    // the item's column `vmesh2`. An empty path gives way to a fixed one.
    auto& config = *ConfigDataMgr::Instance();
    const LuaTable clothes =
        config.BagItem().GetEquipConfig(config.Actor().GetPlayerInfoConfig(job).GetOr<int>("dress"));
    const int model = clothes.GetOr<int>(engine::Format("vmesh{0}", job));
    const auto path = config.Common().GetModelConfig(model).GetOr<std::string>("skl");
    return path.empty() ? "Animation/player/zhanshi/zhanshi_M_1/zhanshi_M_1_pre" : path;
}

// `LoadPlayer` uses the result without a check, so this must return an object even when nothing
// loads.
SceneObject* NewPlayerModel(int job) {
    const std::string path = FirstClothesPath(job);
    if (SceneObject* made = ResLoader::Make(path)) return made;
    // The player enters the map even without a visible body.
    LogMgr::ConsoleError("no model for the local player: " + path);
    return engine::NewObject("Player");
}

// A pet may enter before its master. Its label then lacks the master's name.
void NameMaster(const CActorObject& master) {
    // Refreshes the labels of pets that were there first; `m_MasterServerID` links them to the
    // master.
    for (const auto& actor : CoreEntry::gActorMgr()->GetAllPetActors())
        if (auto* pet = dynamic_cast<CPetObject*>(actor.Get()); pet && pet->m_MasterServerID == master.serverID)
            pet->mHealth->OnPetLevelChange();
}

}  // namespace

// ---- creating models

SceneObject* ActorLoader::CreateSceneObject(int modelID, bool isPvp) {
    // Checks the row first, so that a missing row is told apart from a model that can't be loaded.
    if (!ConfigDataMgr::Instance()->Common().GetModelConfig(modelID)) {
        TellMissingRow("t_model", modelID);
        return nullptr;
    }
    VRN_PreloadPoolManager& pools = *CoreEntry::gObjPoolMgr();
    SceneObject* model = pools.ObtainObject(modelID, isPvp);
    if (!model) {
        LogMgr::Log("ObjPoolMgr ObtainObject error: 1 {0}", modelID);
        // The pool has nothing to give: it is filled for this model and asked once more. A second
        // failure returns null.
        pools.PushToPool(modelID, kIdleModels, isPvp);
        model = pools.ObtainObject(modelID, isPvp);
    }
    if (!model) LogMgr::Log("ObjPoolMgr ObtainObject error: 2 {0}", modelID);
    if (model) DisableAgent(*model);  // also in monsters and NPCs that look like players
    return model;
}

SceneObject* ActorLoader::CreateSceneObject(int modelID, Vec3 position, Vec3 eulerAngles, Vec3 scale, bool isPvp) {
    SceneObject* model = CreateSceneObject(modelID, isPvp);
    if (model) Place(*model, position, eulerAngles, scale);
    return model;
}

// Returns null when the default model can't be had either, so callers must check.
SceneObject* ActorLoader::ModelOrDefault(int modelID, int kind, int param, bool isPvp) {
    if (SceneObject* model = CreateSceneObject(modelID, isPvp)) return model;
    const int standIn = CommonTools::GetDefaultModelId(kind, param);
    SceneObject* model = CreateSceneObject(standIn, isPvp);
    // Notes which model stands in, so that `StandInID` can tell later. The callers still pass the
    // wanted id to `Init`.
    if (model) CoreEntry::gObjPoolMgr()->Lend(model, standIn);
    return model;
}

SceneObject* ActorLoader::LoadOtherPlayer(int modelID, bool isPvp) { return CreateSceneObject(modelID, isPvp); }

SceneObject* ActorLoader::LoadRobotPlayer(int modelID) { return LoadOtherPlayer(modelID, true); }

void ActorLoader::ScaleTo(SceneObject& model, float scale) {
    model.node()->SetLocalScale(Vec3(scale));
    // Particle effects keep a scale of their own, so each one below the model is set to match the
    // body.
    for (const auto& particles : model.AllBelow<VRN_ParticleScaler>(SceneObject::Which::All))
        particles->particleScale = scale;
}

// ---- the local player

SceneObject* ActorLoader::LoadPlayer() {
    const TranformMgr& morph = *CoreEntry::gMorphMgr();
    SceneObject* player =
        LoadPlayer(morph.IsMorphing() ? morph.MorphModelID() : ClothesOf(PlayerData::Instance()->BaseAttr));
    MapMgr& map = *MapMgr::Instance();
    // `PlayerInitPos` is flat: its y is the z of the scene. A morphed player takes the morph's
    // scale, others 1.
    Place(*player, {map.PlayerInitPos.x, 0, map.PlayerInitPos.y}, map.PlayerInitDir,
          Vec3(morph.IsMorphing() ? morph.Scale() : 1));
    // Follows `Place`, so that the camera jumps to the final position.
    if (CameraFollow* follow = VRN_CameraMgr::Follow()) follow->jumpToTarget(player->node());
    if (map.Arrive()) {
        NetLogicGame::Instance()->SendReqMainPlayerEnterScene(map.EnterType);
        // The type counts for one entry; later ones use 1 unless it is set again.
        map.EnterType = 1;
    }
    return player;
}

SceneObject* ActorLoader::LoadPlayer(int modelID) {
    const BaseAttr& own = PlayerData::Instance()->BaseAttr;
    SceneObject* model = ModelOrDefault(modelID, kPlayer, own.Prof());
    if (!model) model = NewPlayerModel(own.Prof());

    auto* player = ActorOn<CPlayerObject>(*model);
    player->Init(modelID, modelID, RoleData::Instance()->serverID, "");
    player->SetShadow(model, modelID, kShadowSize);
    CoreEntry::gActorMgr()->MainPlayer = player;
    // The faction is kept twice, in the actor and in its attributes; both must agree.
    player->mFaction = player->m_BaseAttr->Faction = own.Faction;
    player->setMainPlayer(true);
    // It keeps its default model, and puts on its own clothes when they are downloaded.
    if (CoreEntry::gObjPoolMgr()->StandInID(model)) player->ChangeClothes(modelID);
    // A model from `NewPlayerModel` hasn't passed through `CreateSceneObject`, where the agent is
    // otherwise disabled.
    DisableAgent(*model);
    Register(player);
    Run(ChangePlayerShow(player));
    Fire(GE_PLAYER_LOADING_OVER);
    return model;
}

// ---- other players

SceneObject* ActorLoader::LoadOtherPlayer(const std::shared_ptr<MsgData_sSceneObjectEnterHuman>& record) {
    const auto& es = *record;
    // A temporary set of attributes, needed to choose the clothes before there is an actor.
    BaseAttr look;
    look.InitOtherPlayerAttr(es);
    int modelID = ClothesOf(look);
    // Called for an id of 0, too, which stands for a player without a morph.
    CoreEntry::gMorphMgr()->SetInMorph(es.Guid, int(es.ChangeID));
    float scale = 1;
    // A morph replaces model and scale. Without a row for it, the player keeps the clothes and a
    // scale of 1.
    if (es.ChangeID)
        if (const LuaTable morph = ConfigDataMgr::Instance()->Actor().GetChangeConfig(int(es.ChangeID))) {
            modelID = morph.GetOr<int>("model_id");
            scale = morph.GetOr<float>("scale", 1);
        }
    const bool simple = MapMgr::Instance()->IsPKShow();
    SceneObject* model = ModelOrDefault(modelID, kPlayer, es.Prof, simple);
    if (!model) return nullptr;
    Place(*model, PositionOf(es), CommonTools::ServerDirToClient(es.Dir), Vec3(scale));

    auto* player = ActorOn<VRN_COtherPlayer>(*model);
    player->Init(modelID, modelID, es.Guid, "", false, simple);
    player->InitAttr(es);
    Register(player);
    // Created after `InitAttr`, so that the bar starts with the record's values.
    player->Health()->OnCreateHPBar(0);
    NameMaster(*player);
    // Gets the shared pointer rather than `es`, because the routine can outlast this call.
    Run(ChangeOtherPlayerShow(player, record));
    Fire(GE_OTHERPLAYER_LOAD_OVER, [&](EventParameter& p) { p.objParameter = player; });
    return model;
}

// Creates an escort cart or a patrol. Both are handled like other players.
template <class Record>
VRN_COtherPlayer* ActorLoader::NewCart(const Record& es, int modelID, int defaultKind) {
    SceneObject* model = ModelOrDefault(modelID, defaultKind, modelID);
    if (!model) return nullptr;
    Place(*model, PositionOf(es), CommonTools::ServerDirToClient(es.Dir), Vec3(1));
    auto* cart = ActorOn<VRN_COtherPlayer>(*model);
    cart->Init(modelID, modelID, es.Guid, "");
    // Set after `Init`, so that this type is the one that remains. Patrols are marked with
    // `m_IsBiaoche`, too.
    cart->m_ActorType = AT_MECHANICS;
    cart->m_IsBiaoche = true;
    return cart;
}

SceneObject* ActorLoader::LoadBiaoChe(const MsgData_sSceneObjectEnterBiaoChe& es) {
    // A repeated record for the same id returns the present cart unchanged instead of creating a
    // second one.
    if (CActorObject* known = CoreEntry::gActorMgr()->GetPlayerActorByServerID(es.Guid)) return known->object();
    const LuaTable row = VRN_LuaDataConfig::Instance()->GetRowData("t_kuafubiaoche", es.DartID);
    if (!row) TellMissingRow("t_kuafubiaoche", es.DartID);
    VRN_COtherPlayer* cart = row ? NewCart(es, row.GetOr<int>("model"), kCart) : nullptr;
    if (!cart) return nullptr;
    cart->mFaction = es.Camp;
    BaseAttr& attr = *cart->m_BaseAttr;
    // The maximum comes from the table, the current health from the record.
    attr.SetMaxHP(row.GetOr<std::int64_t>("hp"));
    attr.SetCurHP(es.HP);
    cart->m_curHP = es.HP;
    attr.SetLevel(es.Level);
    attr.Name = LocalizeDocument::GetDocOf(6590, CommonTools::BytesToString(es.LeaderName));
    attr.SetSpeed(CommonTools::ServerValueToClient(float(es.Speed)));
    Register(cart);
    cart->Health()->OnCreateHPBar(0);  // the bar that `Init` has created shows neither name nor health
    return cart->object();
}

SceneObject* ActorLoader::LoadPatrol(const MsgData_sSceneObjectEnterPatrolObj& es) {
    if (CActorObject* known = CoreEntry::gActorMgr()->GetPlayerActorByServerID(es.Guid)) return known->object();
    const LuaTable row = VRN_LuaDataConfig::Instance()->GetRowData("t_patrol", es.ConfigID);
    if (!row) TellMissingRow("t_patrol", es.ConfigID);
    VRN_COtherPlayer* patrol = row ? NewCart(es, row.GetOr<int>("modelid"), kPatrol) : nullptr;
    if (!patrol) return nullptr;
    patrol->m_BaseAttr->Name = LocalizeDocument::GetDocOf(19216, CommonTools::BytesToString(es.ManName),
                                                          CommonTools::BytesToString(es.WomanName));
    // Taken from the table as it is; the speed of a cart comes from the server and is converted.
    patrol->m_BaseAttr->SetSpeed(float(row.GetOr<int>("speed")));
    Register(patrol);
    patrol->Health()->OnCreateHPBar(0);
    return patrol->object();
}

// ---- pets, monsters, NPCs

SceneObject* ActorLoader::LoadPet(const MsgData_sSceneObjectEnterPet& es) {
    const LuaTable row = ConfigDataMgr::Instance()->HeroConfig().GetHeroConfig(es.ConfigID);
    if (!row) TellMissingRow("t_hero", es.ConfigID);
    // `Job` counts from 1: a 0 would make the index below wrap around.
    if (!row || !es.Job) return nullptr;
    const auto models = engine::Split(row.GetOr<std::string>("model"), '#');  // one model id for each profession
    // With the models `11#12#13`, job 2 gives 12. Job 4, or a part that isn't a number, gives 0.
    const int modelID = es.Job <= models.size() ? engine::ParseInt(models[es.Job - 1]).value_or(0) : 0;
    // The player's own pet is shown in full even where others are simplified.
    bool simple = es.Owner != PlayerData::Instance()->RoleID && MapMgr::Instance()->IsPKShow();

    SceneObject* model = CreateSceneObject(modelID, simple);
    if (!model) {
        // Now tries the full variant, then the default pet. The flag must follow, because `Init`
        // is told about it.
        simple = false;
        model = ModelOrDefault(modelID, kPet, modelID);
    }
    if (!model) return nullptr;
    Place(*model, PositionOf(es), CommonTools::ServerDirToClient(es.Dir), Vec3(row.GetOr<float>("scale")));

    auto* pet = ActorOn<CPetObject>(*model);
    // Master and star level are set before `Init`, so it can already use them.
    pet->SetMaster(es.Owner);
    pet->m_starlevel = es.Level;
    pet->Init(modelID, es.ConfigID, es.Guid, "", false, simple);
    pet->InitSpeed(CommonTools::ServerValueToClient(float(es.Speed)));
    Register(pet);
    Fire(GE_PET_LOAD_OVER, es.Guid);
    return model;
}

SceneObject* ActorLoader::LoadMonster(const MsgData_sSceneObjectEnterMonster& es) {
    const LuaTable row = ConfigDataMgr::Instance()->Actor().GetMonsterConfig(es.ConfigID);
    if (!row) {
        TellMissingRow("t_monster", es.ConfigID);
        return nullptr;
    }
    const int modelID = row.GetOr<int>("modelId");
    SceneObject* model = ModelOrDefault(modelID, kMonster, modelID);
    if (!model) return nullptr;
    Place(*model, PositionOf(es), CommonTools::ServerDirToClient(es.Dir), Vec3(1));
    // Overrides the scale of 1 from `Place` and takes the particles along.
    ScaleTo(*model, row.GetOr<float>("scale"));

    auto* monster = ActorOn<CMonsterObject>(*model);
    monster->Init(modelID, es.ConfigID, es.Guid, "");
    monster->InitAttr(es);
    // Name and level come from the table and replace what `InitAttr` may have set.
    monster->m_BaseAttr->Name = row.GetOr<std::string>("name");
    monster->m_BaseAttr->SetLevel(row.GetOr<int>("level"));
    monster->mFaction = es.Faction;
    monster->mBelongType = es.BelongType;
    monster->mBelongID = es.BelongID;
    Register(monster);
    // Comes after `Register`, so that a check for a new boss can find this monster.
    StoryTriggerOnBossBorn::CheckRegister();
    monster->ShowOrdinaryBar();
    Fire(GE_MONSTER_LOADED, [&](EventParameter& p) { p.goParameter = model, p.objParameter = monster; });
    return model;
}

SceneObject* ActorLoader::LoadNPC(const MsgData_sSceneObjectEnterNPC& es) {
    const LuaTable row = ConfigDataMgr::Instance()->Actor().GetNPCConfig(es.ConfigID);
    if (!row) {
        TellMissingRow("t_npc", es.ConfigID);
        return nullptr;
    }
    const int modelID = row.GetOr<int>("look");
    SceneObject* model = ModelOrDefault(modelID, kNpc, modelID);
    if (!model) return nullptr;
    Place(*model, PositionOf(es), CommonTools::ServerDirToClient(es.Dir), Vec3(1));
    ScaleTo(*model, row.GetOr<float>("scale"));

    auto* npc = ActorOn<CNpcObject>(*model);
    npc->Init(modelID, es.ConfigID, es.Guid, "");
    npc->m_BaseAttr->Name = row.GetOr<std::string>("name");
    // Health isn't read from the record or the table; 1 of 1 counts as full.
    npc->m_BaseAttr->SetMaxHP(1);
    npc->m_BaseAttr->SetCurHP(1);
    npc->m_BaseAttr->SetSpeed(kNpcSpeed);
    // Needs the name and health set above.
    npc->Health()->OnCreateHPBar(0);
    Register(npc);
    return model;
}
