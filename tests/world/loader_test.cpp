/*
 * Tests how server records and config rows become scene objects with actors or entities, and how
 * the pools hand those objects on. A typical test ships small JSON assets, adds script rows, fills
 * a record, passes it to the loader and checks position, scale, actor data and events. The rows
 * lead from a config id to a model id and from there to a file, so a test must set up the whole
 * chain before it loads. Several tests return a model and expect the same pointer from the next
 * load, since a model must carry nothing over from its last user. The loader, pools and managers
 * are reached through global accessors, so the order of loads and returns within a test matters.
 */
#include <set>

#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/monster_object.h"
#include "actor/kinds/npc_object.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "actor/role_data.h"
#include "combat/buff.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "cutscene/story_trigger.h"
#include "engine/objects/scene.h"
#include "engine/physics/physics.h"
#include "engine/show/renderer.h"
#include "engine/show/timeline.h"
#include "features/growth/tranform_mgr.h"
#include "kit/actors.h"
#include "lua/script_fn.h"
#include "messages/scene.h"
#include "navigation/agents/actor_agent.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/movers/move_animation.h"
#include "navigation/movers/move_base.h"
#include "script/lua_mgr.h"
#include "view/effects/setting_mgr.h"
#include "world/actor_loader.h"
#include "world/entity_mgr.h"
#include "world/preload_pool.h"
#include "world/things/collection_object.h"
#include "world/things/portal_object.h"
#include "world/things/status_object.h"
#include "world/things/trap_camp.h"

namespace {

using engine::SceneObject;
using engine::Vec3;

// Adds a small set of models and script functions to the Actors fixture, plus helpers that build
// records and check placement. Model 100 is the ordinary figure, 101 a box, 102 a row whose file
// doesn't exist, and 55 has no row unless a test adds one.
struct Loader : Actors {
    // The base set-up must run first, because the lines below already use the script state, the
    // shipped files and the row tables.
    void SetUp() override {
        Actors::SetUp();
        // These script functions make fallbacks visible: a request for a default model is noted in
        // the global table defaults and answered with kind * 1000. GetDoc joins the id and the
        // text, so the id of a text shows up at the front of names that are built with it.
        LuaMgr::DoString(R"(
            ConfigData.ItemConfig.BagInitSize, ConfigData.ItemConfig.StorageInitSize = 1, 1
            defaults = {}
            Common.GetDefaultModelId = function(kind, param)
                defaults[#defaults + 1] = kind .. ':' .. param
                return kind * 1000
            end
            Common.GetDefaultModelPath = function() return 'Model/hole' end
            Common.GetDoc = function(id, text) return id .. text end)");
        ShipFile("Model/box.sceneobject", R"({"components": [{"class": "VRN_ParticleScaler"}]})");
        // The scale of 3 lets tests tell whether a loader keeps the size in the file or sets its
        // own.
        ShipFile("Model/hole.sceneobject", R"({"scale": [3, 3, 3]})");
        Row("GetModel", 100, engine::Format("type = 2, skl = '{0}'", kModel));
        Row("GetModel", 101, "skl = 'Model/box'");
        Row("GetModel", 102, "skl = 'Model/missing'");
        // Gives the answers of GetDefaultModelId a row to lead to: kind 5, for example, yields
        // model 5000. Without these rows a fallback would end in a second missing model.
        for (int kind = 1; kind <= 8; ++kind)
            Row("GetModel", kind * 1000, engine::Format("type = 2, skl = '{0}'", kModel));
    }
    ActorLoader& loader() { return *CoreEntry::gSceneLoader(); }
    ActorObjectMgr& actors() { return *CoreEntry::gActorMgr(); }
    // Joins the noted requests in the order they were made, each followed by a space, such as
    // "5:77 3:0 " for kind 5 with parameter 77 and then kind 3 with 0.
    static std::string Defaults() {
        std::string all;
        ScriptGlobals().Get<LuaTable>("defaults").Each([&](auto&, const engine::Value& v) {
            all += v.As<std::string>() + " ";
        });
        return all;
    }
    // Counts log lines that contain the text anywhere, so a caller can demand exactly one report
    // or none.
    int Lines(std::string_view text) {
        return int(std::ranges::count_if(log, [&](auto& line) { return line.text.find(text) != text.npos; }));
    }
    // Returns a record of an object at (2, 3) that faces along x.
    template <class Record>
    static Record At(std::int64_t guid, int configID = 0) {
        Record es;
        es.Guid = guid;
        // Positions are sent in thousandths: 2000 and 3000 become x = 2 and z = 3. The angle is in
        // thousandths of a radian, so 1571 is 1.571 rad, or about 90 degrees, which ExpectPlaced
        // checks.
        es.PosX = 2000;
        es.PosY = 3000;
        es.Dir = 1571;
        // Records for humans and carts are built with this helper too, so the id is set only where
        // the record type has such a field. For the others the argument is silently ignored.
        if constexpr (requires { es.ConfigID; }) es.ConfigID = configID;
        return es;
    }
    // Checks the place that At() describes. A null object ends this helper but not the calling
    // test, so callers that go on to use the object need their own check.
    static void ExpectPlaced(const SceneObject* object, float scale = 1) {
        ASSERT_TRUE(object);
        EXPECT_LT(engine::Distance(object->node()->position(), {2, 0, 3}), 0.001f);
        EXPECT_NEAR(object->node()->eulerAngles().y, 90, 0.1f);
        EXPECT_EQ(object->node()->localScale(), Vec3(scale));
    }
};

TEST_F(Loader, CreatesModelPoolsWhenNeeded) {
    // Without a row there is no path to load from, and the result is null.
    EXPECT_EQ(loader().CreateSceneObject(55), nullptr);
    SceneObject* model = loader().CreateSceneObject(100, {1, 50, 2}, {0, 90, 0});
    // The requested height of 50 isn't kept; the model ends up at height 0.
    EXPECT_EQ(model->node()->position(), Vec3(1, 0, 2));
    // The object goes back under the model id it was created with, and the next request for that
    // id must return the same object, not a new copy.
    CoreEntry::gObjPoolMgr()->VRN_RecycleObject(100, model, false);
    EXPECT_EQ(loader().CreateSceneObject(100), model);
    // Here the row exists but its file doesn't, which must also give null.
    EXPECT_EQ(loader().CreateSceneObject(102), nullptr);
}

// Checks that filling the pools creates effect objects before anyone asks for them, while they
// stay out of sight: a search by tag finds none, yet one waits below the pool's root.
TEST_F(Loader, EffectsAreCreatedAheadButNotShown) {
    ShipFile("Effect/skill/buff/fx_buff_shengji.sceneobject", R"({"tag": "level"})");
    CoreEntry::gObjPoolMgr()->initObjectPool();
    EXPECT_FALSE(engine::FindTagged("level"));
    const auto& waiting = engine::Find("GameObjPool")->node()->Children();
    // The search goes through the children of the pool's root, since the search by tag above
    // didn't find the waiting object.
    EXPECT_TRUE(std::ranges::any_of(waiting, [](auto& made) { return made->Owner()->tag == "level"; }));
}

// Follows a map file to its models: the ids 7, 8 and 9 lead through the NPC, collection and portal
// rows to model 100, model 101 and an effect file. The map id has to be set before the pools are
// filled, since it selects 3.xml.
TEST_F(Loader, ModelsOfTheMapAreCreatedAhead) {
    // The map file below is plain XML, so decoding is switched off while it is read. The flag is
    // static and would reach into other tests, so it is set back afterwards.
    CommonTools::textEncode = false;
    ShipFile("Data/MapData/3.xml", R"(<root><First>
        <npc><item id="7" wave_index="0" index="1" x="1" y="0" z="1"/></npc>
        <collection><item id="8" wave_index="0" index="1" x="1" y="0" z="1"/></collection>
        <portal><item id="9" wave_index="0" index="1" x="1" y="0" z="1"/></portal></First></root>)");
    MapMgr::Instance()->EnterMapId = 3;
    ShipFile("Effect/gate.sceneobject", R"({"tag": "gate"})");
    Row("GetNPCCfg", 7, "look = 100, scale = 1");
    Row("GetCollectCfg", 8, "modelId = 101, scale = 1");
    Row("GetPortalCfg", 9, "pfx = 'Effect/gate'");
    CoreEntry::gObjPoolMgr()->initObjectPool();
    CommonTools::textEncode = true;
    // Logging is on just for these two creations, so that the count below covers a pool that fails
    // to deliver an object.
    LogMgr::EnableLog = true;
    for (const int model : {100, 101}) EXPECT_TRUE(loader().CreateSceneObject(model));
    LogMgr::EnableLog = false;
    EXPECT_EQ(Lines("ObtainObject error"), 0);
    const auto& waiting = engine::Find("GameObjPool")->node()->Children();
    // Portal row 9 names an effect by path and has no model id, so its object is recognised by its
    // tag among the waiting ones.
    EXPECT_TRUE(std::ranges::any_of(waiting, [](auto& made) { return made->Owner()->tag == "gate"; }));
}

// Checks which source wins when several could supply a model. For clothes and weapons a fashion
// comes first, then for weapons the magic weapon, then the equipment, and last the default
// equipment in the row of the job.
TEST_F(Loader, FindsTheModelsOfClothesWeaponsAndWings) {
    Row("GetPlayerInfoCfg", 1, "dress = 10, arm = 11");
    Row("GetEquipCfg", 10, "vmesh1 = 301, vmesh2 = 302");
    Row("GetEquipCfg", 11, "vmesh1 = 311, vmesh2 = 312");
    Row("GetFashionsCfg", 20, "vmesh1 = 401, vmesh1_light2 = 402");
    Row("GetEquipstarupCfg", 3, "model2 = 333");
    Row("GetEquipstarupCfg", 4, "fashions_effectlv = 2");
    Row("GetShenBingSkinCfg", 30, "model = 501");
    Row("GetShenBingCfg", 131, "model = 502");
    Row("GetNewWingCfg", 1040, "modelID = 601");
    // Fashion 20 beats equipment 10 and gives 401; with star row 4, whose fashions_effectlv is 2,
    // it gives vmesh1_light2 = 402. The unknown fashion 21 gives 0 and doesn't fall back to the
    // equipment. Without fashion or equipment, job 1 gets its default dress 10 and so 301. Job 2
    // reads vmesh2 = 302, unless star row 3 replaces it with model2 = 333.
    for (auto [fashion, equip, job, star, model] : {std::array{20, 10, 1, 0, 401},
                                                    {20, 0, 1, 4, 402},
                                                    {21, 10, 1, 0, 0},
                                                    {0, 0, 1, 0, 301},
                                                    {0, 10, 2, 0, 302},
                                                    {0, 10, 2, 3, 333}})
        EXPECT_EQ(loader().GetClothesModelID(fashion, equip, job, star), model) << fashion << " " << equip;
    // Magic weapon 30 is found among the skins (501), while 31 is found in row 131 (502). Number
    // 32 is in neither table, so job 2 gets vmesh2 of equipment 11, which is 312. Without any
    // equipment, job 1 falls back to its default arm 11 and gets 311. Jobs 5 and 0 have no
    // matching mesh column and give 0.
    for (auto [fashion, magic, equip, job, model] : {std::array{20, 30, 11, 1, 401},
                                                     {0, 30, 11, 1, 501},
                                                     {0, 31, 11, 1, 502},
                                                     {0, 32, 11, 2, 312},
                                                     {0, 0, 0, 1, 311},
                                                     {0, 0, 11, 5, 0},
                                                     {0, 0, 11, 0, 0}})
        EXPECT_EQ(loader().GetWeaponModelID(fashion, magic, equip, job), model) << magic << " " << job;
    // Wing 40 is looked up in row 1040. In the next check fashion 20 takes precedence over the
    // same wing.
    EXPECT_EQ(loader().GetWingModelID(0, 40, 1), 601);
    EXPECT_EQ(loader().GetWingModelID(20, 40, 1), 401);
}

// Loads one record of each kind and checks that the row supplies model, scale, name and level,
// while the record supplies place, faction and speed. It also covers the fallback to default
// models and the events that announce a loaded actor.
TEST_F(Loader, CreatesMonstersNpcsAndPetsFromTheirRows) {
    // Collects the announcements in one string, so that a single comparison proves both their
    // content and their order. The pet event carries the server id, the monster event the actor
    // itself, whose name must already be set by then.
    struct Events : engine::Component {
        std::string told;
        void OnPet(EventArg event) { told += "pet" + std::to_string(event->longParameter); }
        void OnMonster(EventArg event) { told += event->objParameter.As<CMonsterObject*>()->m_BaseAttr->Name; }
    };
    auto* events = engine::NewObject("events")->Add<Events>();
    CoreEntry::gEventMgr()->AddListener(GE_PET_LOAD_OVER, EventMgr::Of(events, &Events::OnPet));
    CoreEntry::gEventMgr()->AddListener(GE_MONSTER_LOADED, EventMgr::Of(events, &Events::OnMonster));
    Row("GetMonsterCfg", 7, "modelId = 100, scale = 2, name = 'Wolf', level = 9");
    Row("GetNPCCfg", 7, "look = 77, scale = 1.2, name = 'Smith'");
    Row("GetHeroCfg", 7, "model = '5#100', scale = 1.5");

    ExpectErrors(2);  // the NPC and the last pet get default models, because their own have no row
    // Config 8 has no row, so nothing is created and nothing is announced.
    EXPECT_EQ(loader().LoadMonster(At<MsgData_sSceneObjectEnterMonster>(1, 8)), nullptr);
    auto wolf = At<MsgData_sSceneObjectEnterMonster>(1, 7);
    wolf.Faction = 3;
    // The timeline and its trigger share an object. The event fired after the wolf has been loaded
    // must start the timeline.
    auto* story = events->object()->Add<engine::Timeline>();
    events->object()->Add<StoryTriggerOnBossBorn>();
    ExpectPlaced(loader().LoadMonster(wolf), 2);
    Fire(GE_FuBen_BossRefresh);
    EXPECT_TRUE(story->IsPlaying());
    auto* monster = dynamic_cast<CMonsterObject*>(actors().GetActorByServerID(1));
    ASSERT_TRUE(monster);
    EXPECT_EQ(monster->mFaction, 3);
    EXPECT_EQ(monster->m_BaseAttr->Level(), 9);

    ExpectPlaced(loader().LoadNPC(At<MsgData_sSceneObjectEnterNPC>(2, 7)), 1.2f);
    EXPECT_EQ(actors().GetActorByServerID(2)->m_BaseAttr->Name, "Smith");
    EXPECT_EQ(actors().GetActorByServerID(2)->GetSpeed(), 4) << "cutscenes lead it";

    auto hero = At<MsgData_sSceneObjectEnterPet>(3, 7);
    // The job picks one of the models that '#' separates in the row. No job has been set yet, so
    // there is none to pick and the result is null.
    EXPECT_EQ(loader().LoadPet(hero), nullptr);
    // Job 2 picks the second part of '5#100', which is model 100. The speed is in thousandths like
    // the position, so 3500 becomes 3.5.
    hero.Job = 2, hero.Speed = 3500;
    ExpectPlaced(loader().LoadPet(hero), 1.5f);
    EXPECT_FLOAT_EQ(actors().GetActorByServerID(3)->GetSpeed(), 3.5f);
    EXPECT_EQ(actors().GetActorByServerID(3)->m_resID, 100);
    hero.Guid = 4;
    // The row lists two models only, so job 3 finds none and the pet gets the default model for
    // its kind.
    hero.Job = 3;
    ExpectPlaced(loader().LoadPet(hero), 1.5f);
    // The NPC asked for a default because its look 77 has no model row, the last pet because its
    // job selected nothing and left 0.
    EXPECT_EQ(Defaults(), "5:77 3:0 ");
    // The failed loads of monster 8 and of the pet without a job must not appear here.
    EXPECT_EQ(events->told, "Wolfpet3pet4");
}

// Describes a model: its parts, the components that move it, and the attributes of its actor.
std::string Picture(SceneObject& model) {
    std::string all;
    model.node()->EachBelow([&](engine::Node& node) {
        const SceneObject& part = *node.Owner();
        const Vec3 at = node.localPosition();
        all += engine::Format("{0} {1} {2} {3} {4} {5}", part.name, part.ActiveSelf(), part.tag, part.layer, at.x,
                              at.y);
        // Mesh and material are compared by address, so a model that still wears other clothes or
        // a recoloured copy of its material gives a different text.
        if (auto* skin = part.Get<engine::SkinnedRenderer>())
            all += engine::Format(" {0} {1} {2}", skin->enabled(), std::uintptr_t(skin->mesh.get()),
                                  std::uintptr_t(skin->materials.at(0).get()));
        all += "\n";
    });
    // The set sorts the type names, so the order in which components were added to a reused model
    // doesn't change the text.
    std::set<std::string> movers;
    for (const auto& component : model.Components())
        if (dynamic_cast<CEntity*>(component.Get()) || dynamic_cast<VRN_IMoveBase*>(component.Get()) ||
            dynamic_cast<ActorAgent*>(component.Get()))
            movers.insert(typeid(*component).name());
    for (const std::string& mover : movers) all += mover + " ";
    // The model must carry an actor here; a bare pooled model can't be described.
    const auto& actor = *model.Get<CActorObject>();
    const BaseAttr& attr = *actor.m_BaseAttr;
    return all + engine::Format("{0} {1} {2} {3} {4} {5}", attr.Wing, attr.LordSuitId, attr.VIPLevel(),
                                attr.GetUnitBit(3), actor.buffList.size(), actor.mVisiable);
}

// Runs six kinds of actor through eleven changes, 66 rounds in total. In each round an actor takes
// the pooled model, is changed and leaves, and then a monster takes the model and must look
// exactly like the very first one. To cover a new kind or a new kind of change, add an entry to
// one of the two lists.
TEST_F(Loader, ReusedModelsLookNewToTheNextActor) {
    Row("GetMonsterCfg", 7, "modelId = 100, scale = 1");
    Row("GetNPCCfg", 7, "look = 100, scale = 1");
    Row("GetHeroCfg", 7, "model = '100', scale = 1");
    // Every row here leads to model 100, so that the different kinds draw from one pool and really
    // follow each other on the same object.
    Row("GetEquipCfg", 10, "vmesh1 = 100");
    Row("GetPortalCfg", 7, "modelId = 100");
    Row("GetBuffTable", 3, "id = 3, buff_type = 2, action_type = 1, buff_param = '2'");
    LuaMgr::DoString("Rows.GetCommonCfg.t_patrol = {[5] = {modelid = 100, speed = 3}}");
    ShipFile("Model/silk.mat", R"({"shader": "OrvekMobile/Character"})");
    ShipFile("Model/robe.sceneobject", R"({"components": [{"class": "SkinnedRenderer", "fields": {
        "materials": [{"asset": "Model/silk", "kind": "material"}]}}]})");
    Row("GetModel", 301, "skl = 'Model/robe'");
    // Grows with each load, so that no actor is mistaken for one that was loaded under the same id
    // before.
    std::int64_t guid = 0;
    const std::function<SceneObject*()> kinds[] = {
        [&] { return loader().LoadMonster(At<MsgData_sSceneObjectEnterMonster>(++guid, 7)); },
        [&] { return loader().LoadNPC(At<MsgData_sSceneObjectEnterNPC>(++guid, 7)); },
        [&] {
            auto hero = At<MsgData_sSceneObjectEnterPet>(++guid, 7);
            hero.Job = 1;
            return loader().LoadPet(hero);
        },
        [&] {
            auto human =
                std::make_shared<MsgData_sSceneObjectEnterHuman>(At<MsgData_sSceneObjectEnterHuman>(++guid));
            human->Prof = 1, human->Dress = 10;
            return loader().LoadOtherPlayer(human);
        },
        [&] {
            auto couple = At<MsgData_sSceneObjectEnterPatrolObj>(++guid, 5);
            couple.ManName = couple.WomanName = {'A'};
            return loader().LoadPatrol(couple);
        },
        [&] { return loader().LoadPlayer(100); },
    };
    // The actor is taken out of the manager before its object returns to the pool, so the manager
    // doesn't keep an actor whose model is already waiting for someone else.
    const auto leave = [&](SceneObject* model) {
        auto* actor = model->Get<CActorObject>();
        actors().RemoveActor(actor);
        actor->RecycleObj();
    };
    const std::function<void(CActorObject&)> lives[] = {
        [&](CActorObject& a) { a.ChangeClothes(301); },
        [&](CActorObject& a) { CommonTools::SetTag(a.object(), "odd"), CommonTools::SetLayer(a.object(), 3); },
        [&](CActorObject& a) {
            a.SetMaterialColor("OrvekMobile/CharacterColor", "_BobyColor", {1, 0, 0, 1});
        },
        [&](CActorObject& a) { a.OnStealthState(true, false); },
        [&](CActorObject& a) { a.HideSelf(); },
        [&](CActorObject& a) { a.object()->Add<VRN_CPortalObject>(); },
        [&](CActorObject& a) {
            a.m_BaseAttr->Wing = a.m_BaseAttr->LordSuitId = 9;
            a.m_BaseAttr->SetVIPLevel(9);
            a.m_BaseAttr->SetUnitBit(3, true);
        },
        [&](CActorObject& a) {
            auto buff = std::make_shared<BuffData>();
            buff->BufferInstanceID = 1, buff->buffType = 3;
            a.Addbuff(buff, &a, true);
        },
        [&](CActorObject& a) {
            // Does nothing for the other kinds, whose round then just checks a plain stay on the
            // model.
            if (auto* pet = dynamic_cast<CPetObject*>(&a)) pet->InitPetAgent();
        },
        [&](CActorObject& a) { a.ChangeState(AS_DEATH); },
        [&](CActorObject& a) { a.SetToRecycleDelay(); },
    };
    // The reference is taken from a monster on a model that nobody has used before, and the model
    // is returned so that the first round can have it.
    SceneObject* model = kinds[0]();
    const std::string picture = Picture(*model);
    leave(model);
    for (std::size_t kind = 0; kind < std::size(kinds); ++kind)
        for (std::size_t life = 0; life < std::size(lives); ++life) {
            SCOPED_TRACE(engine::Format("kind {0}, life {1}", kind, life));
            // If the pool handed out another object, the comparison below would pass without
            // testing any reuse, so the pointer is checked on both loads.
            ASSERT_EQ(kinds[kind](), model);
            // Time passes before and after the change, so that work which is spread over frames
            // has a chance to run before the model is given back.
            Step(0.1);
            lives[life](*model->Get<CActorObject>());
            Step(0.1);
            leave(model);
            ASSERT_EQ(kinds[0](), model);
            ASSERT_EQ(Picture(*model), picture);
            leave(model);
        }
}

// One model serves as a monster, then as a wedding patrol, then as an escorted cart. Each load
// must replace the previous actor component and fill in the new name, speed and health.
TEST_F(Loader, PooledModelsCanShowAnotherKindOfActor) {
    Row("GetMonsterCfg", 7, "modelId = 100, scale = 1");
    Row("GetCommonCfg", 0, "");
    LuaMgr::DoString("Rows.GetCommonCfg.t_patrol = {[5] = {modelid = 100, speed = 3}}");
    SceneObject* model = loader().LoadMonster(At<MsgData_sSceneObjectEnterMonster>(1, 7));
    actors().RemoveActorByServerID(1);
    model->Get<CActorObject>()->RecycleObj();
    EXPECT_FALSE(model->Get<MoveAnimation>()) << "only monsters pause their clips out of view";

    auto couple = At<MsgData_sSceneObjectEnterPatrolObj>(2, 5);
    couple.ManName = {'A'};
    couple.WomanName = {'B'};
    std::string named;  // the name on the last head bar
    // Reads the name at the moment the head bar is announced, so the loader has to set the name
    // before it creates the bar. A name that is set later would pass the check on the actor but
    // fail this one.
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_CREATE, [&](GameEvent, EventArg) {
        const auto* actor = model->Get<CActorObject>();
        named = actor->m_BaseAttr->Name;
    });
    ASSERT_EQ(loader().LoadPatrol(couple), model);
    ExpectPlaced(model);
    // The digits are the text id that GetDoc from SetUp puts in front; "A&B" joins the names of
    // the couple.
    EXPECT_EQ(named, "19216A&B");
    // The monster's actor must be gone from the model, otherwise a lookup of the actor could
    // return the wrong one.
    EXPECT_EQ(model->GetAll<CActorObject>().size(), 1u);
    auto* patrol = dynamic_cast<VRN_COtherPlayer*>(actors().GetActorByServerID(2));
    ASSERT_TRUE(patrol);
    EXPECT_EQ(patrol->m_BaseAttr->Name, "19216A&B");
    EXPECT_EQ(patrol->m_ActorType, AT_MECHANICS);
    EXPECT_TRUE(patrol->m_IsBiaoche);
    EXPECT_FLOAT_EQ(patrol->m_BaseAttr->Speed(), 3);
    // A second message about the same couple returns the model that is already there and doesn't
    // register a second actor.
    EXPECT_EQ(loader().LoadPatrol(couple), model);
    EXPECT_EQ(actors().GetAllPlayerActors().size(), 1u);

    patrol->SetToRecycle();
    // This row supplies the model and the maximum health of 9, while the record supplies the
    // current health of 7, the level and the speed, 2500 for 2.5.
    LuaMgr::DoString("Rows.GetCommonCfg.t_kuafubiaoche = {[6] = {model = 100, hp = 9}}");
    auto cart = At<MsgData_sSceneObjectEnterBiaoChe>(3);
    cart.DartID = 6;
    cart.LeaderName = {'C'};
    cart.Speed = 2500, cart.HP = 7, cart.Level = 4;
    ASSERT_EQ(loader().LoadBiaoChe(cart), model);
    CActorObject& escorted = *actors().GetActorByServerID(3);
    EXPECT_FLOAT_EQ(escorted.GetSpeed(), 2.5f);
    EXPECT_EQ(escorted.m_BaseAttr->Level(), 4);
    EXPECT_EQ(escorted.m_BaseAttr->CurHP(), 7);
    EXPECT_EQ(escorted.m_BaseAttr->MaxHP(), 9);
    EXPECT_EQ(escorted.m_curHP, 7) << "or the first hit would seem to destroy it";
    EXPECT_EQ(named, "6590C");
}

// Large and small monsters share their models.
TEST_F(Loader, EffectsOfReusedModelsAreAsLargeAsBefore) {
    // The two parts start differently: glow has a node scale of 0.5, dust a particleScale of 3 in
    // its component. Both starting values have to survive repeated scaling of the shared model.
    ShipFile("Model/wolf.sceneobject", R"({"components": [{"class": "ClipPlayer"}], "children": [
        {"name": "glow", "scale": [0.5, 0.5, 0.5], "components": [{"class": "VRN_ParticleScaler"}, {"class": "ParticleSystem"}]},
        {"name": "dust", "components": [{"class": "VRN_ParticleScaler", "fields": {"particleScale": 3}},
                                        {"class": "ParticleSystem"}]}]})");
    Row("GetModel", 200, "type = 2, skl = 'Model/wolf'");
    Row("GetMonsterCfg", 7, "modelId = 200, scale = 1");
    Row("GetMonsterCfg", 8, "modelId = 200, scale = 2");
    Row("GetHeroCfg", 7, "model = '200', scale = 1");
    const SceneObject* shared = nullptr;
    // Describes the node scale and the particle size of both parts, then returns the model to the
    // pool. Each call therefore ends one life of the model, and the next call must get the same
    // object, which the first check ensures.
    const auto sizes = [&](SceneObject* model) {
        EXPECT_TRUE(!shared || model == shared);
        shared = model;
        // Lets a frame pass, so that the scalers act before the sizes are read.
        Step();
        std::string sizes;
        for (const char* part : {"glow", "dust"}) {
            const engine::Node& effect = *model->node()->Child(part);
            sizes += engine::Format("{0} {1} {2}, ", part, effect.localScale().x,
                                    effect.Get<engine::ParticleSystem>()->startSize);
        }
        model->Get<CActorObject>()->SetToRecycle();
        return sizes;
    };
    const auto wolf = [&](int kind) {
        return sizes(loader().LoadMonster(At<MsgData_sSceneObjectEnterMonster>(1, kind)));
    };
    const auto pet = [&] {
        auto hero = At<MsgData_sSceneObjectEnterPet>(1, 7);
        hero.Job = 1;
        return sizes(loader().LoadPet(hero));
    };
    // The first use has no actor at all. It comes before the measurements, so that the sizes noted
    // later don't depend on who had the model first.
    SceneObject* polymorphed = loader().CreateSceneObject(200);  // somebody looks like a wolf for a while
    Step();
    CoreEntry::gObjPoolMgr()->VRN_RecycleObject(200, polymorphed, false);
    const std::string ofPet = pet(), ofWolf = wolf(7), ofLargeWolf = wolf(8);
    // Scales 1 and 2 must differ visibly, or the equalities below would prove nothing. The repeats
    // then run in a different order: pet after the large wolf, large after the pet, small after
    // the large.
    EXPECT_NE(ofWolf, ofLargeWolf);
    EXPECT_EQ(pet(), ofPet);
    EXPECT_EQ(wolf(8), ofLargeWolf);
    EXPECT_EQ(wolf(7), ofWolf);
}

// Their models have a behaviour tree, with which opponents in an arena fight.
TEST_F(Loader, OnlyArenaOpponentsPlayByThemselves) {
    // The agent is part of the model file, so each copy of model 104 comes with it and the loader
    // has to switch it off. The five kinds below must have the component but not enabled.
    ShipFile("Model/fencer.sceneobject", R"({"components": [{"class": "PlayerAgent"}]})");
    Row("GetModel", 104, "skl = 'Model/fencer'");
    Row("GetEquipCfg", 10, "vmesh1 = 104");
    Row("GetHeroCfg", 7, "model = '104', scale = 1");
    auto human = std::make_shared<MsgData_sSceneObjectEnterHuman>(At<MsgData_sSceneObjectEnterHuman>(5));
    human->Prof = 1, human->Dress = 10;
    auto pet = At<MsgData_sSceneObjectEnterPet>(6, 7);
    pet.Job = 1;
    Row("GetMonsterCfg", 7, "modelId = 104, scale = 1");
    Row("GetNPCCfg", 7, "look = 104, scale = 1");
    // None of these models is returned in between, so each kind is checked on an object of its
    // own.
    for (SceneObject* model : {loader().LoadPlayer(104), loader().LoadOtherPlayer(human), loader().LoadPet(pet),
                               loader().LoadMonster(At<MsgData_sSceneObjectEnterMonster>(7, 7)),
                               loader().LoadNPC(At<MsgData_sSceneObjectEnterNPC>(8, 7))}) {
        ASSERT_TRUE(model && model->Get<ActorAgent>());
        EXPECT_FALSE(model->Get<ActorAgent>()->enabled());
    }
}

// On a map with show_pvp, other players' pets use the file with the suffix _pvp. Both variants
// belong to model 100, so the test follows each object back to its pool and checks that neither
// request gets the other variant.
TEST_F(Loader, SimplePetModelsReturnToTheirOwnPool) {
    ShipFile(std::string(kModel) + "_pvp.sceneobject", "{}");
    Row("GetMapCfg", 1, "show_pvp = true");
    Row("GetHeroCfg", 7, "model = '100', scale = 1");
    // Entering a map loads this scene, so it has to be registered first; its content doesn't
    // matter here.
    engine::RegisterScene("VRN_SceneLoad", [] {});
    MapMgr::Instance()->DoEnterScene(1);
    auto hero = At<MsgData_sSceneObjectEnterPet>(1, 7);
    // Owner 5 isn't the local player, which is what makes this pet a candidate for the simple
    // model.
    hero.Job = 1, hero.Owner = 5;
    SceneObject* model = loader().LoadPet(hero);
    ASSERT_TRUE(model);
    EXPECT_TRUE(model->name.starts_with("hero_pvp")) << model->name;
    model->Get<CActorObject>()->SetToRecycle();
    // The simple model has just been returned. An ordinary request for model 100 must not receive
    // it, while a robot player, who uses the simple variant as well, must.
    EXPECT_NE(loader().CreateSceneObject(100), model);
    EXPECT_EQ(loader().LoadRobotPlayer(100), model);

    ShipFile("Model/fox.sceneobject", "{}");  // has no simple variant
    Row("GetModel", 110, "skl = 'Model/fox'");
    Row("GetHeroCfg", 8, "model = '110', scale = 1");
    hero.ConfigID = 8, hero.Guid = 2;
    model = loader().LoadPet(hero);
    ASSERT_TRUE(model);
    EXPECT_TRUE(model->name.starts_with("fox")) << model->name;
    model->Get<CActorObject>()->SetToRecycle();
    // The fox was loaded from its ordinary file, so it has to return to the ordinary pool even
    // though the map asks for simple models.
    EXPECT_EQ(loader().CreateSceneObject(110), model);

    VRN_PreloadPoolManager& pools = *CoreEntry::gObjPoolMgr();
    // The list is built completely before the loop runs, so two separate copies exist and both
    // wait in the pool afterwards. With a single one, the case of several deleted entries wouldn't
    // be covered.
    for (SceneObject* used : {loader().CreateSceneObject(100, true), loader().CreateSceneObject(100, true)})
        pools.VRN_RecycleObject(100, used, true);
    // Deletes the waiting objects together with their root, while the pool may still list them.
    // The next request has to produce a living object all the same.
    engine::DestroyNow(pools.ObjectPoolRoot());
    EXPECT_TRUE(loader().CreateSceneObject(100, true)) << "the models were deleted with the last map";
    Fighter* owner = NewActor(AT_REMOTE_PLAYER);
    // On this map the magic key of another player isn't loaded. Once RoleID names the owner as the
    // local player, the same call succeeds.
    EXPECT_FALSE(loader().LoadMagicKey(owner, 100, {}, {}, Vec3(1), true));
    PlayerData::Instance()->RoleID = owner->serverID;
    EXPECT_TRUE(loader().LoadMagicKey(owner, 100, {}, {}, Vec3(1), true));
    hero.ConfigID = 7, hero.Guid = 3, hero.Owner = owner->serverID;
    EXPECT_TRUE(loader().LoadPet(hero)->name.starts_with("hero(")) << "the player's own pet isn't simplified";
}

// The body appears at once, while weapon, head bar and mount may follow in later frames. This
// makes an early departure critical: work that is still outstanding for one player must not reach
// whoever gets the model next.
TEST_F(Loader, OtherPlayersAreDressedOverSeveralFrames) {
    ShipFile("Model/sword.sceneobject", "{}");
    Row("GetModel", 201, "skl = 'Model/sword'");
    Row("GetEquipCfg", 10, "vmesh1 = 100");
    Row("GetEquipCfg", 11, "vmesh1 = 201");
    auto es = std::make_shared<MsgData_sSceneObjectEnterHuman>(At<MsgData_sSceneObjectEnterHuman>(5));
    es->Prof = 1;
    es->Dress = 10;
    es->Weapon = 11;
    es->LordSuitId = 4;
    // The mount comes from the horse row below and uses model 101, the box from SetUp.
    es->Ride = 1;
    Row("GetHorseCfg", 1, "model3 = 101");
    es->RoleName = {'E', 'v', 'e'};
    std::string named;  // the name on the last head bar
    CoreEntry::gEventMgr()->AddListener(GE_HPBAR_CREATE, [&](GameEvent, EventArg event) {
        named = event->objParameter.As<std::shared_ptr<VRN_PlayerHP>>()->Actor()->m_BaseAttr->Name;
    });
    SceneObject* model = loader().LoadOtherPlayer(es);
    ExpectPlaced(model);
    CActorObject* player = actors().GetPlayerActorByServerID(5);
    ASSERT_TRUE(player);
    // Proves that the weapon really comes later; if it were there already, the part about early
    // departure would test nothing.
    EXPECT_FALSE(player->mRightWeapon);
    Step(0.2);
    EXPECT_TRUE(player->mRightWeapon);
    EXPECT_EQ(named, "Eve");
    EXPECT_EQ(player->m_LordId, 4);
    EXPECT_TRUE(player->IsRiding());

    // The next player on the model must not get anything from a player who leaves at once.
    player->RecycleObj();
    ASSERT_EQ(loader().LoadOtherPlayer(es), model);
    player = model->Get<CActorObject>();
    // The player leaves in the same frame in which it was loaded, so its dressing can't have
    // finished.
    player->RecycleObj();
    ASSERT_EQ(loader().CreateSceneObject(100), model);
    // This actor is added by hand and is given no clothes, weapon or mount. Whatever it has after
    // the wait must come from the player before it.
    player = model->Add<VRN_COtherPlayer>();
    player->Init(100, 100, 6, "");
    Step(0.2);
    EXPECT_FALSE(player->mRightWeapon);
    EXPECT_EQ(player->m_LordId, 0);
    EXPECT_FALSE(player->IsRiding());

    // No row describes change 9 yet. The player must still load and count as transformed.
    es->ChangeID = 9;
    es->Guid = 7;
    EXPECT_TRUE(loader().LoadOtherPlayer(es));
    EXPECT_TRUE(CoreEntry::gMorphMgr()->IsInMorph(7));
    // Without a scale in the row the size is 1, with scale = 3 it is 3. The second pass replaces
    // the row of the first, and the same player is loaded again.
    for (const auto& [size, scale] : {std::pair("", 1.0f), {", scale = 3", 3}}) {
        Row("GetChangeCfg", 9, std::string("model_id = 100") + size);
        ExpectPlaced(loader().LoadOtherPlayer(es), scale);
    }
}

// Scripts build a figure with weapon and wing in one call, or add either one later. The test
// checks the attachment points, the sizes and the layer of the parts that cast shadows.
TEST_F(Loader, ScriptsLoadFiguresWithWeaponAndWing) {
    // Only the _pvp files exist for the figure and the sword, so the first call succeeds only if
    // it uses the simple variants.
    ShipFile("Model/figure_pvp.sceneobject", R"({"children": [{"name": "DM_R_Hand"}, {"name": "E_back"}]})");
    ShipFile("Model/sword_pvp.sceneobject", R"({"children": [{"name": "blade"}]})");
    ShipFile("Model/feathers.sceneobject", R"({"scale": [3, 3, 3], "children": [{"name": "blade"}]})");
    // castShadow lists part names separated by '#'. The named parts must end up on the layer
    // "player".
    Row("GetModel", 200, "skl = 'Model/figure', castShadow = 'DM_R_Hand#E_back'");
    ShipFile("Model/large_sword.sceneobject", "{}");
    Row("GetModel", 201, "skl = 'Model/sword', sklui = 'Model/large_sword', castShadow = 'blade'");
    Row("GetModel", 202, "skl = 'Model/feathers', castShadow = 'blade'");
    Row("GetEquipCfg", 11, "vmesh1 = 201");
    Row("GetNewWingCfg", 1040, "modelID = 202");
    SceneObject* statue = engine::NewObject("statue");
    // Model 200 goes below the statue at scale 2, with weapon 11 for job 1 and wing 40, which row
    // 1040 leads to model 202.
    SceneObject* figure = CommonTools::LoadModel(200, statue->node(), 2, 0, 0, 11, 1, 40, 0);
    ASSERT_TRUE(figure);
    EXPECT_EQ(figure->node()->Parent(), statue->node());
    EXPECT_EQ(figure->node()->localScale(), Vec3(2));
    for (const char* place : {"DM_R_Hand", "E_back"}) {
        SCOPED_TRACE(place);
        const engine::Node* point = figure->node()->Child(place);
        ASSERT_EQ(point->ChildCount(), 1u);
        EXPECT_EQ(point->Owner()->layer, engine::LayerOf("player")) << "the shadow of the figure";
        // The feathers are stored at scale 3 but must be 1 here, so that the wing follows the size
        // of the figure alone.
        EXPECT_EQ(point->ChildAt(0)->localScale(), Vec3(1));
        EXPECT_EQ(point->ChildAt(0)->Child("blade")->Owner()->layer, engine::LayerOf("player")) << "its shadow";
    }
    // Unlike the call above, this one takes the path in sklui, which is why the large sword
    // appears and not the simple one.
    CommonTools::LoadWeapon(figure, 0, 0, 11, 1);
    EXPECT_TRUE(figure->node()->DeepFindChild("large_sword(Clone)")) << "panels show the detailed model";
    CommonTools::LoadWing(figure, 40);
    // The wing added last is the last child at this point. LoadWing keeps the scale of 3 from the
    // file, whereas LoadModel set it to 1.
    EXPECT_EQ(figure->node()->Child("E_back")->Children().back()->localScale(), Vec3(3)) << "as large as its file";
}

// A statue consists of a seat, a figure with weapon and wing, and a stone material. The material
// has to stay when the picture quality changes, although the model has a component that holds a
// cheaper material for its renderer.
TEST_F(Loader, StatuesAreOfStoneAndStandOnTheirSeats) {
    ShipFile("Material/cs_diaoxa_yin.mat", R"({"shader": "OrvekMobile/Character"})");
    ShipFile("Model/hero_pvp.sceneobject", R"({"components": [{"class": "ClipPlayer"}], "children": [
        {"name": "E_back"}, {"name": "DM_R_Hand"}, {"components": [{"class": "SkinnedRenderer"},
            {"class": "VRN_MaterialQuality", "fields": {"mats": [{"asset": "Material/cheap", "kind": "material"}]}}]},
        {"components": [{"class": "MeshRenderer"}]}]})");
    ShipFile("Material/cheap.mat", R"({"shader": "OrvekMobile/Character"})");
    ShipFile("Model/stand.asset", R"({"kind": "clip", "length": 1})");
    ShipFile("Model/feathers.sceneobject", R"({"scale": [3, 3, 3]})");
    Row("GetModel", 200, "skl = 'Model/hero'");
    Row("GetModel", 202, "skl = 'Model/feathers'");
    Row("GetNewWingCfg", 1040, "modelID = 202");
    ShipFile("Model/sword_pvp.sceneobject", "{}");
    Row("GetModel", 201, "skl = 'Model/sword'");
    Row("GetEquipCfg", 11, "vmesh1 = 201");
    // Positions are in tenths, so 25 and 40 become 2.5 and 4, and so is the angle, where 900 means
    // 90 degrees.
    Row("GetStatusInfoCfg", 1,
        "nSeatId = 'Model/hole', posX = 25, posZ = 40, nAngle = 900, nHint = 20, nHeight = 5, "
        "nActionId = 'stand'");
    StatusObject* statue = CommonTools::LoadStatus(1);
    statue->ShowModel(200, 0, 0, 11, 40, 1);
    const engine::Node& figure = *statue->MdodelGo()->node();
    EXPECT_EQ(statue->node()->Children()[0]->position(), Vec3(2.5f, 0, 4));
    // The figure stands one unit above the seat, at the same x and z.
    EXPECT_EQ(figure.position(), Vec3(2.5f, 1, 4));
    EXPECT_EQ(statue->node()->ChildAt(0)->Owner()->layer, engine::LayerOf("player"))
        << "players tap on the seat, too";
    EXPECT_NEAR(figure.eulerAngles().y, 90, 0.1f);
    EXPECT_EQ(figure.Child("DM_R_Hand")->ChildCount(), 1u) << "its weapon";
    ASSERT_EQ(figure.Child("E_back")->ChildCount(), 1u);
    // As with figures for scripts, the wing's own scale of 3 is replaced by 1.
    EXPECT_EQ(figure.Child("E_back")->ChildAt(0)->localScale(), Vec3(1));
    CommonTools::SetStatuMaterial(statue->object(), 1);
    // Goes down and up again, because both directions could exchange materials. Skinned and plain
    // renderers are checked alike, each with exactly one material.
    for (const int quality : {3, 1, 3}) {
        SettingMgr::Instance()->SetPicSetting(quality);
        for (const auto& renderer : statue->object()->AllBelow<engine::Renderer>()) {
            ASSERT_EQ(renderer->materials.size(), 1u);
            EXPECT_EQ(renderer->materials[0]->name, "cs_diaoxa_yin") << quality;
        }
    }
}

// The main player takes its id, name and faction from the local role and player data, not from a
// record. Even if neither the requested nor a default model can be found, a main player must exist
// after the load.
TEST_F(Loader, TheMainPlayerEntersEvenWithoutAModel) {
    RoleData::Instance()->serverID = 77;
    PlayerData::Instance()->BaseAttr.Faction = 2;
    PlayerData::Instance()->BaseAttr.Name = "Ann";
    Row("GetModel", 100, engine::Format("skl = '{0}', castShadow = 'Body'", kModel));
    int loaded = 0;
    CoreEntry::gEventMgr()->AddListener(GE_PLAYER_LOADING_OVER, [&](GameEvent, EventArg) { ++loaded; });
    // The listener is registered before this load, because the event is sent during the call and
    // must come exactly once.
    SceneObject* model = loader().LoadPlayer(100);
    EXPECT_EQ(loaded, 1) << "for the scripts";
    EXPECT_EQ(model->node()->Child("Body")->Owner()->layer, engine::LayerOf("mainplayer")) << "its shadow";
    CPlayerObject* player = actors().MainPlayer.Get();
    ASSERT_TRUE(player);
    EXPECT_EQ(player->object(), model);
    EXPECT_EQ(actors().GetPlayerActorByServerID(77), player);
    EXPECT_EQ(player->m_BaseAttr->Name, "Ann");
    EXPECT_EQ(player->mFaction, 2);
    EXPECT_FALSE(player->m_bAutoMove) << "the joystick steers it";
    EXPECT_TRUE(player->m_blodShadow);

    // Takes away the fallback as well, since 0 leads to no model; with the script from SetUp the
    // load would find a default.
    LuaMgr::DoString("Common.GetDefaultModelId = function() return 0 end");
    ExpectErrors(2);  // one for the missing model, one for its missing row
    loader().LoadPlayer(55);
    // The second load must install a new main player, not keep the one from before.
    EXPECT_NE(actors().MainPlayer, player);
    EXPECT_TRUE(actors().MainPlayer);
}

// The dungeon's quest row names its monsters, and their rows lead to the models that are put into
// the pool in advance.
TEST_F(Loader, TheMonstersOfADungeonAreReadyBeforeTheyAppear) {
    ShipFile("Model/fox.sceneobject", "{}");
    Row("GetModel", 110, "skl = 'Model/fox'");
    Row("GetMonsterCfg", 7, "modelId = 110");
    Row("GetMapCfg", 9, "monsterType = 7");
    // Entries are separated by '#'. Monster 7 leads to model 110, while 6 has no row here and must
    // not stop the preparation.
    LuaMgr::DoString("t_dungeon_quest = {[3] = {monster = '6,5#7,2'}}");
    // Map and dungeon ids have to be set before the pool is filled, because it takes no arguments
    // and reads them.
    MapMgr::Instance()->EnterMapId = 9;
    CoreEntry::gMonsterPoolMgr()->EnterID = 3;
    CoreEntry::gMonsterPoolMgr()->InitMonterPool();
    // Asks the pool directly, because the loader would create a missing model on demand and hide
    // that nothing was prepared.
    EXPECT_TRUE(CoreEntry::gObjPoolMgr()->ObtainObject(110, false));
}

// Each failed load must name the table and the id exactly once, so that a mismatch between server
// and client data can be traced. Every case uses an id of its own, which keeps the counts apart.
TEST_F(Loader, TheLogNamesRowsThatTheServerNeeds) {
    auto pet = At<MsgData_sSceneObjectEnterPet>(1, 83);
    // Without a job the load could fail for that reason, as for the pet in the test above, and not
    // because of the missing row.
    pet.Job = 1;
    auto cart = At<MsgData_sSceneObjectEnterBiaoChe>(1);
    cart.DartID = 84;
    EXPECT_FALSE(loader().LoadMonster(At<MsgData_sSceneObjectEnterMonster>(1, 81)));
    EXPECT_FALSE(loader().LoadNPC(At<MsgData_sSceneObjectEnterNPC>(1, 82)));
    EXPECT_FALSE(loader().LoadPet(pet));
    EXPECT_FALSE(loader().LoadBiaoChe(cart));
    EXPECT_FALSE(loader().LoadPatrol(At<MsgData_sSceneObjectEnterPatrolObj>(1, 85)));
    EXPECT_FALSE(loader().LoadCollection(At<MsgData_sSceneObjectEnterCollection>(1, 86)));
    EXPECT_FALSE(loader().LoadStaticObj(At<MsgData_sSceneObjectEnterStaticObj>(1, 87)));
    EXPECT_FALSE(loader().LoadTrap(At<MsgData_sSceneObjectEnterTrap>(1, 88)));
    EXPECT_FALSE(loader().CreateSceneObject(89));
    BaseAttr couple;
    // The wedding clothes are looked up as a model, so the report names t_model and id 90.
    couple.WeddingId = 90;
    loader().ClothesOf(couple);
    for (const char* row :
         {"t_monster has no row 81", "t_npc has no row 82", "t_hero has no row 83", "t_kuafubiaoche has no row 84",
          "t_patrol has no row 85", "t_collect has no row 86", "t_portal has no row 87", "t_trap has no row 88",
          "t_model has no row 89", "t_model has no row 90"})
        EXPECT_EQ(Lines(row), 1) << row;
    // A load that failed must not leave an actor or entity behind in the managers.
    EXPECT_TRUE(actors().GetAllActors().empty() && CoreEntry::gEntityMgr()->GetAllEntities().empty());
}

// Covers the entities that aren't fighters: things to gather, portals, traps and camps. The checks
// go through the loader's result and also through the entity manager, which must find them by
// server id.
TEST_F(Loader, CreatesPortalsTrapsCampsAndThingsToGather) {
    EntityMgr& entities = *CoreEntry::gEntityMgr();
    Row("GetCollectCfg", 1, "modelId = 101, scale = 2");
    // Model 55 has no row, so this portal uses the default path, Model/hole. Its stored scale of 3
    // must not show: the portal is expected at scale 1.
    Row("GetPortalCfg", 1, "modelId = 55");
    Row("GetTrapCfg", 1, "model = 'Model/hole', caster = 'Model/box', faction_limit = '4'");
    // Neither the missing file nor a limit that isn't a number may prevent the trap from being
    // created.
    Row("GetTrapCfg", 2, "model = 'Model/missing', faction_limit = 'x'");

    SceneObject* herb = loader().LoadCollection(At<MsgData_sSceneObjectEnterCollection>(11, 1));
    ExpectPlaced(herb, 2);
    EXPECT_EQ(herb->name, "11");
    EXPECT_EQ(herb->layer, engine::LayerOf("collect")) << "for taps";
    EXPECT_EQ(CommonTools::GetCollectID(), std::vector<std::int64_t>{11});
    EXPECT_TRUE(dynamic_cast<VRN_CCollectionObject*>(entities.GetCollectionByServerID(11)));

    const auto gate = At<MsgData_sSceneObjectEnterStaticObj>(12, 1);
    ExpectPlaced(loader().LoadStaticObj(gate));
    EXPECT_EQ(entities.GetPortalByServerID(12)->object()->name, "Portal");
    // A portal with this server id exists already, so the repeated message creates nothing.
    EXPECT_EQ(loader().LoadStaticObj(gate), nullptr);
    ShipFile("Model/gate.sceneobject", R"({"scale": [3, 3, 3]})");
    Row("GetModel", 103, "skl = 'Model/gate'");
    Row("GetPortalCfg", 2, "modelId = 103");
    SceneObject* portal = loader().LoadStaticObj(At<MsgData_sSceneObjectEnterStaticObj>(15, 2));
    ExpectPlaced(portal);
    CoreEntry::gObjPoolMgr()->PushPortalToPool(1);
    // The first pass returns the gate and loads row 1, which gives the default portal; the second
    // returns that one and loads row 2, which gives the gate again. A mix-up of the pools would
    // show in the names.
    for (const bool hasModel : {true, false}) {  // each kind returns to its own pool
        // The entry in the manager has to go first, since a portal whose id is still registered is
        // refused, as checked above.
        entities.RemovePortalByServerID(15);
        portal->Get<VRN_CPortalObject>()->RecycleObj();
        portal = loader().LoadStaticObj(At<MsgData_sSceneObjectEnterStaticObj>(15, hasModel ? 1 : 2));
        EXPECT_EQ(portal->name, hasModel ? "Portal(Clone)" : "gate(Clone)");
        EXPECT_EQ(portal->GetAll<CEntity>().size(), 1u) << "the last portal with this model must be gone";
    }

    auto trap = At<MsgData_sSceneObjectEnterTrap>(13, 1);
    SceneObject* others = loader().LoadTrap(trap);
    ExpectPlaced(others);
    EXPECT_TRUE(others->name.starts_with("hole"));
    // A trap from row 1 without the local player as its owner is created but stays hidden.
    EXPECT_FALSE(others->ActiveSelf());
    // For its owner the trap uses the caster model, here the box, where others get the hole.
    trap.Owner = NewMainPlayer()->serverID;
    EXPECT_TRUE(loader().LoadTrap(trap)->name.starts_with("box"));
    trap.ConfigID = 2;
    EXPECT_TRUE(loader().LoadTrap(trap)->ActiveSelf());
    // The three traps share server id 13, yet the full list contains each of them.
    EXPECT_EQ(entities.GetAllTraps().size(), 3u);

    SceneObject* camp = loader().LoadCamp(14, {4, 9, 5}, {2, 1, 2});
    // The given height of 9 isn't used; the camp is put at height 0.
    EXPECT_EQ(camp->node()->position(), Vec3(4, 0, 5));
    EXPECT_EQ(entities.GetCampByServerID(14)->object(), camp);
    for (const auto& entity : entities.GetAllEntities())
        EXPECT_FALSE(entity->m_blodShadow) << entity->object()->name;

    // The box is 6 high and centred on the origin, so its top is at 3. It is 20 wide, so it covers
    // the point (2, 3) at which the records place their objects, and these must now stand on top
    // of it.
    SceneObject* hill = engine::NewObject("hill");
    hill->layer = engine::LayerOf("ground");
    hill->Add<engine::BoxCollider>()->size = {20, 6, 20};
    const SceneObject* onHill[] = {loader().LoadCollection(At<MsgData_sSceneObjectEnterCollection>(21, 1)),
                                   loader().LoadStaticObj(At<MsgData_sSceneObjectEnterStaticObj>(22, 2)),
                                   loader().LoadTrap(At<MsgData_sSceneObjectEnterTrap>(23, 1))};
    for (const SceneObject* thing : onHill) EXPECT_NEAR(thing->node()->position().y, 3, 1e-3) << thing->name;
}

}  // namespace
