// Many actors of all kinds use the same few pooled models, in any order. Each actor must find its model as if it
// were new.
#include <map>
#include <set>

#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/monster_object.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/kinds/player_object.h"
#include "actor/player_data.h"
#include "actor/role_data.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "combat/combat_records.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/class.h"
#include "engine/physics/physics.h"
#include "engine/services/text.h"
#include "engine/show/audio.h"
#include "engine/show/clip_player.h"
#include "engine/show/renderer.h"
#include "features/growth/tranform_mgr.h"
#include "kit/actors.h"
#include "kit/enter_scene.h"
#include "messages/scene.h"
#include "messages/skills.h"
#include "script/lua_mgr.h"
#include "view/effects/particle_scaler.h"
#include "world/actor_loader.h"
#include "world/actor_msg_mgr.h"

namespace {

using engine::Random;
using engine::SceneObject;
using engine::Vec3;

constexpr int kShared = 100;  // the model that all actors use
constexpr std::int64_t kOwn = 77;

struct Lives : Actors {
    void SetUp() override {
        Actors::SetUp();
        CoreEntry::flags.cfg_bEaxToggle = false;  // there are no sound files in this test
        LuaMgr::DoString(R"(
            ConfigData.ItemConfig.BagInitSize, ConfigData.ItemConfig.StorageInitSize = 1, 1
            Common.GetDefaultModelId = function() return 100 end
            Common.GetDoc = function(id, text) return id .. (text or '') end
            ConfigData.MingLunConfig.GetMinglunModelID = function() return 205 end
            local tables = Rows.GetCommonCfg
            tables.t_spirit = {[5] = {model = 205}}
            tables.t_equiplord = {[5] = {show_asset_path = 'Model/thing'}}
            tables.t_zhenfa = {[5] = {ui_show_sen = 1}}
            tables.t_model = {{skl = 'Effect/thing'}}
            tables.t_footprint = {[5] = {effect = 'Effect/thing', trail_Effect_new = 'Effect/thing'}}
            tables.t_patrol = {[7] = {modelid = 100, speed = 3}}
            tables.t_kuafubiaoche = {[7] = {model = 100, hp = 5}})");
        for (const char* file : {"Model/thing", "Effect/thing", "Effect/common/fx_select_lv",
                                 "Effect/zuoqi/Mount_vfx", "Effect/common/fx_shadow"})
            ShipFile(std::string(file) + ".sceneobject", "{}");
        ShipFile("Effect/skill/buff/fx_bf_xuanyun.sceneobject", R"({"children": [{"name": "stars",
            "components": [{"class": "VRN_EffectPointAttach", "fields": {"m_attachPointEnum": 12}}]}]})");
        ShipFile("Model/horse.sceneobject", R"({"components": [{"class": "ClipPlayer"}], "children": [
            {"name": "Saddle", "children": [{"name": "Horse_E_back"}]}]})");
        for (const char* clip : {"stand", "run"})
            ShipFile(engine::Format("Model/{0}.asset", clip), R"({"kind": "clip", "length": 1, "loop": true})");
        ShipFile("Model/blades.sceneobject",
                 R"({"children": [{"name": "DM_R_wuqi01"}, {"name": "DM_L_wuqi01"}]})");
        Row("GetModel", kShared,
            engine::Format("type = 2, skl = '{0}', scaleX = 1, scaleY = 1, scaleZ = 1", kModel));
        Row("GetModel", 101, "skl = 'Model/horse'");
        Row("GetModel", 202, "skl = 'Model/blades'");
        for (int thing : {201, 203, 205}) Row("GetModel", thing, "skl = 'Model/thing'");
        Row("GetHorseCfg", 1, "model1 = 101, model3 = 101");
        Row("GetEquipCfg", 10, "vmesh1 = 100, vmesh4 = 100");
        Row("GetEquipCfg", 11, "vmesh1 = 201, vmesh4 = 202");
        Row("GetNewWingCfg", 1040, "modelID = 203");
        Row("GetMonsterCfg", 7, "modelId = 100, scale = 1.5, name = 'wolf'");
        Row("GetMonsterCfg", 8, "modelId = 100, scale = 1, name = 'chief', hpCount = 3, hit_turn = 1, size = 2");
        Row("GetNPCCfg", 7, "look = 100, scale = 1, name = 'smith'");
        Row("GetHeroCfg", 7, "model = '100#100#100#100', scale = 1");
        Row("GetPortalCfg", 7, "modelId = 100");
        Row("GetChangeCfg", 9, "model_id = 100, scale = 2");
        RoleData::Instance()->serverID = PlayerData::Instance()->RoleID = kOwn;
        PlayerData::Instance()->BaseAttr.SetProf(1);
        CoreEntry::gSceneObjMgr();
        CoreEntry::gMorphMgr();
        Step();
        ChangeMap();
    }
    void TearDown() override {
        CoreEntry::flags.cfg_bEaxToggle = true;
        Actors::TearDown();
    }
    static void ChangeMap() {
        Fire(GE_BEGIN_LOADSCENE);
        Fire(GE_AFTER_LOADSCENE);
    }

    template <class Record>
    static Record At(int type, int configID = 7) {
        Record es;
        es.ObjType = u8(type);
        es.PosX = 2000;
        es.PosY = 3000;
        if constexpr (requires { es.ConfigID; }) es.ConfigID = configID;
        return es;
    }
    template <class Record>
    static void Enter(Record es, std::int64_t id) {
        es.Guid = id;
        kit::EnterScene(es);
    }
    static MsgData_sSceneObjectEnterHuman Human(int job) {
        auto human = At<MsgData_sSceneObjectEnterHuman>(4);
        human.Prof = job;
        human.Dress = 10;
        human.CurHp = human.MaxHp = 50;
        return human;
    }
    static MsgData_sSceneObjectEnterHuman Rich(int job) {
        auto human = Human(job);
        human.Weapon = 11, human.Wing = 1040, human.Ride = 1, human.PKStatus = 2, human.MagicKey = 5;
        human.LordSuitId = human.ZhenfaId = human.Footprints = human.MingLun = 5;
        return human;
    }
    static constexpr int kKinds = 10;
    static void Enter(int kind, std::int64_t id) {
        switch (kind) {
            case 0:
            case 1: {
                auto monster = At<MsgData_sSceneObjectEnterMonster>(2, 7 + kind);
                monster.CurHp = monster.MaxHp = 50;
                return Enter(monster, id);
            }
            case 2:
                return Enter(At<MsgData_sSceneObjectEnterNPC>(3), id);
            case 3: {
                auto pet = At<MsgData_sSceneObjectEnterPet>(12);
                pet.Job = 1;
                return Enter(pet, id);
            }
            case 4:
                return Enter(Human(1), id);
            case 5: {
                auto cart = At<MsgData_sSceneObjectEnterBiaoChe>(13);
                cart.DartID = 7;
                return Enter(cart, id);
            }
            case 6:
                return Enter(At<MsgData_sSceneObjectEnterPatrolObj>(14), id);
            case 7:
            case 8:
                return Enter(Rich(kind == 7 ? 1 : 4), id);
            default:
                return Enter(At<MsgData_sSceneObjectEnterStaticObj>(5), id);
        }
    }
    static void Leave(std::int64_t id, int type = 2) {
        auto leave = std::make_shared<MsgData_sSceneObjectLeaveNotify>();
        leave->ObjectID = std::uint64_t(id);
        leave->ObjectType = type;
        Fire(GE_OBJ_LEAVE_SCENE, leave);
    }
    static void Kill(std::int64_t id) {
        auto death = std::make_shared<MsgData_sObjDeadInfo>();
        death->ID = id;
        Fire(GE_SC_OBJ_DEAD, death);
    }
    static CActorObject* Actor(std::int64_t id) { return CoreEntry::gActorMgr()->GetActorByServerID(id); }

    // ---- describes an actor as text, with all values that scripts can read

    static std::string Told(const engine::Value& value) {
        if (const auto* whole = value.If<std::int64_t>()) return engine::ToText(*whole);
        if (const auto* number = value.If<double>()) return engine::ToText(*number);
        if (const auto* is = value.If<bool>()) return *is ? "yes" : "no";
        if (const auto* text = value.If<std::string>()) return *text;
        if (const auto* object = value.If<engine::ObjectValue>()) return object->ref ? "one" : "none";
        if (const auto* shared = value.If<engine::SharedValue>()) return shared->ref ? "one" : "none";
        if (const auto* view = value.If<std::shared_ptr<engine::View>>()) {
            const engine::View& all = **view;
            return engine::ToText(all.list ? all.list->count(all.data) : all.map->count(all.data)) + " entries";
        }
        return value.IsNone() ? "none" : "some";
    }

    // Returns the members that scripts can read, sorted by name.
    static std::map<std::string, std::string> Members(CActorObject& actor) {
        static const std::set<std::string> kOwnToEachLife{"entityid", "EntityID", "ServerID", "name", "Name"};
        std::map<std::string, std::string> members;
        const auto read = [&](const engine::ClassData& data) {
            for (const engine::Row& row : data.rows) {
                if (row.isStatic || row.kind == engine::RowKind::Method || kOwnToEachLife.contains(row.name))
                    continue;
                try {
                    members[row.name] = Told(engine::GetField(engine::Value(&actor), row));
                } catch (const std::exception& e) {
                    members[row.name] = e.what();
                }
            }
        };
        const engine::ClassData* own = nullptr;
        for (const auto& data : engine::Classes().Everything())
            if (*data->type == typeid(actor)) own = data.get();
        read(*own);
        own->EachBase(read);
        return members;
    }

    static std::string Picture(CActorObject& actor) {
        std::multiset<std::string> parts;
        actor.node()->EachBelow([&](engine::Node& node) {
            const SceneObject& part = *node.Owner();
            const Vec3 at = node.localPosition(), size = node.localScale();
            std::string line =
                engine::Format("{0} {1} {2} {3} at {4} {5} {6}", &node == actor.node() ? "" : part.name,
                               part.ActiveSelf(), part.tag, part.layer, at.x, at.y, at.z);
            line += engine::Format(" size {0} {1}", size.x, size.z);
            if (auto* skin = part.Get<engine::SkinnedRenderer>())
                line += engine::Format(" skin {0} {1} {2}", skin->enabled(), std::uintptr_t(skin->mesh.get()),
                                       skin->OwnMaterial()->shader->name);
            for (const auto& sound : part.GetAll<engine::AudioSource>())
                line += engine::Format(" sound {0} {1} {2}", sound->volume, sound->loop, sound->IsPlaying());
            if (auto* clips = part.Get<engine::ClipPlayer>()) {
                line += engine::Format(" clips {0}", clips->enabled());
                for (const auto& clip : clips->Each()) {
                    if (clips->IsPlaying(clip->name)) line += " plays " + clip->name;
                    if (clip->speed != 1) line += engine::Format(" {0}: {1}", clip->name, clip->speed);
                }
            }
            if (auto* scaler = part.Get<VRN_ParticleScaler>())
                line += engine::Format(" effect {0}", scaler->particleScale);
            for (const auto& collider : part.GetAll<engine::Collider>())
                line += engine::Format(" collider {0}", collider->enabled());
            parts.insert(line + "\n");
        });
        std::string picture;
        for (const std::string& part : parts) picture += part;
        for (const auto& [name, value] : Members(actor)) picture += name + " = " + value + "\n";
        return picture;
    }

    // Returns the lines that differ between two such texts.
    static std::string Difference(const std::string& from, const std::string& to) {
        const auto lines = [](const std::string& text) {
            const auto parts = engine::Split(text, '\n');
            return std::multiset<std::string>(parts.begin(), parts.end());
        };
        const auto before = lines(from), now = lines(to);
        std::string difference;
        for (const std::string& line : before)
            if (!now.contains(line)) difference += "- " + line + "\n";
        for (const std::string& line : now)
            if (!before.contains(line)) difference += "+ " + line + "\n";
        return difference;
    }
};

// Use --gtest_random_seed=N for another random sequence.
TEST_F(Lives, ModelsLookNewAfterRandomLives) {
    Random::Lock(std::uint32_t(testing::UnitTest::GetInstance()->random_seed()));
    constexpr int kActors = 8, kRounds = 60, kMoments = 40;
    std::vector<std::string> pictures;
    for (int kind = 0; kind < kKinds; ++kind) Enter(kind, 1 + kind);
    Step(0.5);
    for (int kind = 0; kind + 1 < kKinds; ++kind) {
        ASSERT_TRUE(Actor(1 + kind)) << kind;
        pictures.push_back(Picture(*Actor(1 + kind)));
    }
    std::int64_t lastID = 1000;
    std::vector<std::int64_t> ids;
    std::string story;
    const auto some = [&] {
        return ids.empty() ? nullptr : Actor(ids[std::size_t(Random::Int(0, int(ids.size())))]);
    };
    const std::function<void()> arrives = [&] {
        if (ids.size() >= kActors) return;
        const int kind = Random::Int(0, kKinds);
        story += engine::Format("enter {0} as {1}; ", ++lastID, kind);
        Enter(kind, lastID);
        ids.push_back(lastID);
    };
    const std::function<void()> leaves = [&] {
        if (ids.empty()) return;
        const auto which = ids.begin() + Random::Int(0, int(ids.size()));
        story += engine::Format("{0} leaves; ", *which);
        Leave(*which, Actor(*which) ? 2 : 5);
        ids.erase(which);
    };
    const std::pair<const char*, std::function<void(CActorObject&)>> moments[] = {
        {"dies", [](CActorObject& a) { Kill(a.serverID); }},
        {"mounts", [](CActorObject& a) { a.FuckHorse(Random::Int(0, 2)); }},
        {"is armed", [](CActorObject& a) { a.ChangeWeapon(201); }},
        {"is a sheep",
         [](CActorObject& a) {
             auto sheep = std::make_shared<VRN_SheepParam>();
             sheep->iResID = kShared;
             sheep->iState = sheep->keepTime = Random::Int(0, 2) * 1000;
             a.OnEnterSheep(sheep);
         }},
        {"vanishes", [](CActorObject& a) { a.OnStealthState(Random::Int(0, 2), false); }},
        {"is limited",
         [](CActorObject& a) {
             if (auto* player = dynamic_cast<VRN_COtherPlayer*>(&a))
                 Random::Int(0, 2) ? player->HideModel() : player->HideModelEffect();
         }},
        {"is hidden", [](CActorObject& a) { a.HideSelf(); }},
        {"is recycled", [](CActorObject& a) { a.RecycleObj(), a.RecycleObj(); }},
        {"is recycled soon", [](CActorObject& a) { a.SetToRecycleDelay(); }},
        {"changes",
         [](CActorObject& a) {
             auto change = std::make_shared<MsgData_sChangeBegin>();
             auto end = std::make_shared<MsgData_sChangeEnd>();
             change->ID = end->ID = a.serverID;
             change->ChangeID = 9;
             Random::Int(0, 2) ? CoreEntry::gMorphMgr()->OnChangeBegin(change)
                               : CoreEntry::gMorphMgr()->OnChangeEnd(end);
         }},
        {"hurries", [](CActorObject& a) { a.SetActionSpeed("stand", 3), a.SetActionSpeed("run", 0.5f); }},
        {"sings",
         [](CActorObject& a) {
             a.m_audioSource->loop = true;
             a.m_audioSource->volume = 0.2f;
             a.m_audioSource->Play();
         }},
        {"is led",
         [](CActorObject& a) {
             a.MoveToPos({5, 0, 5}, true), a.SetAutoPathFind(true);
         }},
        {"is stunned",
         [](CActorObject& a) {
             auto dizzy = std::make_shared<VRN_DizzyParam>();
             dizzy->keepTime = Random::Int(0, 2) ? 300 : 5000;
             a.OnEnterDizzy(dizzy);
         }},
        {"runs", [](CActorObject& a) { a.RequestChangeState(NewState(AS_RUN)); }},
        {"plays a part", [](CActorObject& a) { a.RequestChangeState(NewState(AS_STORY_PLAY_ANIM)); }},
        {"is marked",
         [](CActorObject& a) {
             CommonTools::SetTag(a.object(), "odd");
             CommonTools::SetLayer(a.object(), 3);
             a.ChangePKStatus(3);
             a.m_BaseAttr->SetVIPLevel(4);
         }},
        {"flies", [](CActorObject& a) { a.FallDown(); }},
        {"glows",
         [](CActorObject& a) {
             engine::Attach(CoreEntry::gGameObjPoolMgr()->Instantiate("Effect/thing")->node(), a.node());
         }},
    };
    for (int round = 0; round < kRounds; ++round) {
        story.clear();
        for (int i = 0; i < kMoments; ++i) {
            const int what = Random::Int(0, 10);
            if (what < 3) {
                arrives();
            } else if (what < 5) {
                leaves();
            } else if (what < 6) {
                story += "a while; ";
                Step(Random::Int(0, 4) ? 0.06 : 1.2);
            } else if (CActorObject* actor = some()) {
                const auto& [name, moment] = moments[Random::Int(0, int(std::size(moments)))];
                story += engine::Format("{0} {1}; ", actor->serverID, name);
                moment(*actor);
            }
        }
        Fire(GE_OBJ_CLEAR_ALL);
        ids.clear();
        Step(1.5);
        const int kind = round % (kKinds - 1);
        for (int i = 0; i < kActors; ++i) Enter(kind, ++lastID);
        Step(0.5);
        for (int i = 0; i < kActors; ++i) {
            CActorObject* actor = Actor(lastID - i);
            ASSERT_TRUE(actor);
            ASSERT_EQ(Difference(pictures[std::size_t(kind)], Picture(*actor)), "")
                << "kind " << kind << ": " << story;
        }
        Fire(GE_OBJ_CLEAR_ALL);
        Step();
    }
}

// A player is dressed by a routine that spans frames. It must end when the player leaves, whatever step it has
// reached.
TEST_F(Lives, EquipmentOfAPlayerWhoLeftNeverAppearsOnTheNextActor) {
    const SceneObject* model = nullptr;
    for (int frames = 0; frames < 12; ++frames) {
        const std::int64_t rich = 2 * frames + 1, wolf = rich + 1;
        Enter(7, rich);
        Step(0.02 * (frames + 1));
        ASSERT_TRUE(Actor(rich));
        ASSERT_TRUE(!model || Actor(rich)->object() == model);
        model = Actor(rich)->object();
        Leave(rich, 4);
        Enter(0, wolf);
        Step(0.5);
        ASSERT_TRUE(Actor(wolf));
        EXPECT_EQ(Actor(wolf)->object(), model);
        EXPECT_FALSE(Actor(wolf)->mRightWeapon || Actor(wolf)->mWing || Actor(wolf)->mMount) << frames;
        std::size_t things = 0;
        model->node()->EachBelow([&](engine::Node& node) { things += node.Name().starts_with("thing"); });
        EXPECT_EQ(things, 0u) << frames;
        Leave(wolf);
    }
}

TEST_F(Lives, ReferencesAreNullAfterTheActorIsRecycled) {
    Enter(0, 1);
    Step();
    const ActorRef wolf = Actor(1);
    const engine::SceneObject* model = wolf->object();
    Leave(1);
    EXPECT_FALSE(wolf);
    Enter(0, 2);
    Step();
    ASSERT_EQ(Actor(2)->object(), model);
    EXPECT_FALSE(wolf);
}

}  // namespace
