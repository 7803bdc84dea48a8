#include "kit/actors.h"

#include "actor/actor_object_mgr.h"
#include "actor/player_data.h"
#include "actor/role_data.h"
#include "actor/states/states_attack.h"
#include "core/core_entry.h"
#include "core/module_mgr.h"
#include "engine/physics/physics.h"
#include "kit/rows.h"
#include "world/preload_pool.h"

namespace {

const std::string kScripts = std::string(kit::kRowScripts) + R"(
    for name, distance in pairs{playerDistance = 18, monsterDistance = 18, attackDistance = 10} do
        Rows.GetNameConsts[name] = {val1 = distance}
    end
    Common = {})";

constexpr const char* kBody = R"({
    "name": "hero",
    "components": [{"class": "ClipPlayer"},
                   {"class": "AnimationCurveData", "fields": {"m_listCurveData": [{"strAnimationName": "dash", "curve": [
                       {"propertyName": "m_LocalPosition.x", "curve": [[0, 0], [0.5, 0]]},
                       {"propertyName": "m_LocalPosition.y", "curve": [[0, 0], [0.5, 0]]},
                       {"propertyName": "m_LocalPosition.z", "curve": [[0, 0, 8, 8], [0.5, 4, 8, 8]]}]}]}},
                   {"class": "CapsuleCollider", "fields": {"radius": 0.5, "height": 2, "center": [0, 1, 0]}}],
    "children": [
        {"name": "Body", "components": [{"class": "SkinnedRenderer", "fields": {"materials": [
            {"asset": "Model/hero/skin", "kind": "material"}]}}]},
        {"name": "E_top", "pos": [0, 2, 0]},
        {"name": "E_Root"},
        {"name": "DM_mount", "children": [{"name": "Bip001", "pos": [0, 1, 0], "children": [
            {"name": "E_Spine", "pos": [0, 0.3, 0]}, {"name": "E_back", "pos": [0, 0.3, -0.2]},
            {"name": "DM_R_Hand"}, {"name": "DM_L_Hand"}]}]}
    ]})";

}  // namespace

void Fighter::Init(int resID, int configID, std::int64_t serverID, const std::string& strEnterAction, bool isNpc,
                   bool isSimple) {
    AddStates<VRN_StandAttackState, VRN_RunAttackState>();
    CMonsterObject::Init(resID, configID, serverID, strEnterAction, isNpc, isSimple);
}

void Actors::SetUp() {
    Client::SetUp();
    Ship("BEHIT_COUNT_LIMIT = 10\nFLYTEXT_COUNT_LIMIT = 30");
    ShipFile("Shaders/shaders.json", engine::ReadFile("resources/Shaders/shaders.json").value_or("[]"));
    ShipFile(std::string(kModel) + ".sceneobject", kBody);
    ShipFile("Model/hero/skin.mat", R"({"shader": "OrvekMobile/Character"})");
    for (const char* clip : {"stand", "run", "hit001", "die001", "idle"}) ShipClip(clip, 1);
    ShipScript(kScripts);
    // The id of each model is the number of the actor type that uses it.
    for (int type = AT_LOCAL_PLAYER; type <= AT_ROBOT; ++type)
        Row("GetModel", type, engine::Format("type = {0}, skl = '{1}'", type, kModel));

    engine::SceneObject* ground = engine::NewObject("Ground");
    ground->layer = engine::LayerOf("ground");
    ground->Add<engine::GroundCollider>();
    CoreEntry::CoreInit();
    VRN_ModuleMgr::MM()->Initialize();
    // The local player's server id. With 0, messages without an id would find the player, too.
    PlayerData::Instance()->RoleID = RoleData::Instance()->serverID = 1000;
}

void Actors::Row(const std::string& getter, int id, const std::string& fields) { kit::Row(getter, id, fields); }

void Actors::ShipClip(const std::string& name, float seconds, bool loop) {
    ShipFile("Model/hero/" + name + ".asset",
             engine::Format(R"({"kind": "clip", "length": {0}, "loop": {1}})", seconds, loop ? "true" : "false"));
}

engine::SceneObject* Actors::NewModel(ActorType type, engine::Vec3 at) {
    VRN_PreloadPoolManager& models = *CoreEntry::gObjPoolMgr();
    models.PushToPool(type, 100, false);
    engine::SceneObject* model = models.ObtainObject(type, false);
    model->node()->SetPosition(at);
    return model;
}

void Actors::SetUpActor(CActorObject& actor, ActorType type) {
    actor.Init(type, 1, ++lastServerID_, "stand");
    actor.m_ActorType = type;
    actor.SetMaxHp(100);
    actor.SetCurHp(100);
    CoreEntry::gActorMgr()->AddActorObj(&actor);
}

CPlayerObject* Actors::NewMainPlayer(engine::Vec3 at) {
    auto* player = NewActor<CPlayerObject>(AT_LOCAL_PLAYER, at);
    CoreEntry::gActorMgr()->MainPlayer = player;
    return player;
}
