// Buffs, from the server's message to their end, in all the ways that they can end.
#include "actor/actor_object_mgr.h"
#include "actor/kinds/other_player.h"
#include "actor/player_data.h"
#include "combat/buff.h"
#include "combat/buff_mgr.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "field.h"
#include "messages/scene.h"
#include "messages/skills.h"
#include "navigation/maps/map_mgr.h"
#include "script/config/config_data_mgr.h"
#include "script/lua_mgr.h"

namespace {

using engine::Vec3;

struct Buffs : Field {
    static constexpr int kBuff = 7, kLife = 1000;

    void SetUp() override {
        Field::SetUp();
        // The model that an actor gets when a buff turns it into a sheep.
        ShipFile("Model/sheep.sceneobject", R"({"name": "sheep", "components": [{"class": "ClipPlayer"}]})");
        Row("GetModel", 900, "skl = 'Model/sheep', scaleX = 1, scaleY = 1, scaleZ = 1");
    }
    void BuffRow(int actionType, const std::string& fields = {}, int id = kBuff) {
        Row("GetBuffTable", id,
            engine::Format(
                "id = {0}, buff_type = 1, action_type = {1}, buff_param3 = 'glow', buff_param2 = 'puff', ", id,
                actionType) +
                fields);
    }
    template <class Message>
    void Tell(GameEvent ge, const Message& message) {
        Fire(ge, std::make_shared<Message>(message));
    }
    void Add(std::int64_t target, int life = kLife, std::int64_t instance = 1, int row = kBuff) {
        MsgData_sAddBuffer added;
        added.TargetID = target;
        added.BufferInstanceID = instance;
        added.BufferTemplateID = row;
        added.Life = life;
        Tell(GE_SC_ADDBUFF, added);
    }
    void Remove(std::int64_t target, std::int64_t instance = 1) {
        MsgData_sDelBuffer removed;
        removed.TargetID = target;
        removed.BufferInstanceID = instance;
        removed.BufferTemplateID = kBuff;
        Tell(GE_SC_DELBUFF, removed);
    }
    static std::shared_ptr<VRN_BehitParam> Hit(CActorObject& attacker, CActorObject& struck, int hp,
                                               int skill = 0) {
        auto damage = std::make_shared<VRN_DamageParam>();
        damage->attackActor = &attacker;
        damage->behitActor = &struck;
        damage->skillID = skill;
        auto hit = std::make_shared<VRN_BehitParam>();
        hit->hp = hp;
        hit->damgageInfo = damage;
        return hit;
    }
    void ExpectNothingLeft(CActorObject& actor) {
        EXPECT_TRUE(actor.GetBufflist().empty());
        EXPECT_EQ(Shown(), 0);
        EXPECT_EQ(actor.curActorState(), AS_STAND);
        EXPECT_EQ(actor.node()->localScale(), Vec3(1));
        EXPECT_TRUE(actor.TestCanDo(StateParameter(AS_RUN)));
        EXPECT_FALSE(actor.IsNonControl());
        EXPECT_FALSE(actor.m_bDisarmState);
        EXPECT_FALSE(actor.m_isRecoverHealth);
        EXPECT_TRUE(actor.mVisiable);
        EXPECT_FALSE(engine::Find("sheep(Clone)"));
    }
};

struct Kind {
    const char* name;
    int actionType;
    const char* fields;
    bool (*works)(CActorObject&);
    bool outlastsBuff = false;  // the actor's own timer ends it, also when the buff is removed earlier
};
const Kind kKinds[] = {
    {"size", 1, "buff_param = '1.5'", [](CActorObject& a) { return a.node()->localScale() == Vec3(1.5f); }},
    {"effect", 2, "", [](CActorObject& a) { return a.GetBufflist().size() == 1; }},
    {"stun", 4, "limitType = 1", [](CActorObject& a) { return a.curActorState() == AS_DIZZY && a.IsNonControl(); },
     true},
    {"frozen", 4, "limitType = 2",
     [](CActorObject& a) { return a.curActorState() == AS_LIMIT && a.IsNonControl(); }},
    {"rooted", 4, "limitType = 4", [](CActorObject& a) { return !a.TestCanDo(StateParameter(AS_RUN)); }},
    {"asleep", 4, "limitType = 6", [](CActorObject& a) { return a.IsPlayingAction("hit014"); }},
    {"floating", 4, "limitType = 8", [](CActorObject& a) { return a.IsPlayingAction("hit011"); }},
    {"without a limit", 4, "limitType = 3", [](CActorObject& a) { return a.curActorState() == AS_STAND; }},
    {"beyond all limits", 4, "limitType = 10", [](CActorObject& a) { return a.curActorState() == AS_STAND; }},
    {"knocked away", 4, "limitType = 9, buff_param4 = 2000",
     [](CActorObject& a) { return a.IsNonControl() && a.m_limitParam->param == 2; }},
    {"invincible", 5, "buff_param = ''", [](CActorObject& a) { return a.m_isRecoverHealth; }},
    {"invincible for a time", 5, "buff_param = '1000'", [](CActorObject& a) { return a.m_isRecoverHealth; }},
    {"sheep", 7, "buff_param = '900'",
     [](CActorObject& a) { return !a.mVisiable && engine::Find("sheep(Clone)") != nullptr; }},
    {"fear", 9, "buff_param = '1', buff_param2 = '2'",
     [](CActorObject& a) {
         return a.curActorState() == AS_FEAR && a.m_FearParam->minDistance == 1 && a.m_FearParam->maxDistance == 2;
     }},
    {"disarmed", 11, "", [](CActorObject& a) { return a.m_bDisarmState; }, true},
};

TEST_F(Buffs, EveryKindWorksAndLeavesNothingBehind) {
    enum End { kTimeOut, kRemoved, kNewList, kDeathThenRecycling, kRecycling };
    for (const Kind& kind : kKinds)
        for (const End end : {kTimeOut, kRemoved, kNewList, kDeathThenRecycling, kRecycling}) {
            SCOPED_TRACE(testing::Message() << kind.name << ", end " << end);
            BuffRow(kind.actionType, kind.fields);
            Fighter* wolf = NewActor(AT_MONSTER, kHere);
            const bool endsEarly = end != kTimeOut && !kind.outlastsBuff;
            Add(wolf->serverID, endsEarly ? 60 * kLife : kLife);
            Step();
            EXPECT_TRUE(kind.works(*wolf));
            EXPECT_GE(Shown(), 1);
            Step(0.2);
            if (end == kRemoved) Remove(wolf->serverID);
            if (end == kNewList) {
                MsgData_sAddBufferList none;
                none.TargetID = wolf->serverID;
                Tell(GE_SC_ADDBUFFList, none);
            }
            if (end == kDeathThenRecycling) {
                wolf->ChangeState(AS_DEATH);
                Step(0.3);
            }
            if (end >= kDeathThenRecycling) {
                wolf = NextOn(*wolf, kHere);
                Step();
                ExpectNothingLeft(*wolf);
            }
            // Wait for states that end on the actor's own timer, and for the smoke, which lasts three seconds.
            Step(4, 0.05);
            ExpectNothingLeft(*wolf);
            EXPECT_FALSE(engine::Find("puff(Clone)"));
            wolf->RecycleObj();
        }
}

TEST_F(Buffs, LastLongerWhenScriptsRenewThem) {
    for (const Kind& kind : kKinds) {
        SCOPED_TRACE(kind.name);
        BuffRow(kind.actionType, kind.fields);
        Fighter* wolf = NewActor(AT_MONSTER, kHere);
        Add(wolf->serverID);
        Step(0.8);
        EXPECT_TRUE(wolf->ReplaceBuffWithType(kBuff, nullptr, 0));
        Step(0.8);
        EXPECT_TRUE(kind.works(*wolf) || wolf->IsNonControl());  // the clip of a sleeper is over
        Step(4, 0.05);
        ExpectNothingLeft(*wolf);
        wolf->RecycleObj();
    }
}

TEST_F(Buffs, CanBeEndedByScripts) {
    BuffRow(1, "buff_param = '1.5'");
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    Add(wolf->serverID);
    EXPECT_EQ(wolf->node()->localScale(), Vec3(1.5f));
    LuaMgr::DoString(R"(function removeEffect(actor)
        local buff = actor:GetBuff(1)
        buff:RemoveEffect(buff.effects[0])
    end)");
    ScriptFn<void(CActorObject*)>("removeEffect")(wolf);
    EXPECT_EQ(wolf->node()->localScale(), Vec3(1));
    EXPECT_TRUE(wolf->GetBuff(1)->effects.empty());
}

TEST_F(Buffs, WaitForTheirActor) {
    BuffRow(2);
    // The buff arrives twice and is updated while it waits. A second buff is removed before its actor exists.
    Add(1001, 500);
    Add(1001, 500);
    MsgData_sUpdateBuffer longer;
    longer.BufferInstanceID = 1;
    longer.Life = 2000;
    Tell(GE_SC_UPDATEBUFF, longer);
    Add(1001, 500, 2);
    Remove(1001, 2);
    Step(0.5);

    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    ASSERT_EQ(wolf->serverID, 1001);
    Step(0.25);
    ASSERT_EQ(wolf->GetBufflist().size(), 1u);
    EXPECT_GT(wolf->GetBuff(1)->BuffLife, 1700);  // its time starts when the actor gets it
    Step(2);
    EXPECT_TRUE(wolf->GetBufflist().empty());

    Add(1002);
    Fire(GE_BEGIN_LOADSCENE);  // drops the buffs that wait in the old scene
    Fighter* fox = NewActor(AT_MONSTER, kHere);
    Step(0.5);
    EXPECT_TRUE(fox->GetBufflist().empty());

    MsgData_sAddBufferList list;
    list.TargetID = 1003;
    for (int instance = 1; instance <= 2; ++instance) {
        auto& buff = *list.BufferList.emplace_back(std::make_shared<MsgData_sBuffer>());
        buff.BufferInstanceID = instance;
        buff.BufferTemplateID = kBuff;
        buff.Life = kLife;
    }
    Tell(GE_SC_ADDBUFFList, list);
    Fighter* bear = NewActor(AT_MONSTER, kHere);
    Step(0.5);
    EXPECT_EQ(bear->GetBufflist().size(), 2u);

    // A new list replaces the old one, also for an actor that doesn't exist yet. One buff is removed when its
    // actor has just been created.
    list.TargetID = 1004;
    Tell(GE_SC_ADDBUFFList, list);
    list.BufferList.pop_back();
    Tell(GE_SC_ADDBUFFList, list);
    Add(1004, kLife, 3);
    Fighter* lynx = NewActor(AT_MONSTER, kHere);
    ASSERT_EQ(lynx->serverID, 1004);
    Remove(1004, 3);
    Step(0.5);
    ASSERT_EQ(lynx->GetBufflist().size(), 1u);
    EXPECT_TRUE(lynx->GetBuff(1));
}

// The server repeats the list after a lost connection, when the client's time may have stood still for a while.
TEST_F(Buffs, HaveTheTimeLeftThatTheServerListsLast) {
    BuffRow(11);
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    for (const int instance : {1, 2}) Add(wolf->serverID, 10 * kLife, instance);
    MsgData_sAddBufferList list;
    list.TargetID = wolf->serverID;
    for (const int instance : {2, 3}) {
        auto& buff = *list.BufferList.emplace_back(std::make_shared<MsgData_sBuffer>());
        buff.BufferInstanceID = instance;
        buff.BufferTemplateID = kBuff;
        buff.Life = kLife;
    }
    Tell(GE_SC_ADDBUFFList, list);
    EXPECT_EQ(wolf->GetBufflist().size(), 2u);
    EXPECT_FALSE(wolf->GetBuff(1));
    EXPECT_TRUE(wolf->m_bDisarmState);
    Step(kLife * 0.001 + 0.2, 0.05);
    ExpectNothingLeft(*wolf);
}

TEST_F(Buffs, WithoutATimeLimitStayUntilTheServerRemovesThem) {
    BuffRow(2);
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    Add(wolf->serverID, 0);
    Step(100, 1);
    EXPECT_EQ(Shown(), 1);
    Remove(wolf->serverID);
    Add(wolf->serverID, 0);  // a new buff with the same id, in the same frame
    Remove(wolf->serverID);
    Step();
    EXPECT_EQ(Shown(), 0);
}

TEST_F(Buffs, OfTheDeadEndWhenTheServerRemovesThem) {
    for (const Kind& kind : kKinds) {
        SCOPED_TRACE(kind.name);
        BuffRow(kind.actionType, kind.fields);
        Fighter* wolf = NewActor(AT_MONSTER, kHere);
        Add(wolf->serverID);
        Step();
        wolf->OnDead(0, nullptr);
        Step(2);
        const bool isAsleep = kind.fields == std::string("limitType = 6");
        EXPECT_EQ(wolf->GetBufflist().size(), isAsleep ? 0 : 1) << "the time of the others stands still";
        Remove(wolf->serverID);
        Step();
        EXPECT_FALSE(engine::Find("glow(Clone)"));
        wolf->StartRevive();
        Step(4);
        ExpectNothingLeft(*wolf);
        wolf->RecycleObj();
    }
}

TEST_F(Buffs, ShowTheirEffectWhereTheirRowSays) {
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    const auto place = [&] {
        engine::SceneObject* glow = engine::Find("glow(Clone)");
        return glow ? glow->node() : nullptr;
    };
    struct Case {
        int point;
        const char* parent;
    };
    for (const Case& c : {Case{1, "E_top"}, {2, "E_Spine"}, {3, "E_Root"}, {4, "hero(Clone)"}, {5, "E_back"}}) {
        BuffRow(1, engine::Format("buff_param = '2', buff_param4 = {0}", c.point));
        Add(wolf->serverID);
        ASSERT_TRUE(place());
        EXPECT_EQ(place()->Parent()->Name(), c.parent);
        EXPECT_EQ(place()->localPosition(), Vec3(0));
        EXPECT_EQ(place()->localRotation(), engine::Quat(1, 0, 0, 0));
        EXPECT_EQ(place()->lossyScale(), Vec3(1)) << "only the actor is larger";
        wolf->ClearBuff();
    }
    // Some models lack the point. The effect then stands where the actor was.
    BuffRow(2, "buff_param4 = 1");
    Fighter* slime = NewActor(AT_MONSTER, kHere);
    engine::DestroyNow(slime->GetChildTransform("E_top")->Owner());
    slime->node()->SetEulerAngles({0, 90, 0});
    Add(slime->serverID);
    EXPECT_EQ(place()->position(), kHere + Vec3(0, 0.1f, 0));
    EXPECT_EQ(place()->rotation(), engine::Quat(1, 0, 0, 0));
    slime->ClearBuff();
    slime->ChangeState(AS_DEATH);
    Add(slime->serverID);
    EXPECT_EQ(Shown(), 0) << "on a dead actor";
    slime->ClearBuff();
    BuffRow(1, "buff_param = '2', buff_type = 0");
    Add(wolf->serverID);
    EXPECT_EQ(Shown(), 0) << "players see only the name of such a buff";
    EXPECT_EQ(wolf->node()->localScale(), Vec3(1));
    wolf->ClearBuff();
    // All buffs of a stacking row show one effect. It is hidden with its actor.
    BuffRow(2, "max_over = 2");
    Add(wolf->serverID, kLife, 1);
    Add(wolf->serverID, kLife, 2);
    EXPECT_EQ(Shown(), 1);
    wolf->OnStealthState(true, true);
    EXPECT_EQ(Shown(), 0);
    wolf->OnStealthState(false, true);
    EXPECT_EQ(Shown(), 1);
    // It lasts as long as one of them, whichever ends first.
    Add(wolf->serverID, kLife, 3);
    for (const int ended : {1, 3, 2}) {
        EXPECT_EQ(Shown(), 1);
        Remove(wolf->serverID, ended);
        Step();
    }
    EXPECT_EQ(Shown(), 0);
    // Where players may fight each other, only harmful buffs are seen.
    Row("GetMapCfg", 1, "can_changePK = '0,3'");
    MapMgr::Instance()->InitPKMode(ConfigDataMgr::Instance()->Map().GetMapConfig(1));
    for (const bool harms : {false, true}) {
        BuffRow(2, harms ? "buff_type = 2" : "buff_type = 1");
        Add(wolf->serverID);
        EXPECT_EQ(Shown(), harms);
        wolf->ClearBuff();
    }
}

// The pool hands out the same effect again.
TEST_F(Buffs, ShowTheirWholeEffectAfterOneThatEndedOnAHiddenActor) {
    ShipFile("Effect/skill/buff/fire.sceneobject",
             R"({"name": "fire", "children": [{"name": "sparks", "tag": "effect"}]})");
    BuffRow(2, "buff_param3 = 'fire'");
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    for (const bool hidden : {false, true, false}) {
        Add(wolf->serverID);
        wolf->SetHidden(HiddenBy::Scripts, hidden);
        EXPECT_EQ(bool(engine::Find("sparks")), !hidden);
        Remove(wolf->serverID);
        Step();
        wolf->SetHidden(HiddenBy::Scripts, false);
    }
}

TEST_F(Buffs, AreReportedWhenTheLocalPlayerGetsOrLosesThem) {
    BuffRow(2, "fly_id = 3");
    Row("GetBuffFlyTable", 3, "text_image = 'burns'");
    std::string told, images;  // an image flies up from each actor
    CoreEntry::gEventMgr()->AddListener(GE_FLY_BUFF_IMAGE, [&](GameEvent, EventArg event) {
        images += event->stringParameter + (event->goParameter->Get<CActorObject>()->IsMainPlayer() ? "! " : " ");
    });
    for (const GameEvent ge : {GE_CC_ADDBUFF, GE_CC_DELEBUFF})
        CoreEntry::gEventMgr()->AddListener(ge, [&](GameEvent heard, EventArg event) {
            told += engine::Format("{0}{1} ", heard == GE_CC_ADDBUFF ? "+" : "-", event->longParameter);
        });
    CActorObject* player = NewMainPlayer(kHere);
    for (const CActorObject* actor : std::initializer_list<CActorObject*>{NewActor(AT_MONSTER, kHere), player}) {
        Add(actor->serverID);
        Remove(actor->serverID);
    }
    EXPECT_EQ(told, "+7 -7 ");
    EXPECT_EQ(images, "burns burns! ");
}

TEST_F(Buffs, ReviveOnlyTheirActorAndOnlyOnce) {
    struct Phoenix : Fighter {
        int revived = 0;
        void ForceToRevive() override { ++revived; }
    };
    BuffRow(3);
    auto* phoenix = NewActor<Phoenix>(AT_MONSTER, kHere);
    auto* other = NewActor<Phoenix>(AT_MONSTER, kHere);
    phoenix->m_curHP = other->m_curHP = 100;
    Add(phoenix->serverID, 0);
    other->OnDamage(100, 0, false, Hit(*phoenix, *other, 100));
    phoenix->OnDamage(50, 0, false, Hit(*other, *phoenix, 50));
    EXPECT_EQ(phoenix->revived, 0);
    phoenix->OnDamage(50, 0, false, Hit(*other, *phoenix, 50));
    EXPECT_EQ(phoenix->revived, 1);
    phoenix->OnDamage(50, 0, false, Hit(*other, *phoenix, 50));
    Step();
    phoenix->OnDamage(50, 0, false, Hit(*other, *phoenix, 50));
    EXPECT_EQ(phoenix->revived, 1);
    EXPECT_EQ(other->revived, 0);
    EXPECT_EQ(Shown(), 0);

    Add(phoenix->serverID, 0);
    Remove(phoenix->serverID);
    Step();
    phoenix->OnDamage(50, 0, false, Hit(*other, *phoenix, 50));
    EXPECT_EQ(phoenix->revived, 1);

    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    wolf->m_curHP = 100;
    for (const int instance : {1, 2}) Add(wolf->serverID, 0, instance);
    for (const std::size_t left : {1u, 0u}) {
        wolf->OnDamage(100, 0, false, Hit(*other, *wolf, 100));
        Step();
        EXPECT_EQ(wolf->m_curHP, 100);
        EXPECT_EQ(wolf->GetBufflist().size(), left);
    }
}

TEST_F(Buffs, EndASleepWhenTheSleeperIsHit) {
    BuffRow(4, "limitType = 6");
    Row("GetSkillTable", 5, "faction_limit = 4, skillweight = 1");
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    Fighter* hunter = NewActor(AT_PET, kHere + Vec3(3, 0, 0));
    Add(wolf->serverID, 5000);
    Step();
    EXPECT_FALSE(wolf->ChangeState(AS_RUN));
    wolf->OnSkillBeHit(Hit(*hunter, *wolf, 0, 5));
    EXPECT_EQ(wolf->curActorState(), AS_BEHIT);
    Step(1.5);
    ExpectNothingLeft(*wolf);
    Step(5);  // the sleep's own time ends, too, and must change nothing
    ExpectNothingLeft(*wolf);
}

// The server removes a buff early, for example when a sleeping player is hit. The actor can then walk at once.
TEST_F(Buffs, HoldNobodyOnceTheyAreRemoved) {
    Row("GetMonsterCfg", 1, "chase_speed = 4");
    PlayerData::Instance()->BaseAttr.SetSpeed(4);
    const auto isSent = [](CActorObject& a, Vec3 to) {
        MsgData_sMonsterMoveTo move;
        move.RoleID = a.serverID;
        move.DestX = int(to.x * 1000), move.DestY = int(to.z * 1000);
        Fire(GE_MONSTER_MOVE_TO, std::make_shared<MsgData_sMonsterMoveTo>(move));
    };
    const struct {
        const char* name;
        std::function<CActorObject*()> create;
        std::function<void(CActorObject&, Vec3)> walk;
    } actors[] = {
        {"monster", [&] { return NewActor<CMonsterObject>(AT_MONSTER, kHere); }, isSent},
        {"other player", [&] { return NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, kHere); }, isSent},
        {"local player", [&] { return NewMainPlayer(kHere); },
         [](CActorObject& a, Vec3 to) { EXPECT_TRUE(a.MoveToPos(to, true)); }},
    };
    const std::pair<const char*, std::function<void(CActorObject&)>> events[] = {
        {"nothing", [](CActorObject&) {}},
        {"renewal", [](CActorObject& a) { EXPECT_TRUE(a.ReplaceBuffWithType(kBuff, nullptr, 0)); }},
        {"death and another buff",
         [&](CActorObject& a) {
             a.ChangeState(AS_DEATH);
             a.VRN_EnterState(NewState(AS_STAND, 1));
             Add(a.serverID, 5000, 2);
             Step(0.1);
             Remove(a.serverID, 2);
         }},
    };
    for (const auto& actor : actors)
        for (const int limitType : {2, 6, 8, 9})
            for (const auto& [event, happens] : events) {
                SCOPED_TRACE(testing::Message() << actor.name << ", limit " << limitType << ", " << event);
                BuffRow(4, engine::Format("limitType = {0}, buff_param4 = 5000", limitType));
                CActorObject& a = *actor.create();
                Add(a.serverID, 5000);
                Step(0.5);
                EXPECT_FALSE(a.ChangeState(AS_RUN));
                happens(a);
                Remove(a.serverID);
                Step();
                EXPECT_FALSE(a.IsNonControl());
                EXPECT_TRUE(a.IsPlayingAction("stand"));
                actor.walk(a, kHere + Vec3(3, 0, 0));
                Step(0.1);
                EXPECT_TRUE(a.IsPlayingAction("run"));
                Step(1);
                EXPECT_NEAR(a.GetPosition().x, kHere.x + 3, 0.5f);
                a.RecycleObj();
            }
}

TEST_F(Buffs, HoldTheirActorUntilTheLastOneIsRemoved) {
    constexpr int kOther = 8;
    const struct {
        int older, newer;  // limit types
        int removed;       // 1: the older buff is removed first
        bool isHeld;       // by the other one
    } cases[] = {{2, 2, 1, true}, {2, 2, 2, true},  {6, 8, 1, true},
                 {6, 8, 2, true}, {2, 4, 1, false}, {5, 2, 2, false}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.older << " " << c.newer << " " << c.removed);
        BuffRow(4, engine::Format("limitType = {0}", c.older));
        BuffRow(4, engine::Format("limitType = {0}", c.newer), kOther);
        Fighter* wolf = NewActor(AT_MONSTER, kHere);
        Add(wolf->serverID, 5000, 1);
        Add(wolf->serverID, 5000, 2, kOther);
        Step(0.1);
        Remove(wolf->serverID, c.removed);
        Step();
        EXPECT_EQ(wolf->IsNonControl(), c.isHeld);
        Remove(wolf->serverID, 3 - c.removed);
        Step();
        ExpectNothingLeft(*wolf);
        wolf->RecycleObj();
    }
}

TEST_F(Buffs, HoldTheirActorUntilTheLongestIsOver) {
    constexpr int kStun = 1, kFreeze = 2, kRoot = 4, kKnockDown = 9, kOther = 8;
    const struct {
        int first, firstLife, second, secondLife;  // limit types and milliseconds; the second begins 0.2 s later
        double heldFor;                            // seconds from the first
    } cases[] = {
        {kStun, 2000, kStun, 500, 2},       {kStun, 500, kStun, 1000, 1.2},    {kStun, 2000, kRoot, 500, 2},
        {kStun, 500, kRoot, 2000, 0.5},     {kStun, 2000, kFreeze, 500, 2},    {kStun, 500, kFreeze, 1000, 1.2},
        {kFreeze, 2000, kStun, 500, 2},     {kFreeze, 500, kStun, 1000, 1.2},  {kStun, 2000, kKnockDown, 500, 2},
        {kKnockDown, 900, kStun, 300, 0.9}, {kFreeze, 1000, kFreeze, 2000, 1},  // a second freeze prolongs nothing
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message()
                     << c.first << " " << c.firstLife << ", " << c.second << " " << c.secondLife);
        BuffRow(4, engine::Format("limitType = {0}, buff_param4 = '2000'", c.first));
        BuffRow(4, engine::Format("limitType = {0}, buff_param4 = '2000'", c.second), kOther);
        Fighter* wolf = NewActor(AT_MONSTER, kHere);
        Add(wolf->serverID, c.firstLife, 1);
        Step(0.2);
        Add(wolf->serverID, c.secondLife, 2, kOther);
        double held = 0.2;
        for (; wolf->IsNonControl() && held < 5; held += 0.02) Step();
        EXPECT_NEAR(held, c.heldFor, 0.09);
        Step(3);
        ExpectNothingLeft(*wolf);
        wolf->RecycleObj();
    }
}

// Several enemies use the same skill, for example. The actor stays a sheep until the last of the buffs ends.
TEST_F(Buffs, OfOneKindWorkUntilTheLastOneEnds) {
    constexpr int kOther = 8;
    const struct {
        int first, second;  // milliseconds; the second buff begins 0.2 s later
        int removed;        // the buff that the server removes after another 0.2 s; 0: none
        double lasts;       // seconds from the beginning of the first
    } cases[] = {{500, 1500, 0, 1.7}, {1500, 500, 0, 1.5}, {1500, 1500, 1, 1.7}, {1500, 1500, 2, 1.5}};
    for (const Kind& kind : kKinds) {
        const std::string_view name = kind.name;
        if (name != "size" && name != "invincible" && name != "sheep" && name != "fear" && name != "disarmed")
            continue;
        BuffRow(kind.actionType, kind.fields);
        BuffRow(kind.actionType, kind.fields, kOther);
        for (const auto& c : cases) {
            if (kind.outlastsBuff && c.removed) continue;
            SCOPED_TRACE(testing::Message() << kind.name << " " << c.first << " " << c.second << " " << c.removed);
            Fighter* wolf = NewActor(AT_MONSTER, kHere);
            Add(wolf->serverID, c.first, 1);
            Step(0.2);
            Add(wolf->serverID, c.second, 2, kOther);
            Step(0.2);
            if (c.removed) Remove(wolf->serverID, c.removed);
            double lasted = 0.4;
            for (; kind.works(*wolf) && lasted < 3; lasted += 0.02) Step();
            EXPECT_NEAR(lasted, c.lasts, 0.07);
            Step(4, 0.05);
            ExpectNothingLeft(*wolf);
            wolf->RecycleObj();
        }
        // The server replaces a long buff by a short one, in one frame.
        Fighter* wolf = NewActor(AT_MONSTER, kHere);
        Add(wolf->serverID, 3000, 1);
        Step();
        Remove(wolf->serverID, 1);
        Add(wolf->serverID, 500, 2);
        Step(0.4);
        EXPECT_TRUE(kind.works(*wolf)) << kind.name;
        Step(0.2);
        ExpectNothingLeft(*wolf);
        wolf->RecycleObj();
    }
    // The newest buff decides about the size. After the last one, the actor has its own size again.
    BuffRow(1, "buff_param = '2'");
    BuffRow(1, "buff_param = '0.5'", kOther);
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    wolf->node()->SetLocalScale(Vec3(3));
    for (const auto& [first, second, left] : {std::tuple(1500, 500, 2.0f), {500, 1500, 0.5f}}) {
        Add(wolf->serverID, first, 1);
        Add(wolf->serverID, second, 2, kOther);
        EXPECT_EQ(wolf->node()->localScale(), Vec3(0.5f));
        Step(1);
        EXPECT_EQ(wolf->node()->localScale(), Vec3(left));
        Step(1);
        EXPECT_EQ(wolf->node()->localScale(), Vec3(3));
    }
}

TEST_F(Buffs, DontEndTheLimitsOfScripts) {
    BuffRow(4, "limitType = 4");
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    auto sleep = std::make_shared<VRN_LimitParam>();
    sleep->iState = int(limitType::Sleep);
    sleep->keepTime = 2000;
    wolf->OnEnterLimit(sleep);
    Add(wolf->serverID, 500);
    Step(1);
    EXPECT_TRUE(wolf->GetBufflist().empty());
    EXPECT_TRUE(wolf->IsNonControl());
    Step(1.1);
    EXPECT_FALSE(wolf->IsNonControl());
}

// Forbidden states stay forbidden after the actor has entered an allowed one.
TEST_F(Buffs, ForbidStatesForTheirWholeTime) {
    Row("GetSkillTable", 5, "showtype = 2");
    const struct {
        int limitType;
        ACTOR_STATE forbidden, allowed;
    } cases[] = {{4, AS_RUN, AS_STAND},
                 {4, AS_RUN_ATTACK, AS_STAND},
                 {4, AS_RUN_TO_ATTACK, AS_STAND},
                 {5, AS_ATTACK, AS_RUN}};
    for (const auto& c : cases) {
        SCOPED_TRACE(testing::Message() << c.limitType << " " << c.forbidden);
        BuffRow(4, engine::Format("limitType = {0}", c.limitType));
        Fighter* wolf = NewActor(AT_MONSTER, kHere);
        Add(wolf->serverID, 1000);
        Step(0.1);
        EXPECT_FALSE(wolf->RequestChangeState(NewState(c.forbidden, 5)));
        ASSERT_TRUE(wolf->RequestChangeState(NewState(c.allowed, 5)));
        Step(0.5);
        EXPECT_FALSE(wolf->RequestChangeState(NewState(c.forbidden, 5)));
        const ACTOR_STATE state = wolf->curActorState();
        Step(0.6);
        EXPECT_EQ(wolf->curActorState(), state) << "the end of the limit changed the state";
        EXPECT_TRUE(wolf->RequestChangeState(NewState(c.forbidden, 5)));
        wolf->RecycleObj();
    }
}

TEST_F(Buffs, StillForbidStatesWhenAnotherBuffEnds) {
    constexpr int kRoot = 8;
    Row("GetSkillTable", 5, "showtype = 2");
    BuffRow(4, "limitType = 4", kRoot);
    for (const auto& [type, fields] :
         {std::pair(7, "buff_param = '900'"), {9, "buff_param = '1', buff_param2 = '2'"}, {4, "limitType = 5"}}) {
        SCOPED_TRACE(type);
        BuffRow(type, fields);
        Fighter* wolf = NewActor(AT_MONSTER, kHere);
        Add(wolf->serverID, 300, 1, kRoot);
        Add(wolf->serverID, 1000, 2);
        for (int i = 0; i < 8; ++i) {
            Step(0.1);
            EXPECT_FALSE(wolf->TestCanDo(StateParameter(AS_ATTACK, 5)));
        }
        Step(4);
        ExpectNothingLeft(*wolf);
        wolf->RecycleObj();
    }
}

TEST_F(Buffs, AllowTheirActorToBeDestroyed) {
    BuffRow(3);
    Fighter* wolf = NewActor(AT_MONSTER, kHere);
    Fighter* fox = NewActor(AT_MONSTER, kHere);
    Add(wolf->serverID);
    engine::DestroyNow(wolf->object());
    fox->m_curHP = 0;
    fox->OnDamage(1, 0, false, Hit(*fox, *fox, 1));
    Step(2);
    EXPECT_EQ(Shown(), 0);
    Add(fox->serverID);  // the pool still hands out effects
    EXPECT_EQ(Shown(), 1);
}

// After random events in random order, the next actors on the same models start in a clean state.
TEST_F(Buffs, LeaveNothingBehindAfterRandomFights) {
    Row("GetSkillTable", 5, "faction_limit = 4");
    int rows = 0;
    for (const Kind& kind : kKinds) BuffRow(kind.actionType, kind.fields, ++rows);
    BuffRow(3, "", ++rows);
    std::vector<ActorRef> pack(8);
    const auto random = [](int count) { return engine::Random::Int(0, count); };
    std::int64_t buff = 0;
    for (int i = 0; i < 4000; ++i) {
        ActorRef& place = pack[std::size_t(random(int(pack.size())))];
        if (!place) place = NewActor(AT_MONSTER, kHere + Vec3(random(10), 0, random(10)));
        CActorObject& wolf = *place.Get();
        const ActorRef other = pack[std::size_t(random(int(pack.size())))];
        switch (random(10)) {
            case 0:
            case 1:
            case 2:
                Add(wolf.serverID, random(1000), ++buff, 1 + random(rows));
                break;
            case 3:
                Remove(wolf.serverID, buff - random(10));
                break;
            case 4:
            case 5:
                if (other) {
                    const auto hit = Hit(*other.Get(), wolf, random(40), 5);
                    constexpr int kWeights[] = {1, 3, 4};
                    hit->damgageInfo->weight = kWeights[random(3)];
                    wolf.OnSkillBeHit(hit);
                }
                break;
            case 6:
                if (random(3) == 0) wolf.ChangeState(AS_DEATH);
                break;
            case 7:
                if (random(2))
                    wolf.RequestChangeState(NewState(AS_STAND, 1));
                else
                    wolf.VRN_EnterState(NewState(AS_STAND, 1));  // as when the server revives it
                break;
            case 8:
                if (random(4) == 0) {
                    CoreEntry::gActorMgr()->RemoveActor(&wolf);
                    wolf.RecycleObj();
                    place = nullptr;
                }
                break;
            default:
                Step(0.1, 0.05);
        }
    }
    for (const ActorRef& wolf : pack)
        if (wolf) wolf->RecycleObj();
    EXPECT_EQ(Shown(), 0);
    for (int i = 0; i < 16; ++i) {
        Fighter* next = NewActor(AT_MONSTER, kHere);
        ExpectNothingLeft(*next);
        next->ChangeState(AS_RUN);
        pack.push_back(next);
    }
    Step(5, 0.05);
    for (std::size_t i = 8; i < pack.size(); ++i) {
        EXPECT_EQ(pack[i]->curActorState(), AS_RUN);
        EXPECT_EQ(pack[i]->GetPosition(), kHere);
    }
}

}  // namespace
