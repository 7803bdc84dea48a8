// Behaviour trees, auto-fight, and the agents that control other actors.
#include "activities/quests/task_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/numbers.h"
#include "assets/resource_loader.h"
#include "combat/combat_records.h"
#include "combat/skill_cast_mgr.h"
#include "combat/skill_mgr.h"
#include "core/common_setting.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/interface/input.h"
#include "engine/objects/frame.h"
#include "engine/show/clip_player.h"
#include "kit/map_actors.h"
#include "messages/quests.h"
#include "messages/scene.h"
#include "messages/skills.h"
#include "navigation/agents/ally_agent.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "navigation/agents/pet_agent.h"
#include "navigation/agents/player_agent.h"
#include "navigation/movers/follow_player.h"
#include "navigation/movers/move_base.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "navigation/paths/path_walk.h"
#include "world/move_msg_hub.h"

using engine::Vec3;
using enum BehaviorState;

namespace {

// ---- the nodes

// Returns the given answers, one for each update, and logs the calls that it gets.
class Leaf : public VRN_BaseActionNode {
public:
    Leaf(std::string& log, std::vector<BehaviorState> answers) : log(log), answers(std::move(answers)) {}
    void DoStart() override { log += '+'; }
    void DoStop() override { log += '-'; }
    void DoReset() override { log += 'r'; }
    BehaviorState DoUpdate() override {
        log += 'u';
        // After the last answer the list begins again. It must not be empty, because its size is
        // the divisor.
        return answers[next++ % answers.size()];
    }
    // The log belongs to the fixture, so the leaves of one tree write into the same string and
    // their order can be compared.
    std::string& log;
    std::vector<BehaviorState> answers;
    // Neither a start nor a reset sets this back, so a restarted leaf goes on with its next
    // answer.
    std::size_t next = 0;
};

class BehaviorNodes : public World {
protected:
    BehaviorNode New(std::vector<BehaviorState> answers) {
        return std::make_unique<Leaf>(log, std::move(answers));
    }
    // Makes a composite with one leaf for each answer and switches it on. Such a leaf repeats its
    // single answer, so a node may be updated several times with the same result from each child.
    template <class Composite>
    std::unique_ptr<Composite> Of(std::vector<BehaviorState> answers) {
        auto node = std::make_unique<Composite>();
        for (const BehaviorState answer : answers) node->AddAction(New({answer}));
        node->SetRunning(true);
        return node;
    }
    std::string log;
};

// This test has no fixture, because the object has to be inactive before the component is added.
// So it must also clear the world and the singletons itself, or the next test would find the
// fighter.
TEST(AutoFightSwitch, WorksOnAnObjectThatWasNeverActive) {
    engine::SceneObject* object = engine::NewObject("fighter");
    object->SetActive(false);
    auto* fighter = object->Add<AutoFightAIMgr>();
    fighter->SetAutoFight(true);
    EXPECT_TRUE(fighter->AutoFight());
    engine::ResetWorld();
    engine::ResetSingles();
}

TEST_F(BehaviorNodes, ASequenceRunsOneChildAfterTheOther) {
    using Sequence = VRN_SequenceNode;
    EXPECT_EQ(Of<Sequence>({})->DoUpdate(), Stop);
    log.clear();
    auto three = Of<Sequence>({Success, Success, Success});
    // Each update finishes one child, and the sequence stays `Running` until the last one has
    // succeeded. The log shows that a child is stopped before the next one starts.
    EXPECT_EQ(three->DoUpdate(), Running);
    EXPECT_EQ(three->DoUpdate(), Running);
    EXPECT_EQ(three->DoUpdate(), Success);
    EXPECT_EQ(log, "+u-+u-+u-");
    EXPECT_EQ(three->DoUpdate(), Stop);
    // A child that answers `Stop` ends the sequence; the second child, which would succeed,
    // doesn't change the result in the next update either.
    auto stopped = Of<Sequence>({Stop, Success});
    EXPECT_EQ(stopped->DoUpdate(), Stop);
    EXPECT_EQ(stopped->DoUpdate(), Stop);
    auto fails = Of<Sequence>({Failure});
    EXPECT_EQ(fails->DoUpdate(), Failure);
    log.clear();
    // The failure left the child started. It gets its stop call when the sequence is switched off,
    // so each start has its counterpart.
    fails->SetRunning(false);
    EXPECT_EQ(log, "-");
}

// A new node is in the mode that needs one success, so `any` is checked before the mode is changed
// to `And`. A running child outweighs all other answers, and a stopped child doesn't count unless
// all have stopped.
TEST_F(BehaviorNodes, AParallelNodeCombinesTheResultsOfItsChildren) {
    struct {
        std::vector<BehaviorState> children;
        BehaviorState all, any;
    } const cases[] = {{{Stop, Stop}, Stop, Stop},
                       {{}, Stop, Stop},
                       {{Success, Failure}, Failure, Success},
                       {{Failure, Stop}, Failure, Failure},
                       {{Success, Stop}, Success, Success},
                       {{Success, Running, Failure}, Running, Running}};
    for (const auto& c : cases) {
        auto node = Of<VRN_ParallelNode>(c.children);
        EXPECT_EQ(node->DoUpdate(), c.any);
        node->Mode = VRN_ParallelNode::And;
        EXPECT_EQ(node->DoUpdate(), c.all);
    }
}

TEST_F(BehaviorNodes, ARepeatNodeLimitsTheRunsOfItsChildAndPausesBetweenThem) {
    // Two runs are allowed, and the negative pause becomes 0. The first run takes two updates and
    // ends with a failure, which counts as a run, too. The second one succeeds at once.
    VRN_RepeatNode twice(New({Running, Failure, Success}), 2, -1);
    EXPECT_EQ(twice.GapTime(), 0);
    twice.SetRunning(true);
    EXPECT_EQ(twice.DoUpdate(), Running);
    EXPECT_EQ(twice.DoUpdate(), Running);
    EXPECT_EQ(twice.DoUpdate(), Stop);
    // The child is stopped, reset and started again between its two runs, and after the second one
    // it isn't reset.
    EXPECT_EQ(log, "+uu-r+u-");
    EXPECT_EQ(twice.DoUpdate(), Stop);

    log.clear();
    // A limit of 0 means no limit. The 24 frames of 0.25 s make 6 s, enough for one run, a pause
    // of 5 s and a second run, but not for a third.
    VRN_RepeatNode endless(New({Success}), 0, 5);
    endless.SetRunning(true);
    for (int frame = 0; frame < 24; ++frame) {
        Step(0.25, 0.25);
        EXPECT_EQ(endless.DoUpdate(), Running);
    }
    EXPECT_EQ(log, "+u-r+u-");

    // Switched off and on during the pause, the node starts its child again after the pause.
    log.clear();
    endless.SetRunning(false);
    endless.SetRunning(true);
    for (int frame = 0; frame < 24; ++frame) Step(0.25, 0.25), endless.DoUpdate();
    // The first start and stop have no update between them: the child is started by the switch,
    // but has to wait until the pause is over.
    EXPECT_EQ(log, "+-r+u-");
}

// A child may switch its own tree off, or off and on, during an update. Nothing of the old run may continue.
TEST_F(BehaviorNodes, AChildMayEndItsTree) {
    // Runs a callback during its update and then reports a success, which belongs to a run that
    // the callback may already have ended.
    struct Switch : VRN_BaseActionNode {
        explicit Switch(std::function<void()> act) : act(std::move(act)) {}
        BehaviorState DoUpdate() override { return act(), Success; }
        std::function<void()> act;
    };
    for (const bool again : {false, true}) {
        SCOPED_TRACE(again);
        VRN_BaseActionNode* tree = nullptr;
        // Captures `tree` by reference, because the node that it points to is made after its
        // children.
        const auto act = [&] {
            tree->SetRunning(false);
            if (again) tree->SetRunning(true);
        };
        auto sequence = std::make_unique<VRN_SequenceNode>();
        sequence->AddAction(std::make_unique<Switch>(act));
        sequence->AddAction(New({Success}));
        VRN_RepeatNode root(std::move(sequence), 0, -1);
        tree = &root;
        root.SetRunning(true);
        // Drops the calls from the switching on, so that the log holds just what happens during
        // the update.
        log.clear();
        EXPECT_EQ(root.DoUpdate(), again ? Running : Stop);
        // The success of the first child must not start the second one: the sequence that would
        // have gone on was switched off in the meantime.
        EXPECT_EQ(log.find('+'), log.npos) << log;
        EXPECT_EQ(root.IsRunning(), again);
    }
}

// ---- auto-fight

class AutoFight : public MapActors {
protected:
    void SetUp() override {
        MapActors::SetUp();
        // The settings are reloaded right after this, since the singleton may still hold other
        // values. The tests that change a radius do the same.
        Ship("BEHIT_COUNT_LIMIT = 10\nSCREEN_SEARCH_RADIUS = 15\nMAP_SEARCH_RADIUS = 18");
        CommonSetting::Instance()->ReLoadClientSettingData();
        // Stands in for the scripts of the game. Maps of type 5 count as dungeons, and the bag
        // holds one kind of potion with the id 7. The tests steer it through the globals `potions`
        // and `wait` and read from `drunk` how many were used.
        LuaMgr::DoString(R"(
            ConfigData.MapConfig.DungeonType = {5}
            potions, drunk, wait = 1, 0, 0
            local potion = {UID = 70, ID = 7, Bag = 1, Pos = 2}
            ModelManager = {BagDataModel = {
                GetPotion = function() return potions > 0 and potion or nil end,
                GetPropPotion = function() return potions > 0 and potion or nil end,
                GetItemInfoCD = function() return wait end,
                GetBuyPotionID = function() return 0 end,
                SendUseItemRequest = function(self, bag, pos, count) drunk = drunk + count end}})");
        // The two rows make the factions 1 and 2 enemies of each other. The player belongs to 1,
        // and `NewEnemy` uses 2.
        Row("GetCampCfg", 1, "faction2 = 2");
        Row("GetCampCfg", 2, "faction1 = 2");
        player->mFaction = 1;
        SetHP(1000);
        // Most tests judge a fight by `casts`, the ids of the skills in the order in which they
        // were cast.
        CoreEntry::gEventMgr()->AddListener(GE_NOTIFY_CAST_SKILL,
                                            [this](GameEvent, EventArg p) { casts.push_back(p->intParameter); });
        CoreEntry::gEventMgr()->AddListener(
            GE_AUTO_FIGHT, [this](GameEvent, EventArg p) { switched += p->intParameter ? '+' : '-'; });
    }
    // The maximum is fixed at 1000, so 499 is 49.9 percent. The event is needed as well, because
    // auto-fight learns of the new value through it.
    void SetHP(int hp) {
        BaseAttr& attr = PlayerData::Instance()->BaseAttr;
        attr.SetMaxHP(1000);
        attr.SetCurHP(hp);
        Fire(GE_PLAYER_HP);
    }
    Fighter* NewEnemy(Vec3 at) {
        Fighter* enemy = NewActor(AT_MONSTER, at);
        enemy->mFaction = 2;
        enemy->RequestChangeState(NewState(AS_STAND));
        return enemy;
    }
    // Sends a hit on the player through the skill manager, the way on which auto-fight learns who
    // has attacked.
    void Strike(CActorObject* attacker) {
        auto hit = std::make_shared<VRN_DamageParam>();
        hit->attackActor = attacker;
        hit->behitActor = player;
        hit->Damage = 1;
        CoreEntry::gSkillMgr()->OnSkillDamage(hit);
    }
    // Counts from the start of the test, so later expectations include the earlier potions.
    static int Drunk() { return ScriptGlobals().GetOr<int>("drunk"); }

    static AutoFightAIMgr& Fight() { return *CoreEntry::gAutoAIMgr(); }
    std::vector<int> casts;
    std::string switched;
};

TEST_F(AutoFight, ReportsOnlyChangesOfItsSwitch) {
    // While auto-fight is off, a suspension changes nothing that could be reported. Switching on
    // twice gives one report as well.
    Fight().SetIsSuspend(true);
    Fight().SetIsSuspend(false);
    Fight().SetAutoFight(true);
    Fight().SetAutoFight(true);
    EXPECT_EQ(switched, "+");
    Fight().SetIsSuspend(true);
    EXPECT_EQ(switched, "+-+");
    Fight().SetAutoFight(false);
    EXPECT_EQ(switched, "+-+-");
}

TEST_F(AutoFight, GoesOnASecondAfterASuspension) {
    // The range of 9 m covers the distance of 2 m to the enemy, so no walk blurs the times. The
    // stiffness is given in milliseconds.
    Row("GetSkillTable", 1, "priority = 5, stiff_time = 900, min_dis = 9, min_dispk = 9");
    player->m_skillBindsDict = {{0, 1}};
    NewEnemy({1.5f, 0, 3.5f});
    Fight().SetAutoFight(true);
    Fight().SetIsSuspend(true);
    // The suspension lasts longer than the pause after it, so the pause must be counted from its
    // end and not from its beginning.
    Step(2);
    Fight().SetIsSuspend(false);
    Step(0.9);
    EXPECT_TRUE(casts.empty());
    // Now 1.7 s have passed since the suspension ended, and the first cast falls into the last 0.8
    // s of them.
    Step(0.8);
    EXPECT_EQ(casts.size(), 1u);
    Step(3);
    EXPECT_EQ(casts.size(), 4u) << "each cast leaves the player stiff";
}

TEST_F(AutoFight, DrinksWhenTheHealthIsLow) {
    Fight().SetAutoFight(true);
    // Exactly half of the health isn't low yet; the limit is 0.5 by default, and drinking begins
    // below it, at 499.
    SetHP(500);
    Step(1);
    EXPECT_EQ(Drunk(), 0);
    SetHP(499);
    Step(1);
    EXPECT_EQ(Drunk(), 1);
    // The first potion hasn't been confirmed, so no second one is requested, although the health
    // is still low.
    Step(3);
    EXPECT_EQ(Drunk(), 1);
    // The answer to the first potion: 0 in the first parameter, and the id of the potion in the
    // second.
    Fire(GE_BAG_USE_ITEM, [](EventParameter& p) { p.intParameter = 0, p.intParameter1 = 7; });
    Step(4);
    EXPECT_EQ(Drunk(), 1);  // there is a pause after each potion
    Step(2);
    EXPECT_EQ(Drunk(), 2);
    // Health is still at 499, so it's the switch that prevents further potions.
    Fight().SetAutoFight(false);
    Step(12);
    EXPECT_EQ(Drunk(), 2);
}

TEST_F(AutoFight, DrinksOnceAPotionIsReadyAndAgainWithoutAnAnswer) {
    LuaMgr::DoString("wait = 2");  // seconds until the next potion may be drunk
    Fight().SetAutoFight(true);
    SetHP(300);
    // The potion becomes ready after 2 s, so nothing may be requested yet.
    Step(1.5);
    EXPECT_EQ(Drunk(), 0);
    LuaMgr::DoString("wait = 0");
    Step(1);
    EXPECT_EQ(Drunk(), 1);
    // Without an answer the next attempt comes about ten seconds after the first: not within these
    // 9 s, but within the 2 s after them.
    Step(9);
    EXPECT_EQ(Drunk(), 1);
    Step(2);
    EXPECT_EQ(Drunk(), 2);
    SetHP(0);
    Step(20);
    EXPECT_EQ(Drunk(), 2) << "the dead drink nothing";
}

TEST_F(AutoFight, DrinksNothingWhenTheHealthIsBack) {
    LuaMgr::DoString("wait = 3");  // seconds until the next potion may be drunk
    Fight().SetAutoFight(true);
    // This plans a drink for the time when the potion is ready. The plan must be dropped, because
    // health is full again before it's carried out.
    SetHP(300);
    Step(1);
    LuaMgr::DoString("wait = 0");
    SetHP(0);  // the player dies, and is revived
    Step(1);
    SetHP(1000);
    Step(12);
    EXPECT_EQ(Drunk(), 0);
    // Dropping the plan must not block later ones: the next time the health is low, the player
    // drinks again.
    SetHP(300);
    Step(6);
    EXPECT_EQ(Drunk(), 1);
}

TEST_F(AutoFight, BuysPotionsIfThePlayerWantsThat) {
    // The bag is empty now. The shop entry for item 7 is 7 * 10 = 70, and the stub records this
    // entry and the number of requests.
    LuaMgr::DoString(R"(
        potions, bought, times = 0, 0, 0
        ModelManager.BagDataModel.GetBuyPotionID = function() return 7 end
        ModelManager.ShopModel = {SendShoppingRequest = function(self, shop, count) bought, times = shop, times + 1 end}
        ConfigData.ItemConfig.GetShopIdByItem = function(item) return item * 10 end)");
    for (const bool buys : {false, true}) {
        // The first round shows that nothing is bought without the setting. Its failed attempt
        // still starts a pause, so the second round has to wait longer.
        Fight().Config()->SetBuyPotion(buys);
        Fight().SetAutoFight(true);
        SetHP(300);
        Step(buys ? 5.1 : 1);  // there is a pause after each attempt
        EXPECT_EQ(ScriptGlobals().GetOr<int>("bought"), buys ? 70 : 0);
        EXPECT_EQ(Drunk(), 0);
        // After the second round auto-fight stays on, for the checks below the loop.
        if (!buys) Fight().SetAutoFight(false);
    }
    EXPECT_EQ(ScriptGlobals().GetOr<int>("times"), 1);
    // A missing purchase is requested again, but just once in these 10 s.
    Step(10);  // the purchase hasn't arrived
    EXPECT_EQ(ScriptGlobals().GetOr<int>("times"), 2);
    LuaMgr::DoString("potions = 1");
    // The arrival of an item ends the waiting: the potion is drunk within 0.1 s instead of after
    // the pause.
    Fire(GE_BAG_ITEM_ADD);
    Step(0.1);
    EXPECT_EQ(Drunk(), 1);
}

// The table rows of the skills 1 and 2, and the id that has to be cast first.
struct Skills {
    const char* first;
    const char* second;
    int chosen;
};
class SkillChoice : public AutoFight, public testing::WithParamInterface<Skills> {};

TEST_P(SkillChoice, TheBestSkillIsCastOnceTheEnemyIsNear) {
    Row("GetSkillTable", 1, GetParam().first);
    Row("GetSkillTable", 2, GetParam().second);
    player->m_skillBindsDict = {{0, 1}, {1, 2}};
    // The enemy is 8 m away. After half a second the player is still on its way, and no skill may
    // be cast from there.
    NewEnemy({1.5f, 0, 9.5f});
    Fight().SetAutoFight(true);
    Step(0.5);
    EXPECT_EQ(player->curActorState(), AS_RUN);
    EXPECT_TRUE(casts.empty());
    Step(2);
    ASSERT_FALSE(casts.empty());
    EXPECT_EQ(casts.front(), GetParam().chosen);
    // The player has come within 3.6 m of the enemy, which stands at 9.5.
    EXPECT_GE(player->GetPosition().z, 5.9f);
}
// With equal priorities the first skill wins, but with two priorities of 0 it's the second. In the
// last two rows the priority of 9 doesn't help: the skill is a special one, or needs a level that
// the player doesn't have.
const Skills kSkills[] = {{"priority = 5", "priority = 5", 1},    {"priority = 0", "priority = 0", 2},
                          {"priority = 3", "priority = 0", 1},    {"priority = 0", "priority = 3", 2},
                          {"priority = 9, showtype = 97", "", 2},  // special skills only when they are allowed
                          {"priority = 9, needLvl = 99", "", 2}};
INSTANTIATE_TEST_SUITE_P(All, SkillChoice, testing::ValuesIn(kSkills));

TEST_F(AutoFight, UsesSpecialSkillsWhereTheyAreAllowed) {
    Row("GetSkillTable", 1, "priority = 1");
    Row("GetSkillTable", 2, "priority = 9, showtype = 97");
    player->m_skillBindsDict = {{0, 1}, {1, 2}};
    NewEnemy({1.5f, 0, 3.5f});
    Fight().Config()->SetUseSpecialSkill(true);
    for (const bool isLocked : {false, true}) {
        // The lock overrules the setting: although special skills are switched on, the player has
        // to use skill 1 while it's set.
        MapMgr::Instance()->BeautyLock = isLocked;
        casts.clear();
        Fight().SetAutoFight(true);
        Step(1);
        ASSERT_FALSE(casts.empty());
        EXPECT_EQ(casts.front(), isLocked ? 1 : 2);
        Fight().SetAutoFight(false);
    }
}

// The buttons after the first two open at certain levels.
TEST_F(AutoFight, UsesASkillOnceItsButtonIsOpen) {
    // The row belongs to the player's profession, so its key is read from the attributes instead
    // of being fixed.
    Row("GetSkilllimitTable", PlayerData::Instance()->BaseAttr.Prof(), "limit_levels = '1#1#1#1#10#20#30#40'");
    Row("GetSkillTable", 1, "priority = 1");
    Row("GetSkillTable", 2, "priority = 9");
    player->m_skillBindsDict = {{1, 1}, {2, 2}};
    NewEnemy({1.5f, 0, 3.5f});
    // Skill 2 has the higher priority, but its button opens at level 10. At level 9 auto-fight
    // must fall back to skill 1 and not wait for the better one.
    for (const int level : {9, 10}) {
        PlayerData::Instance()->BaseAttr.SetLevel(level);
        casts.clear();
        Fight().SetAutoFight(true);
        Step(1);
        ASSERT_FALSE(casts.empty());
        EXPECT_EQ(casts.front(), level < 10 ? 1 : 2);
        Fight().SetAutoFight(false);
    }
}

TEST_F(AutoFight, ASilencedPlayerFightsWithTheSkillsThatAreLeft) {
    constexpr int kSilence = 7;
    // With this `showtype` a skill can still be cast during the silence. Skill 2 can't, and its
    // higher priority must not keep the player from fighting.
    Row("GetSkillTable", 1, "priority = 1, showtype = 2");
    Row("GetSkillTable", 2, "priority = 9");
    player->m_skillBindsDict = {{0, 1}, {1, 2}};
    NewEnemy({1.5f, 0, 3.5f});
    auto limit = std::make_shared<VRN_LimitParam>();
    limit->iState = kSilence;
    player->AddLimitParam(limit);
    Fight().SetAutoFight(true);
    Step(2);
    ASSERT_FALSE(casts.empty());
    EXPECT_EQ(std::ranges::count(casts, 2), 0);
}

TEST_F(AutoFight, LetsTheClipOfEachCastEnd) {
    Row("GetSkillTable", 1, "priority = 5, min_dis = 9, min_dispk = 9");
    player->m_skillBindsDict = {{0, 1}};
    NewEnemy({1.5f, 0, 3.5f});
    // Replaces the animation of the cast by a clip whose length is known. In 3.5 s there is room
    // for casts at about 0, 1, 2 and 3 s, which makes four; a cast that cut the clip short would
    // raise the number.
    CoreEntry::gEventMgr()->AddListener(GE_NOTIFY_CAST_SKILL, [this](GameEvent, EventArg) {
        player->PlayAction("hit001");  // lasts a second
    });
    Fight().SetAutoFight(true);
    Step(3.5);
    EXPECT_EQ(casts.size(), 4u);
}

TEST_F(AutoFight, RepeatsNoSkillWhileTheServersAnswerIsLate) {
    Row("GetSkillTable", 1, "priority = 9, cd = 60000, min_dis = 9, min_dispk = 9");
    Row("GetSkillTable", 2, "priority = 1, min_dis = 9, min_dispk = 9");
    player->m_skillBindsDict = {{0, 1}, {1, 2}};
    NewEnemy({1.5f, 0, 3.5f});
    // Starts the cooldown on the client with each cast, while the server sends nothing. Skill 1
    // has a cooldown of 60 s and may appear once in the 3 s; skill 2 has to fill the rest.
    CoreEntry::gEventMgr()->AddListener(GE_NOTIFY_CAST_SKILL, [](GameEvent, EventArg p) {
        VRN_ModuleMgr::MM()->GSkillCastMgr->UpdateClientCDTime(p->intParameter);
    });
    Fight().SetAutoFight(true);
    Step(3);
    EXPECT_EQ(std::ranges::count(casts, 1), 1);
    EXPECT_GT(std::ranges::count(casts, 2), 0);
}

// The server knows rules that the client doesn't: a skill costs what the player lacks, for example.
TEST_F(AutoFight, UsesOtherSkillsAfterTheServerHasRefusedSome) {
    // The priorities are 9, 8 and 7, so the skill that the server accepts is the last choice.
    for (const int skill : {1, 2, 3})
        Row("GetSkillTable", skill, engine::Format("priority = {0}, min_dis = 9", 10 - skill));
    player->m_skillBindsDict = {{0, 1}, {1, 2}, {9, 3}};
    NewEnemy({1.5f, 0, 3.5f});
    Fight().SetAutoFight(true);
    std::size_t answered = 0;
    for (int i = 0; i < 600; ++i) {
        Step();
        // Each cast is answered once, at the earliest in the step in which it was recorded.
        if (answered == casts.size()) continue;
        MsgData_sCastMagic refused;
        refused.SkillID = casts[answered++];
        if (refused.SkillID != 3) Fire(GE_SC_CASTSKILL, std::make_shared<MsgData_sCastMagic>(refused));
    }
    // Refused skills are put aside for a while, so more than half of the casts must be skill 3. If
    // they were tried again at once, it would hardly get a turn.
    EXPECT_GT(std::ranges::count(casts, 3), int(casts.size()) / 2);
    EXPECT_GT(std::ranges::count(casts, 1), 1);  // it is tried again later
}

// ---- whom auto-fight attacks

TEST_F(AutoFight, GoesToTheNearestEnemyToWhichAPathLeads) {
    // The map's wall, and a pen that is closed on all sides. The way points lead through the gap in the wall.
    std::string cells;
    for (int z = 0; z < 20; ++z)
        for (int x = 0; x < 20; ++x) {
            // The pen is the ring of eight cells around (5, 5), with a free cell in the middle.
            // The wall stands at x = 10 and leaves a gap at z = 18 and 19. Cells are stored row by
            // row, with x running faster.
            const bool isPen = std::max(std::abs(x - 5), std::abs(z - 5)) == 1;
            cells += isPen || (x == 10 && z < 18) ? '\1' : '\0';
        }
    ShipFile("Data/MapData/grid.bytes", GridFile(20, 20, 1, cells));
    ShipFile("Data/MapData/2.xml", R"(<root><First><point>
        <p id="0" wave_index="0" index="1" x="1.5" y="0" z="18.5" pointRalations="2"/>
        <p id="0" wave_index="0" index="2" x="15.5" y="0" z="18.5" pointRalations="1"/></point></First></root>)");
    Row("GetMapCfg", 2, "path = 'grid', type = 1");
    MapMgr::Instance()->EnterMapId = 2;
    VRN_SceneDataMgr::Instance()->LoadSceneData();

    // As the crow flies this is the nearest enemy, so a search that ignored paths would choose it
    // again below.
    Fighter* penned = NewEnemy({5.5f, 0, 5.5f});
    EXPECT_EQ(player->FindTarget(50, 0), penned);  // there is no other
    Fighter* far = NewEnemy({18.5f, 0, 1.5f});
    // Both ways lead through the gap in the wall, and from there this enemy is nearer than `far`.
    Fighter* free = NewEnemy({15.5f, 0, 8.5f});
    EXPECT_EQ(player->FindTarget(50, 0), free);
    Row("GetSkillTable", 1, "priority = 5");
    player->m_skillBindsDict = {{0, 1}};
    LuaMgr::DoString("potions = 0");
    Ship("MAP_SEARCH_RADIUS = 50");
    CommonSetting::Instance()->ReLoadClientSettingData();
    // Auto-fight usually begins with the selected enemy. This one can't be reached, so the
    // selection has to give way.
    player->SelectTarget(penned);
    Fight().SetAutoFight(true);
    Step(15);
    EXPECT_LT(engine::Distance(player->GetPosition(), free->GetPosition()), 4);
    EXPECT_FALSE(casts.empty());

    Fight().SetAutoFight(false);  // the player selects an enemy behind the wall
    player->SetPosition({1.5f, 0, 1.5f});
    player->m_CancelMonsterTargetDis = 50;
    player->SelectTarget(far);
    Fight().SetAutoFight(true);
    Step(15);
    EXPECT_LT(engine::Distance(player->GetPosition(), far->GetPosition()), 4);
}

// No path leads to a monster on a blocked cell, for example at the edge of a tree.
TEST_F(AutoFight, LeavesEnemiesInSightThatItCantReach) {
    Row("GetSkillTable", 1, "priority = 5");
    player->m_skillBindsDict = {{0, 1}};
    Fighter* stuck = NewEnemy({1.5f, 0, 6.5f});
    stuck->m_ConfigID = 2;
    // A cell is a metre wide, so this is the cell under the enemy at (1.5, 6.5).
    VRN_SceneDataMgr::Instance()->SceneGrid()->At(1, 6).canWalk = false;
    EXPECT_EQ(player->FindTarget(50, 0), stuck);  // there is no other
    Fighter* free = NewEnemy({8.5f, 0, 8.5f});
    // Once auto-fight has to choose by itself, and once the player has already selected the enemy
    // that can't be reached.
    for (CActorObject* selected : {static_cast<CActorObject*>(nullptr), static_cast<CActorObject*>(stuck)}) {
        SCOPED_TRACE(selected != nullptr);
        player->SetPosition({1.5f, 0, 1.5f});
        player->SelectTarget(selected);
        casts.clear();
        Fight().SetAutoFight(true);
        Step(5);
        EXPECT_LT(engine::Distance(player->GetPosition(), free->GetPosition()), 4);
        EXPECT_FALSE(casts.empty());
        Fight().SetAutoFight(false);
    }
    player->SetPosition({1.5f, 0, 1.5f});
    EXPECT_EQ(player->AutoSelTarget(10), stuck);  // for a skill that the player presses
}

TEST_F(AutoFight, GoesToTheNextEnemyWhenAWallIsBetweenThePlayerAndTheFirst) {
    Row("GetSkillTable", 1, "priority = 5, stiff_time = 900, min_dis = 3, min_dispk = 3");
    player->m_skillBindsDict = {{0, 1}};
    player->SetPosition({8.5f, 0, 1.5f});
    Fighter* first = NewEnemy({8.5f, 0, 4.5f});
    first->m_ConfigID = 2;
    const Fighter* next = NewEnemy({2.5f, 0, 10.5f});
    Fight().SetAutoFight(true);
    Step(1);
    EXPECT_EQ(player->m_SelectTargetObject.Get(), first);
    // The target is still alive, but now beyond the wall at x = 10. The player has to give it up
    // for the one that is reachable on this side.
    first->SetPosition({14.5f, 0, 4.5f});
    Step(4);
    EXPECT_LT(engine::Distance(player->GetPosition(), next->GetPosition()), 4);
}

TEST_F(AutoFight, LeavesPlayersAloneWhoMayNotBeAttacked) {
    // The area reaches from x = 5 to 9 and from z = 0 to 4. The rival stands outside at x = 3.5
    // and inside at 6.5.
    Row("GetMapCfg", 1, "path = 'grid', type = 1, safearea = '0,5,0,5,4,9,4,9,0'");
    Row("GetSkillTable", 1, "priority = 5, min_dispk = 9, faction_limit = 4");
    player->m_skillBindsDict = {{0, 1}};
    Fighter* wolf = NewEnemy({1.5f, 0, 8.5f});
    auto* rival = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {3.5f, 0, 1.5f});
    PlayerData& own = *PlayerData::Instance();

    // In this mode other players may be attacked, so the rival at 2 m comes before the wolf at 7
    // m, until it enters the safe area.
    own.CurPKMode = PKModeType::PK_MODE_ALL;
    EXPECT_EQ(player->FindTarget(50, 0), rival);
    rival->SetPosition({6.5f, 0, 1.5f});  // in the safe area
    EXPECT_EQ(player->FindTarget(50, 0), wolf);

    // In peace mode the player selects the other one during the fight, or is hit by them.
    own.CurPKMode = PKModeType::PK_MODE_PEACE;
    rival->SetPosition({3.5f, 0, 1.5f});
    // The rival is selected at the start, on the way to the wolf, and during the fight with it.
    // Each time the wolf has to be the target again in the end.
    for (const double seconds : {0.0, 0.3, 3.0}) {
        SCOPED_TRACE(seconds);
        player->SetPosition({1.5f, 0, 1.5f});
        Fight().SetAutoFight(true);
        Step(seconds);
        player->SelectTarget(rival);
        Step(3);
        EXPECT_EQ(player->m_SelectTargetObject.Get(), wolf);
        EXPECT_LT(engine::Distance(player->GetPosition(), wolf->GetPosition()), 4);
        Fight().SetAutoFight(false);
    }
}

TEST_F(AutoFight, SeesLessOfSomeMaps) {
    // The two radii must differ, so that the distance at which the player starts to run shows
    // which of them a map uses.
    Ship("SCREEN_SEARCH_RADIUS = 5\nMAP_SEARCH_RADIUS = 18");
    CommonSetting::Instance()->ReLoadClientSettingData();
    Fighter* wolf = NewEnemy({1.5f, 0, 9.5f});
    MapMgr& map = *MapMgr::Instance();
    map.CurMapRes = "meadow";
    // Each pair is a type of map and the expected radius. The distance of 4 m is within both radii
    // and 8 m just within the larger one, so the second distance decides.
    for (const auto& [type, radius] : {std::pair(1, 18), {60, 5}, {25, 5}, {52, 5}, {37, 5}, {57, 5}, {61, 18}})
        for (const int distance : {4, 8}) {
            Row("GetMapCfg", 2, engine::Format("path = 'grid', res = 'meadow', type = {0}", type));
            map.DoEnterScene(2);
            player->SetPosition(wolf->GetPosition() - Vec3(0, 0, distance));
            player->SelectTarget(nullptr);
            Fight().SetAutoFight(true);
            Step(0.1);
            // The player runs if the wolf is in sight, and otherwise does not: at 8 m it runs on
            // type 1, but not on type 60.
            EXPECT_EQ(player->curActorState() == AS_RUN, distance < radius) << type << " " << distance;
            Fight().SetAutoFight(false);
        }
    for (const int type : {1, 60}) {
        Row("GetMapCfg", 2, engine::Format("path = 'grid', res = 'meadow', type = {0}", type));
        map.DoEnterScene(2);
        player->SetPosition(wolf->GetPosition() - Vec3(0, 0, 4));
        // The player gathers for 5 s, with the wolf 4 m away and so in sight on both maps. On type
        // 1 the fight interrupts the gathering.
        player->collectTime = 5;
        player->ChangeState(AS_COLLECT);
        Fight().SetAutoFight(true);
        Step(0.5);
        EXPECT_EQ(player->curActorState() == AS_COLLECT, type == 60) << "there it gathers plants without a break";
        Fight().SetAutoFight(false);
    }
    wolf->SetToRecycle();
    for (const int type : {1, 60}) {
        Row("GetMapCfg", 2, engine::Format("path = 'grid', res = 'meadow', can_changePK = '6', type = {0}", type));
        map.DoEnterScene(2);
        const Vec3 place{8.5f, 0, 8.5f};
        player->SetPosition(place);
        Fight().SetAutoFight(true);
        Step(1.2);
        // The exact comparison is intended: without a target the player must not take a single
        // step.
        EXPECT_EQ(player->GetPosition(), place) << "nobody is there";
        Fight().SetAutoFight(false);
    }
}

TEST_F(AutoFight, ReturnsToItsQuestIfItCan) {
    Row("GetSkillTable", 1, "priority = 5");
    player->m_skillBindsDict = {{0, 1}};
    Row("GetDailyTask", 1, "questGoals = '1'");
    TaskMgr& quests = *TaskMgr::Instance();
    quests.questList[1] = std::make_shared<MsgData_sQuestInfo>();
    quests.curTypeTaskIds[OtherTaskType::Daily] = 1;
    const Vec3 place{2.5f, 0, 16.5f};
    // The place is almost 7 m from the player, the enemy 12 m away. Going to the place and going
    // to the enemy lead in opposite directions along z, which the checks use.
    quests.ChangeToUnTaskPos(place, 1, OtherTaskType::Daily);
    NewEnemy({8.5f, 0, 1.5f});
    auto* friendly = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {8.5f, 0, 5.5f});
    // Nothing stands on the place, then a fire, then a house.
    for (const int blocked : {-1, 0, 2}) {
        for (int x = -blocked; x <= blocked; ++x)
            for (int z = -blocked; z <= blocked; ++z)
                VRN_SceneDataMgr::Instance()->SceneGrid()->At(2 + x, 16 + z).canWalk = false;
        player->SetPosition({8.5f, 0, 13.5f});
        // A selected player who isn't an enemy must not hold auto-fight back from its way.
        player->SelectTarget(friendly);
        Fight().SetAutoFight(true);
        Step(0.6);
        const bool returns = engine::Distance(player->GetPosition(), place) < 5;
        // If just the cell itself is blocked, the player still gets near enough. If the whole
        // square is blocked, it goes to the enemy instead, which takes it below z = 12.
        EXPECT_EQ(returns, blocked < 2) << blocked;
        EXPECT_EQ(player->GetPosition().z < 12, blocked == 2) << blocked;
        Fight().SetAutoFight(false);
    }
}

TEST_F(AutoFight, BeginsWithTheSelectedEnemy) {
    Row("GetSkillTable", 1, "priority = 5, min_dis = 3, min_dispk = 3");
    player->m_skillBindsDict = {{0, 1}};
    // This enemy is within range from the start, so auto-fight would attack it if it ignored the
    // selection.
    NewEnemy({3.5f, 0, 1.5f});
    Fighter* chosen = NewEnemy({1.5f, 0, 9.5f});
    chosen->m_ConfigID = 7;
    for (const bool inSight : {false, true}) {
        SCOPED_TRACE(inSight);
        CoreEntry::flags.mAutoTarget = inSight;
        player->SetPosition({1.5f, 0, 1.5f});
        player->SelectTarget(chosen);
        Fight().SetAutoFight(true);
        Step(3);
        EXPECT_EQ(player->m_SelectTargetObject.Get(), chosen);
        EXPECT_LT(engine::Distance(player->GetPosition(), chosen->GetPosition()), 4);
        Fight().SetAutoFight(false);
    }
    // The flag is global, so it's put back for the tests that follow.
    CoreEntry::flags.mAutoTarget = false;
}

TEST_F(AutoFight, TellsTheScriptsWhomItAttacksOnItsWay) {
    Fighter* enemy = NewEnemy({1.5f, 0, 9.5f});
    Fight().SetAutoFight(true);
    Step(0.3);
    // The target is lost on the way. The listener is added after that, so it hears just of the new
    // selection, which auto-fight has to announce.
    player->SelectTarget(nullptr);
    CActorObject* told = nullptr;
    CoreEntry::gEventMgr()->AddListener(
        GE_SELECT_TARGET, [&](GameEvent, EventArg event) { told = event->objParameter.As<CActorObject*>(); });
    Step(0.1);
    EXPECT_EQ(told, enemy);
}

TEST_F(AutoFight, StrikesBackOnlyAtAttackersWhoMayBeAttacked) {
    Row("GetHeroCfg", 1, "quality_level = 1");
    Row("GetSkillTable", 1, "priority = 5");
    player->m_skillBindsDict = {{0, 1}};
    NewEnemy({3.5f, 0, 1.5f});  // nearer than the attackers
    Fighter* wolf = NewEnemy({1.5f, 0, 9.5f});
    auto* rival = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {5.5f, 0, 8.5f});
    auto* pet = NewActor<CPetObject>(AT_PET, {2.5f, 0, 2.5f});
    // A hit by a pet counts for its master. So the expected enemy in the last case is the rival,
    // not the pet.
    pet->SetMaster(rival);
    // In peace mode hits by the rival or its pet must not switch auto-fight on, while a monster
    // may be fought in that mode, too.
    const struct {
        CActorObject* attacker;
        int mode;
        CActorObject* enemy;  // null: no strike-back
    } cases[] = {
        {wolf, PKModeType::PK_MODE_PEACE, wolf},   {rival, PKModeType::PK_MODE_PEACE, nullptr},
        {pet, PKModeType::PK_MODE_PEACE, nullptr}, {rival, PKModeType::PK_MODE_ALL, rival},
        {pet, PKModeType::PK_MODE_ALL, rival},
    };
    for (const auto& c : cases) {
        // The index of the case, so that a failure can be found in the table.
        SCOPED_TRACE(&c - cases);
        PlayerData::Instance()->CurPKMode = c.mode;
        player->SetPosition({1.5f, 0, 1.5f});
        player->SelectTarget(nullptr);
        Step(6);  // without a touch
        Strike(c.attacker);
        // Auto-fight was off before the hit, so being on now means that the hit has started it.
        EXPECT_EQ(Fight().AutoFight(), c.enemy != nullptr);
        Step(2);
        if (c.enemy) {
            EXPECT_EQ(player->m_SelectTargetObject.Get(), c.enemy);
        }
        Fight().SetAutoFight(false);
    }
}

TEST_F(AutoFight, DoesNotStrikeBackWhileThePlayerTouchesTheScreen) {
    Fighter* wolf = NewEnemy({1.5f, 0, 3.5f});
    const auto strikesBack = [&] {
        Strike(wolf);
        return Fight().AutoFight();
    };
    Step(6);
    // Both the beginning and the end of a touch count, and the time is measured from the last of
    // them.
    for (const auto phase : {engine::TouchPhase::Began, engine::TouchPhase::Ended}) {
        engine::Input::FeedTouch(0, phase, {400, 100});
        Step();
        EXPECT_FALSE(strikesBack());
    }
    Step(4.5);
    // After 4.5 s without a touch it's still too early, after 5.5 s it isn't.
    EXPECT_FALSE(strikesBack());
    Step(1);
    EXPECT_TRUE(strikesBack());
}

// Otherwise the player would fight on the next map, too, instead of walking on.
TEST_F(AutoFight, DoesNotStrikeBackWhileThePlayerChangesMaps) {
    Fighter* wolf = NewEnemy({1.5f, 0, 3.5f});
    Step(6);  // without a touch
    // The three states are set one at a time and cleared again, so that each of them has to
    // prevent the strike by itself.
    PlayerData::Instance()->SetIsInPortal(true);
    Strike(wolf);
    EXPECT_FALSE(Fight().AutoFight());
    PlayerData::Instance()->SetIsInPortal(false);
    VRN_MoveMsgHub::bFly = true;
    Strike(wolf);
    EXPECT_FALSE(Fight().AutoFight());
    VRN_MoveMsgHub::bFly = false;
    MapMgr& map = *MapMgr::Instance();
    // The search for a path has to begin while the player hasn't arrived. Afterwards the flag is
    // set, and the unfinished journey is the one reason left.
    map.hasArrived = false;
    VRN_CrossScenePathFinder::Instance()->StartPathFinder(map.EnterMapId, {1.5f, 0, 9.5f}, true);
    map.hasArrived = true;  // the player hasn't landed yet
    Strike(wolf);
    EXPECT_FALSE(Fight().AutoFight());
    VRN_CrossScenePathFinder::Instance()->CancelMove();
    // The same hit works now, which shows that the refusals above came from these states and not
    // from the hit.
    Strike(wolf);
    EXPECT_TRUE(Fight().AutoFight());
}

TEST_F(AutoFight, ThatStrikesBackSparesPlayersWhoHaveDoneNothing) {
    Row("GetSkillTable", 1, "priority = 5");
    player->m_skillBindsDict = {{0, 1}};
    // In this mode the other player could be attacked. That it's spared comes from the way in
    // which the fight began.
    PlayerData::Instance()->CurPKMode = PKModeType::PK_MODE_ALL;
    Fighter* wolf = NewEnemy({1.5f, 0, 4.5f});
    auto* other = NewActor<VRN_COtherPlayer>(AT_REMOTE_PLAYER, {3.5f, 0, 1.5f});
    Step(6);  // without a touch
    Strike(wolf);
    ASSERT_TRUE(Fight().AutoFight());
    wolf->OnDead(0, nullptr);
    // Neither the suspension nor its end may turn the strike-back into an ordinary fight, which
    // would choose the other player.
    for (const bool isSuspended : {true, false}) {  // by a cutscene
        Fight().SetIsSuspend(isSuspended);
        Step(3);
        EXPECT_EQ(player->m_SelectTargetObject.Get(), nullptr);
    }
    // With its own hit the other player loses the protection.
    Strike(other);
    Step(3);
    EXPECT_EQ(player->m_SelectTargetObject.Get(), other);

    // The player may choose the other one, or switch auto-fight on.
    Fight().SetAutoFight(false);
    // Starts a strike-back without a hit, and against a dead enemy, so that just the player's own
    // selection can supply the target.
    Fight().StrikeBack(wolf->serverID);
    player->SelectTarget(other);
    Step(3);
    EXPECT_EQ(player->m_SelectTargetObject.Get(), other);
    for (const bool isOrdered : {true, false}) {
        Fight().SetAutoFight(false);
        player->SelectTarget(nullptr);
        // The two ways to the same target: an ordinary fight may choose any enemy, and a
        // strike-back may attack the one that it was started for.
        isOrdered ? Fight().SetAutoFight(true) : Fight().StrikeBack(other->serverID);
        Step(3);
        EXPECT_EQ(player->m_SelectTargetObject.Get(), other);
    }
}

TEST_F(AutoFight, LeavesASafeAreaBeforeItAttacks) {
    // The area reaches from x = 0 to 9 and from z = 0 to 8, so the player starts inside, and the
    // enemy at z = 9.5 is outside.
    Row("GetMapCfg", 1, "path = 'grid', type = 1, safearea = '0,0,0,0,8,9,8,9,0'");
    Row("GetSkillTable", 1, "priority = 5, target_cast = 5, min_dis = 3, min_dispk = 3");
    player->m_skillBindsDict = {{0, 1}};
    NewEnemy({1.5f, 0, 9.5f});
    NewEnemy({1.5f, 0, 4.5f});  // nearer, but also in the safe area
    Fight().SetAutoFight(true);
    Step(4);
    EXPECT_GT(player->GetPosition().z, 8);
    EXPECT_FALSE(casts.empty());

    // From here the enemy is 2 m away and within the range of 3 m. The distance alone would allow
    // a cast, but the player has to leave the area first.
    player->SetPosition({1.5f, 0, 7.5f});  // the server puts the player back, still beside the enemy
    casts.clear();
    Step(3);
    EXPECT_GT(player->GetPosition().z, 8);
    EXPECT_FALSE(casts.empty());

    for (const bool isSuspended : {true, false}) {  // by a cutscene
        Fight().SetIsSuspend(isSuspended);
        casts.clear();
        Step(3);
        // During the suspension nothing is cast, and after it the fight goes on without being
        // switched on again.
        EXPECT_EQ(casts.empty(), isSuspended);
    }
}

TEST_F(AutoFight, EndsWithTheDungeonWhereItBeganByItself) {
    Row("GetMapCfg", 1, "path = 'grid', type = 5");
    for (const bool isWanted : {false, true}) {
        Fight().StartByItself();
        // A suspension in between must not make auto-fight forget that it was started by itself.
        Fight().SetIsSuspend(true);
        Fight().SetIsSuspend(false);
        // The explicit command changes nothing visible, since auto-fight is already on, but it has
        // to keep it on beyond the dungeon.
        if (isWanted) Fight().SetAutoFight(true);
        EXPECT_TRUE(Fight().AutoFight());
        Fire(GE_BEGIN_LOADSCENE);
        EXPECT_EQ(Fight().AutoFight(), isWanted);
    }
}

TEST_F(AutoFight, AnUnreachableEnemyIsTriedOnceASecond) {
    // A mover that refuses every way and counts how often it's asked.
    struct Refusing : VRN_IMoveBase {
        int asked = 0;
        bool MovePosition(Vec3) override {
            ++asked;
            return false;
        }
    };
    auto* mover = player->object()->Add<Refusing>();
    // The player's usual mover is replaced, so each attempt to walk ends in a refusal.
    player->m_move = mover;
    mover->DoInit(player);
    NewEnemy({1.5f, 0, 9.5f});
    Fight().SetAutoFight(true);
    Step(5);
    EXPECT_GE(mover->asked, 3);
    // One attempt in each of the 5 s, with room for one at the start. An attempt in each frame
    // would be far above the limit.
    EXPECT_LE(mover->asked, 6);
}

// A dungeon may end during a fight. While the next map loads, there is no player.
TEST_F(AutoFight, GoesOnWhenThePlayerIsBack) {
    Row("GetSkillTable", 1, "priority = 5, min_dis = 9, min_dispk = 9");
    player->m_skillBindsDict = {{0, 1}};
    NewEnemy({1.5f, 0, 12.5f});
    for (const double seconds : {0.0, 0.5, 4.0}) {  // it searches, walks, attacks
        SCOPED_TRACE(seconds);
        player->SetPosition({1.5f, 0, 1.5f});
        Fight().SetAutoFight(true);
        casts.clear();
        Step(seconds);
        // The enemy is 11 m away and the range 9 m, so there is a short walk before the first
        // cast.
        EXPECT_EQ(casts.empty(), seconds < 1);
        // The pointer is cleared while auto-fight stays on, so its tree is updated without a
        // player for a second.
        CoreEntry::gActorMgr()->MainPlayer = nullptr;
        Step(1);
        CoreEntry::gActorMgr()->MainPlayer = player;
        casts.clear();
        Step(5);
        EXPECT_FALSE(casts.empty());
        Fight().SetAutoFight(false);
    }
}

// While a cast or a stun lasts, the player can't go to the next enemy.
TEST_F(AutoFight, GoesOnAsSoonAsThePlayerCanWalk) {
    NewEnemy({1.5f, 0, 9.5f});
    auto stun = std::make_shared<VRN_DizzyParam>();
    // In milliseconds: at 1.2 s the stun still lasts, and at 1.5 s the player has to run already,
    // so the search may not pause for long after a failed attempt.
    stun->keepTime = 1300;
    player->OnEnterDizzy(stun);
    Fight().SetAutoFight(true);
    Step(1.2);
    EXPECT_EQ(player->curActorState(), AS_DIZZY);
    Step(0.3);
    EXPECT_EQ(player->curActorState(), AS_RUN);
}

TEST_F(AutoFight, TakesANewPathOnlyWhenItsEnemyHasMoved) {
    int paths = 0;
    // The event comes for the beginning and the end of a walk. Adding the flag counts just the
    // moments in which the player is finding its way.
    CoreEntry::gEventMgr()->AddListener(GE_AUTO_PATH_FIND_STATE,
                                        [&](GameEvent, EventArg) { paths += player->AutoPathFind(); });
    Fighter* wolf = NewEnemy({1.5f, 0, 18.5f});
    Fight().SetAutoFight(true);
    Step(2);
    EXPECT_EQ(paths, 1) << "each is a message to the server";
    EXPECT_GT(player->GetPosition().z, 8);
    // The enemy is now in the opposite direction. This has to cost exactly one more path.
    wolf->SetPosition({8.5f, 0, 1.5f});
    Step(1);
    EXPECT_LT(player->GetPosition().z, 8);
    EXPECT_EQ(paths, 2);
}

TEST_F(AutoFight, GoesOnDespiteADamagedMapFile) {
    ShipFile("Data/MapData/9.xml", R"(<root><First><point><p id="none"/></point></First></root>)");
    Row("GetMapCfg", 9, "path = 'grid', type = 5");
    MapMgr::Instance()->EnterMapId = 9;
    // The damaged file may cause one error. More would mean that it's read again with each search.
    ExpectErrors(1);
    Fight().SetAutoFight(true);
    Step(0.5);
    Row("GetSkillTable", 1, "priority = 5");
    player->m_skillBindsDict = {{0, 1}};
    // A near enemy needs no spawn points, so the missing data must not stop the fight.
    NewEnemy({1.5f, 0, 3.5f});
    Step(2);
    EXPECT_FALSE(casts.empty());
}

// A dungeon of 81 by 36 metres, in which the server reports monsters and the player sees no farther than 18 m. The
// nearest group waits behind a closed door.
class AutoFightInADungeon : public AutoFight {
protected:
    void SetUp() override {
        AutoFight::SetUp();
        // Each character stands for a square of 4.5 m. Letters mark places and digits way points,
        // which the list after the drawing connects. The column of walls at the sixth place
        // contains the door.
        map = DrawnMap({"##################", "#a...#......#...c#", "#...u#......#....#", "#..4.#.s.1...2...#",
                        "######......#....#", "#b.....3....#d...#", "#...........#....#", "##################"},
                       {"12", "13", "14"}, 4.5f);
        for (const char group : {'a', 'b', 'c', 'd', 'u'})
            map.marks[group].x -= 2.2f;  // in whole metres, the place of `d` lies in the wall
        std::string spawns;
        // The spawn points and the monsters differ on purpose: `b` is a point where no monster
        // waits, and `u` is a monster that no point leads to.
        for (const char group : {'a', 'b', 'c', 'd'}) {
            const Vec3 at = map.marks[group];
            spawns += engine::Format(R"(<p id="1" wave_index="0" index="1" x="{0}" y="0" z="{1}"/>)", at.x, at.z);
        }
        ShipFile("Data/MapData/grid.bytes", map.grid);
        ShipFile("Data/MapData/2.xml",
                 "<root><First>" + map.entities + "<monster>" + spawns + "</monster></First></root>");
        Row("GetMapCfg", 2, "path = 'grid', type = 5");
        MapMgr::Instance()->EnterMapId = 2;
        // Reads the files and the row from above, so it has to come after them.
        VRN_SceneDataMgr::Instance()->LoadSceneData();
        Row("GetSkillTable", 1, "priority = 5");
        player->m_skillBindsDict = {{0, 1}};
        player->SetPosition(map.marks['s']);
        PlayerData::Instance()->BaseAttr.SetSpeed(10);
        for (const char group : {'a', 'u', 'c', 'd'}) alive[group] = NewEnemy(map.marks[group]);
        // `Kills` finds the questions to the server in the log, so the messages of the AI have to
        // be switched on.
        LogMgr::EnableLog = LogMgr::ShowAILog = true;
    }
    // Answers like a server: with the monster that is nearest to the spawn point.
    void Answer(Vec3 asked) {
        ++questions;
        auto answer = std::make_shared<MsgData_sQueryMonsterByPosition>();
        for (const auto& [group, monster] : alive) {
            const Vec3 at = monster->GetPosition();
            // If no monster is near the asked point, the answer goes out without a position, and
            // the search has to try the next point.
            if (engine::Distance(at, asked) > strays) continue;
            // The message holds whole millimetres, and its `y` is the z of the world.
            answer->num = 1, answer->x = int(at.x * 1000), answer->y = int(at.z * 1000);
        }
        Fire(GE_QueryMonsterByPosition, answer);
    }
    // Returns the groups that the player kills, in their order.
    std::string Kills(double seconds) {
        std::string kills;
        for (; seconds > 0; seconds -= 0.1) {
            Step(0.1, 0.05);
            // The log is emptied while it's read, so no question is answered twice. The position
            // of a question is taken from its text, so the pattern below must match the logged
            // message letter by letter.
            for (const auto& line : std::exchange(log, {})) {
                Vec3 asked;
                if (std::sscanf(line.text.c_str(), "AutoAIFindTarget.FindTarget RequestPositon:(%f, %f, %f)",
                                &asked.x, &asked.y, &asked.z) == 3)
                    Answer(asked);
            }
            EXPECT_GT(engine::Distance(player->GetPosition(), map.marks['b']), 9) << "nobody is there";
            if (std::exchange(casts, {}).empty()) continue;
            const auto killed = std::ranges::find(alive, player->m_SelectTargetObject.Get(),
                                                  [](const auto& entry) { return entry.second; });
            // The selected target may be none of the living monsters, for example when it has just
            // been killed.
            if (killed == alive.end()) continue;
            EXPECT_LT(engine::Distance(player->GetPosition(), killed->second->GetPosition()), 4);
            killed->second->OnDead(0, nullptr);
            kills += killed->first;
            // One cast is enough for a kill. The monster also has to leave the list, or `Answer`
            // would go on reporting it.
            alive.erase(killed);
        }
        return kills;
    }

    DrawnMap map;
    std::map<char, CActorObject*> alive;  // by their mark on the map
    int questions = 0;
    float strays = 5;  // how far the monsters may be from their spawn points
};

TEST_F(AutoFightInADungeon, FindsMonstersFarFromTheirSpawnPoints) {
    for (const char group : {'a', 'c', 'u'}) {
        alive[group]->OnDead(0, nullptr);
        alive.erase(group);
    }
    // With this radius every question is answered with the last monster, wherever the asked spawn
    // point is.
    strays = 100;
    alive['d']->SetPosition(map.marks['3'] - Vec3(18, 0, 4.5f));
    Fight().SetAutoFight(true);
    // At a speed of 10 the player covers at most 40 m in this time, which leaves no room for a
    // tour of the spawn points.
    EXPECT_EQ(Kills(4), "d") << "the player goes straight there";
}

TEST_F(AutoFightInADungeon, KillsAllWhomItCanReachAndTheRestOnceADoorOpens) {
    // A restart must not continue with the spawn point after the last one. It asks a single
    // question in the first second, like a fresh search.
    for (int start = 0; start < 2; ++start) {  // each time, the search begins with the nearest group
        questions = 0;
        Fight().SetAutoFight(true);
        EXPECT_EQ(Kills(1), "");
        EXPECT_EQ(questions, 1);
        Fight().SetAutoFight(false);
        player->SetPosition(map.marks['s']);
    }
    Fight().SetAutoFight(true);
    // The groups `a` and `u` are behind the door, so two kills are all that is possible.
    EXPECT_EQ(Kills(30), "dc");
    questions = 0;
    EXPECT_EQ(Kills(10), "");
    EXPECT_GE(questions, 25) << "the player doesn't pause at each empty spawn point";
    EXPECT_LE(questions, 50);
    // Two squares to the left of the start is the door. Opening its cell in the grid makes the
    // rest reachable. `u` is met on the way to `a`, which explains the order.
    VRN_SceneDataMgr::Instance()->SceneGrid()->GetNodeByPosition(map.marks['s'] - Vec3(9, 0, 0)).canWalk = true;
    EXPECT_EQ(Kills(20), "ua");
}

TEST_F(AutoFightInADungeon, GoesThroughDoorsThatOpenForPlayers) {
    // The door with trigger 2 stays an obstacle, so `d` and `c` are killed in the first round.
    // With trigger 1 a path may lead through it, and the other two are left for the second round.
    for (const int trigger : {2, 1}) {  // the first door waits for a condition
        const Vec3 place = map.marks['s'] - Vec3(9, 0, 0);
        Row("GetDoorCfg", 1,
            engine::Format("pos_x = {0}, pos_y = {1}, size_x = 2, size_y = 2, action_type = 1, trigger_type = {2}",
                           place.x, place.z, trigger));
        Row("GetMapCfg", 2, "path = 'grid', type = 5, doors = '1'");
        // The row with the door was changed after `SetUp` had loaded the scene, so it has to be
        // loaded again.
        VRN_SceneDataMgr::Instance()->LoadSceneData();
        Fight().SetAutoFight(true);
        EXPECT_EQ(Kills(30), trigger == 2 ? "dc" : "ua");
    }
}

TEST_F(AutoFightInADungeon, GoesOnWithoutTheServersAnswer) {
    // Counts the new questions and empties the log. Nothing answers them here, because that
    // happens in `Kills`.
    const auto questions = [&] {
        return std::ranges::count_if(std::exchange(log, {}), [](const auto& line) {
            return line.text.find("RequestPositon") != line.text.npos;
        });
    };
    Fight().SetAutoFight(true);
    EXPECT_EQ(questions(), 1);
    // The question isn't repeated within 4.5 s, but it is before 5.5 s have passed.
    Step(4.5);
    EXPECT_EQ(questions(), 0);
    Step(1);
    EXPECT_EQ(questions(), 1);
    // The player stands 2 m from a monster while an answer is still awaited. Waiting must not go
    // before fighting.
    player->SetPosition(alive['a']->GetPosition() + Vec3(2, 0, 0));  // a monster comes into sight meanwhile
    Step(6);
    EXPECT_FALSE(casts.empty());
    casts.clear();
    Fight().SetAutoFight(false);
    player->SetPosition(alive['c']->GetPosition() - Vec3(2, 0, 0));
    // A new start must not wait for the answer to the old question, so the first cast has to come
    // within a second.
    Fight().SetAutoFight(true);
    Step(1);
    EXPECT_FALSE(casts.empty());
}

// The player may leave the dungeon before the server answers.
TEST_F(AutoFightInADungeon, AnAnswerWithoutAPlayerDoesNothing) {
    Fight().SetAutoFight(true);
    CoreEntry::gActorMgr()->MainPlayer = nullptr;
    Answer(map.marks['c']);
    // The first question is already answered. Without this, `Kills` would find it in the log and
    // answer it again.
    log.clear();
    Step(2);
    CoreEntry::gActorMgr()->MainPlayer = player;
    EXPECT_EQ(Kills(30), "dc");
}

TEST_F(AutoFight, EachRoleHasItsOwnSettings) {
    PlayerData::Instance()->RoleID = 1001;
    // The settings belong to the id of the role, so the id has to be set before they are loaded.
    Fight().ReloadConfig();
    EXPECT_EQ(Fight().Config()->KeepLifePercent(), 0.5f);
    EXPECT_FALSE(Fight().Config()->Relive());
    Fight().Config()->SetBuyPotion(true);
    Fight().Config()->SetUseSpecialSkill(true);
    Fight().Config()->SetRelive(true);
    Fight().Config()->SetAutoTeamAccpet(true);
    Fight().Config()->SetKeepLifePercent(0.25f);
    // The other role comes first and has to see the defaults. On the return to 1001 the values
    // must come from storage, since the load in between replaced them.
    for (const int role : {1002, 1001}) {
        PlayerData::Instance()->RoleID = role;
        Fight().ReloadConfig();
        EXPECT_EQ(Fight().Config()->BuyPotion(), role == 1001);
        EXPECT_EQ(Fight().Config()->UseSpecialSkill(), role == 1001);
        EXPECT_EQ(Fight().Config()->Relive(), role == 1001);
        EXPECT_EQ(Fight().Config()->AutoTeamAccpet(), role == 1001);
        EXPECT_EQ(Fight().Config()->KeepLifePercent(), role == 1001 ? 0.25f : 0.5f);
    }
}

// ---- agents

TEST_F(AutoFight, APetStaysNearItsMaster) {
    player->node()->SetPosition({5, 0, 5});
    Fighter* pet = NewActor(AT_PET, {5, 0, 9});
    pet->mFaction = 1;
    pet->m_BaseAttr->SetSpeed(5);
    pet->RequestChangeState(NewState(AS_STAND));
    pet->object()->Add<VRN_PetAgent>();
    Step(1);
    // At a distance of 4 m from its master the pet doesn't move at all.
    EXPECT_EQ(pet->GetPosition(), Vec3(5, 0, 9));
    pet->node()->SetPosition({5, 0, 29});  // left behind by its master
    // At a speed of 5 it could walk just half a metre in this time, so it has to jump the 24 m, to
    // a place 3 m from the player.
    Step(0.1);
    EXPECT_NEAR(engine::Distance(pet->GetPosition(), player->GetPosition()), 3, 0.3f);
    EXPECT_LT(pet->GetPosition().z, player->GetPosition().z) << "behind the player";
}

TEST_F(AutoFight, SummonedActorsStandAroundTheirMaster) {
    player->node()->SetPosition({5, 0, 5});
    player->node()->SetEulerAngles({0, 0, 0});
    std::vector<Fighter*> allies;
    for (int i = 0; i < 3; ++i) {
        allies.push_back(NewActor(AT_MONSTER, {5, 0, 29}));
        allies.back()->mFaction = 1;
        allies.back()->RequestChangeState(NewState(AS_STAND));
        allies.back()->object()->Add<AllyAgent>()->SetMaster(*player);
    }
    Step(0.1);
    const auto angle = [&](const Fighter* ally) {
        const Vec3 way = ally->GetPosition() - player->GetPosition();
        EXPECT_NEAR(glm::length(way), 3, 0.3f);
        // An ally directly behind the player has the angle 0, because the player looks along
        // positive z. The neighbours must be 45 degrees apart on a circle of 3 m.
        return glm::degrees(std::atan2(-way.x, -way.z));
    };
    EXPECT_NEAR(angle(allies[1]) - angle(allies[0]), 45, 1);
    EXPECT_NEAR(angle(allies[2]) - angle(allies[1]), 45, 1);
}

TEST_F(AutoFight, SummonedActorsKeepUpWithAFastMaster) {
    Fighter* ally = NewActor(AT_MONSTER, {1.5f, 0, 4.5f});
    ally->RequestChangeState(NewState(AS_STAND));
    // The ally gets a mover that finds its own paths on the client.
    ally->m_move = VRN_IMoveBase::On<VRN_LocalPlayerMove>(*ally->object());
    ally->m_move->DoInit(ally);
    ally->object()->Add<AllyAgent>()->SetMaster(*player);
    // The speed is set for the player alone. The ally has to adapt its own, or the gap would grow
    // beyond 7 m during the 17 m of the way.
    PlayerData::Instance()->BaseAttr.SetSpeed(12);
    player->MoveToPos({1.5f, 0, 18.5f}, true);
    for (int i = 0; i < 15; ++i) {
        Step(0.1);
        EXPECT_LT(engine::Distance(ally->GetPosition(), player->GetPosition()), 7);
    }
    EXPECT_GE(player->GetPosition().z, 18);
}

// The pet finds its path itself. The mover for actors that the server controls can't do that.
TEST_F(AutoFight, APetWithAnAgentWalksToItsMaster) {
    Row("GetHeroCfg", 1, "quality_level = 1");
    player->node()->SetPosition({5, 0, 17});
    auto* pet = NewActor<CPetObject>(AT_PET, {5, 0, 5});
    // In half a second the pet walks 2.5 m, from z = 5 to 7.5, so a jump to the master would be
    // noticed.
    pet->InitSpeed(5);
    pet->RequestChangeState(NewState(AS_STAND));
    pet->InitPetAgent();
    Step(0.5);
    EXPECT_NEAR(pet->GetPosition().z, 7.5f, 0.5f);
    Step(2);
    EXPECT_LT(engine::Distance(pet->GetPosition(), player->GetPosition()), 4.6f);

    const struct {
        const char* what;
        Vec3 player;
        float turn;
        Vec3 pet;
    } cases[] = {{"a wall is between them", {14, 0, 14}, 0, {5, 0, 14}},
                 {"the place behind the player is beyond the wall", {11.5f, 0, 5.5f}, 60, {18.5f, 0, 5.5f}},
                 {"a path leads to the player, but not behind it", {13.5f, 0, 18.5f}, 0, {5.5f, 0, 18.5f}}};
    // The cases put the wall at x = 10 between the two, or near enough that the usual place behind
    // the player isn't available.
    for (const auto& c : cases) {
        player->SetPosition(c.player);
        player->node()->SetEulerAngles({0, c.turn, 0});
        pet->SetPosition(c.pet);
        Step(2);
        EXPECT_LT(engine::Distance(pet->GetPosition(), player->GetPosition()), 4.6f) << c.what;
    }

    // The server controls the next pet on this model.
    pet = NextOn(*pet);
    EXPECT_FALSE(pet->object()->Get<VRN_PetAgent>());
    EXPECT_EQ(pet->object()->GetAll<VRN_IMoveBase>().size(), 1u);
}

TEST_F(AutoFight, ACompanionFollowsItsMaster) {
    auto* hill = engine::NewObject("hill")->Add<engine::HeightCollider>();
    hill->object()->layer = engine::LayerOf("ground");
    hill->columns = 2;
    hill->cell = 20;
    // The ground rises from 0 at z = 0 to 10 at z = 20, so its height is z / 2. At z = 8 the
    // companion has to float at 4 + 0.5 = 4.5.
    hill->heights = {0, 0, 10, 10};
    auto* companion = engine::NewObject("companion")->Add<FollowPlayer>();
    companion->Master = player;
    companion->fTerrainHight = 0.5f;
    int labels = 0;
    CoreEntry::gEventMgr()->AddListener(GE_MAGICKEY_INFO_CREATE, [&](GameEvent, EventArg) { ++labels; });
    const auto away = [&] { return engine::Distance(companion->node()->position(), player->GetPosition()); };
    const auto follow = [&](double seconds) {
        // Checks the height and the posture in each frame, since an average or a final value would
        // hide a dip on the slope.
        for (; seconds > 0; seconds -= 0.02) {
            Step();
            const Vec3 at = companion->node()->position();
            EXPECT_NEAR(at.y, std::max(at.z, 0.0f) / 2 + 0.5f, 0.001f) << "it floats";
            EXPECT_NEAR(companion->node()->forward().y, 0, 0.001f) << "it doesn't lean";
        }
    };
    follow(1);
    const Vec3 place = companion->node()->position();
    // The product with the forward direction is negative behind the player, so this means more
    // than 2 m behind.
    EXPECT_LT(engine::Dot(place - player->GetPosition(), player->node()->forward()), -2) << "it waits behind";
    player->MoveToPos({1.5f, 0, 18.5f}, true);
    for (int i = 0; i < 8; ++i) {
        follow(0.5);
        EXPECT_LT(away(), 6);
    }
    EXPECT_GT(engine::Distance(companion->node()->position(), place), 12);
    player->SetPosition({18.5f, 0, 1.5f});  // too far away for a walk
    follow(0.2);
    EXPECT_LT(away(), 3);
    // Without any ground there is no height to follow. The companion has to keep a sensible one
    // and stay with its master.
    for (engine::SceneObject* ground : {hill->object(), engine::Find("Ground")}) ground->SetActive(false);
    player->node()->Translate({-5, 0, 0});  // over a chasm
    Step(2);
    EXPECT_LT(away(), 5);
    EXPECT_GT(companion->node()->position().y, 0.5f);
    EXPECT_LT(companion->node()->forward().x, -0.5f) << "it looks where it goes";
    // Neither the walk nor the jump may create the label again.
    EXPECT_EQ(labels, 1);
}

TEST_F(AutoFight, ACompanionShowsWhatItDoes) {
    // The number of seconds for which the companion stands before it shows its "idle" clip.
    LuaMgr::DoString("ConfigData.ConstsConfig.NameToValue = {standbyCd = {val1 = 3}}");
    engine::SceneObject* companion = engine::NewObject("companion");
    auto* clips = companion->Add<engine::ClipPlayer>();
    for (const char* name : {"stand", "run", "idle"}) {  // "idle" ends after a second
        auto clip = std::make_shared<engine::Clip>();
        // Compares with a string object, because two bare pointers would be compared by address.
        if (name != std::string("idle")) clip->wrap = engine::ClipWrap::Loop;
        clips->Add(clip, name);
    }
    companion->Add<FollowPlayer>()->Master = player;
    // Returns the clips in the order in which they were shown. A clip that goes on over several
    // frames is listed once.
    const auto watch = [&](double seconds) {
        std::vector<std::string> shown;
        for (; seconds > 0; seconds -= 0.02) {
            Step();
            for (const char* clip : {"stand", "run", "idle"})
                if (clips->IsPlaying(clip) && (shown.empty() || shown.back() != clip)) shown.push_back(clip);
        }
        return shown;
    };
    EXPECT_EQ(watch(2), (std::vector<std::string>{"run", "stand"}));
    // Three seconds of standing and one of "idle" make a round of 4 s. The companion was already
    // standing when the 6 s began, so a second "idle" fits in.
    EXPECT_EQ(watch(6), (std::vector<std::string>{"stand", "idle", "stand", "idle", "stand"}));
    player->SetPosition({1.5f, 0, 8});
    EXPECT_EQ(watch(2.5), (std::vector<std::string>{"stand", "run", "stand"}));
    player->SetPosition({1.5f, 0, 14.5f});
    EXPECT_EQ(watch(0.8).back(), "run");
    player->SetPosition({18.5f, 0, 14.5f});  // too far away: it jumps there
    EXPECT_EQ(watch(0.5), (std::vector<std::string>{"run", "stand"}));
}

TEST_F(AutoFight, ModelsMayContainTheirAgent) {
    ShipFile("Model/fighter.sceneobject", R"({"components": [
        {"class": "PlayerAgent", "enabled": false}, {"class": "VRN_PetAgent", "enabled": false},
        {"class": "MoveAnimation", "enabled": false}]})");
    const auto model = CoreEntry::gResLoader()->LoadResource("Model/fighter");
    const engine::SceneObject* made = engine::Instantiate(model->Root());
    // Each of the three classes has to be known by the name in the file, also for components that
    // begin disabled.
    EXPECT_EQ(made->Components().size(), 3u);
    EXPECT_TRUE(made->Get<PlayerAgent>());
}

TEST_F(AutoFight, ATreeMayBeReplacedDuringItsUpdate) {
    Row("GetSkillTable", 1, "priority = 5");
    player->m_skillBindsDict = {{0, 1}};
    NewEnemy({1.5f, 0, 3});
    auto* agent = player->object()->Add<PlayerAgent>();
    // The first replacement acts on the tree of the agent, the second on that of auto-fight. Both
    // run inside a cast, so the tree that is being replaced is still in the middle of its update.
    const std::function<void()> replacements[] = {
        [&] {
            agent->SetEnabled(false);
            agent->SetEnabled(true);
        },
        [&] {
            Fight().BuildTree();
            Fight().SetAutoFight(false);
            Fight().SetAutoFight(true);
        },
    };
    // One listener serves both rounds: it calls whatever this points to at the moment. It has to
    // be set before the first step.
    const std::function<void()>* replace = nullptr;
    CoreEntry::gEventMgr()->AddListener(GE_NOTIFY_CAST_SKILL, [&](GameEvent, EventArg) { (*replace)(); });
    for (const auto& replacement : replacements) {
        replace = &replacement;
        casts.clear();
        Step(2);
        EXPECT_GE(casts.size(), 2u);
        // Hands over from the agent to auto-fight, whose tree is replaced in the second round.
        agent->SetEnabled(false);
        Fight().SetAutoFight(true);
    }
}

// After random switching, births and deaths, also during a cast, the player still fights.
TEST_F(AutoFight, WorksAfterRandomSwitching) {
    Row("GetSkillTable", 1, "priority = 5, min_dis = 2");
    player->m_skillBindsDict = {{0, 1}};
    auto* agent = player->object()->Add<PlayerAgent>();
    agent->SetEnabled(false);
    std::vector<Fighter*> pack;
    for (int i = 0; i < 4; ++i) pack.push_back(NewEnemy({float(i), 0, 6}));
    const auto random = [](int count) { return engine::Random::Int(0, count); };
    // Stays at x below 10, on the player's side of the wall, so that a later way to the enemy
    // doesn't depend on the gap.
    const auto somewhere = [&] { return Vec3(float(random(9)), 0, float(random(19))); };
    const std::function<void()> acts[] = {
        [&] { Fight().SetAutoFight(random(2) == 1); },
        [&] { Fight().SetIsSuspend(random(2) == 1); },
        [&] { Fight().BuildTree(); },
        [&] { agent->SetEnabled(random(2) == 1); },
        [&] { player->ChangeState(AS_DEATH); },
        [&] { player->ForceToRevive(); },
        [&] { player->MoveToPos(somewhere(), true); },
        [&] { player->SetPosition(somewhere()); },
        [&] { player->m_SelectTargetObject = pack[std::size_t(random(4))]; },
        [&] { pack[std::size_t(random(4))]->ChangeState(AS_DEATH); },
        [&] {
            // A reference into the pack, so that the new enemy takes the place of the removed one
            // and no later act touches a dead pointer.
            Fighter*& wolf = pack[std::size_t(random(4))];
            CoreEntry::gActorMgr()->RemoveActor(wolf);
            // An actor may go back to the pool or be destroyed at once. Either way, the tree may
            // still hold it as its target.
            random(2) ? wolf->RecycleObj() : engine::DestroyNow(wolf->object());
            wolf = NewEnemy(somewhere());
        },
        [&] { SetHP(random(1000)); },
    };
    bool isWild = true;
    CoreEntry::gEventMgr()->AddListener(GE_NOTIFY_CAST_SKILL, [&](GameEvent, EventArg) {
        // About every third cast triggers a further act, so switching and deaths also happen in
        // the middle of an update.
        if (isWild && random(3) == 0) acts[random(int(std::size(acts)))]();
    });
    for (int round = 0; round < 40; ++round) {
        SCOPED_TRACE(round);
        isWild = true;
        for (int i = 0; i < 12; ++i) {
            acts[random(int(std::size(acts)))]();
            Step(0.05 * random(8), 0.05);
        }
        isWild = false;
        // From here on, the state is put back to a known one: alive, without agent, not suspended
        // and switched off. The pause before the clearing lets a cast that has already begun
        // finish.
        player->ForceToRevive();
        agent->SetEnabled(false);
        Fight().SetIsSuspend(false);
        Fight().SetAutoFight(false);
        player->SetPosition({1.5f, 0, 1.5f});
        Step(0.1);
        casts.clear();
        Step(1, 0.05);
        // First the opposite: with everything switched off, no forgotten tree may go on fighting.
        ASSERT_TRUE(casts.empty());
        // The others may be dead or anywhere, so one enemy is replaced by a fresh one at 4 m.
        Fighter*& wolf = pack[0];
        CoreEntry::gActorMgr()->RemoveActor(wolf);
        wolf->RecycleObj();
        wolf = NewEnemy({1.5f, 0, 5.5f});
        // The random acts may have left the player with a health of 0.
        SetHP(1000);
        Fight().SetAutoFight(true);
        Step(4, 0.05);
        ASSERT_FALSE(casts.empty());
    }
}

TEST_F(AutoFight, AnAgentRunsToItsTargetBeforeTheCast) {
    Row("GetSkillTable", 1, "priority = 1, min_dis = 2");
    player->m_skillBindsDict = {{0, 1}};
    const Fighter* wolf = NewEnemy({1.5f, 0, 9.5f});
    // Stays 0 until the first cast, which the check after the fight uses to notice that there was
    // none.
    float distance = 0;  // at the first cast
    CoreEntry::gEventMgr()->AddListener(GE_NOTIFY_CAST_SKILL, [&](GameEvent, EventArg) {
        if (distance == 0) distance = engine::Distance(player->GetPosition(), wolf->GetPosition());
    });
    int paths = 0;
    CoreEntry::gEventMgr()->AddListener(GE_AUTO_PATH_FIND_STATE,
                                        [&](GameEvent, EventArg) { paths += player->AutoPathFind(); });
    player->object()->Add<PlayerAgent>();
    Step(1, 0.05);
    // The enemy doesn't move, so the path may not be requested again while the agent is on its
    // way.
    EXPECT_EQ(paths, 1) << "each is a message to the server";
    Step(3, 0.05);
    EXPECT_GT(distance, 0);
    EXPECT_LT(distance, 3);
}

// Without a better skill it uses the normal attacks.
TEST_F(AutoFight, AnAgentAttacksTheSelectedEnemyWithoutWalkingOn) {
    constexpr int kNormal = 3000001;
    Row("GetSkillTable", 1, "priority = 0, min_dis = 2");
    // The normal attacks are a series of three consecutive ids. Skill 1 has the priority 0 and so
    // isn't preferred to them.
    for (const int attack : {0, 1, 2}) Row("GetSkillTable", kNormal + attack, "min_dis = 2");
    player->m_skillBindsDict = {{0, 1}};
    NewEnemy({3.5f, 0, 1.5f});  // nearer than the selected one
    Fighter* chosen = NewEnemy({1.5f, 0, 8.5f});
    player->SelectTarget(chosen);
    player->object()->Add<PlayerAgent>();
    Step(4, 0.05);
    ASSERT_FALSE(casts.empty());
    EXPECT_GE(casts.front(), kNormal);
    // Between 1.7 and 2.5 m, about the range of the attacks. The agent stops there and doesn't run
    // up to the enemy.
    EXPECT_NEAR(engine::Distance(player->GetPosition(), chosen->GetPosition()), 2.1f, 0.4f);
}

TEST_F(AutoFight, AnAgentFightsUntilItsActorDies) {
    // Skill 2 gets the priority 5 and the others 1, so the order of the slots can't explain the
    // choice.
    for (const int skill : {1, 2, 3})
        Row("GetSkillTable", skill, engine::Format("priority = {0}", skill == 2 ? 5 : 1));
    player->m_skillBindsDict = {{0, 1}, {1, 2}, {2, 3}};
    NewEnemy({1, 0, 3});  // near enough for a skill without a range
    player->object()->Add<PlayerAgent>();
    Step(2);
    ASSERT_FALSE(casts.empty());
    EXPECT_EQ(casts.front(), 2);
    EXPECT_TRUE(player->PlayerAgent());

    ASSERT_TRUE(player->RequestChangeState(NewState(AS_DEATH)));
    Step();
    // Calls the version of the base class by its name, which goes around the player's own override
    // and gets the actor out of its death.
    ASSERT_TRUE(player->CActorObject::RequestChangeState(NewState(AS_STAND, 1)));
    player->Recover(false);
    EXPECT_TRUE(player->object()->Active());
    casts.clear();
    Step(2);
    // The actor is active again, but its death has ended the agent for good: without a new one it
    // doesn't fight.
    EXPECT_TRUE(casts.empty());
}

}  // namespace
