// Quests in the running game, from the offer to the reward.
#include "activities/quests/npc_tools.h"
#include "activities/quests/task_mgr.h"
#include "client/play.h"
#include "engine/interface/widgets.h"
#include "features/items/bag_data.h"
#include "features/social/mail_data_mgr.h"
#include "handlers/ask.h"
#include "handlers/net_logic_game.h"
#include "hud/bars/npc_head_mgr.h"
#include "messages/items.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "script/lua_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {

constexpr int kElder = 3001, kHerb = 4001, kWolf = 2001;

struct GameWithRewards : GameCopy {
    GameWithRewards() {
        Edit("Lua/Config/t_maintask.lua", {{"exp = 60,", "exp = 60, items = {[10001] = 3, [20002] = 1},"}});
    }
};
struct QuestGame : GameWithRewards, Play {
    TaskMgr& book = *TaskMgr::Instance();
    QuestGame() : Play(game.Path()) {
        Replace("Lua/Config/tables.lua", "\"t_wing\",", "\"t_wing\", \"t_guildtask\",");
        engine::WriteFileAtomically(folder / "resources/Lua/Config/t_guildtask.lua",
                                    "return {[501] = {id = 501, name = 'Guards for the hall'}}");
    }
    void SetUp() override {
        Play::SetUp();
        Rest();
    }
    static engine::Node* Part(const char* panel, const char* name) {
        return MainPanelMgr::Instance()->GetPanel(panel)->node()->DeepFindChild(name);
    }
    static std::string TextOf(const char* panel, const char* name) {
        return Part(panel, name)->Get<engine::Text>()->text;
    }
    // Returns the button of the elder's dialog, or "" when there is no dialog.
    std::string Talk() {
        NPCTools::Instance()->OpenNpcTk(kElder, 0);
        Wait(0.3);
        return MainPanelMgr::Instance()->IsShow("NPCCommonTkPanel") ? TextOf("NPCCommonTkPanel", "DoText") : "";
    }
    // Presses that button, and returns what the player then sees.
    std::string Answer() {
        Part("NPCCommonTkPanel", "Do")->Get<engine::Button>()->Click();
        return Seen();
    }
    // Returns the tracker's text, with a question mark when there is one over the elder.
    std::string Seen() {
        Wait(0.5);
        std::string text = TextOf("UIMain", "QuestText");
        engine::EachComponent([&](engine::Component& component) {
            const auto* icon = dynamic_cast<VRN_NPCHeadIcon*>(&component);
            if (icon && icon->configId == kElder && icon->wenhao->Active()) text += "?";
        });
        return text;
    }
    void Gather() {
        world.With([id = Me().id](sample::GameWorld& w) {
            const GameObject& herb = w.Add(GameObject::Collection, kHerb, kQingyun, {90, 90});
            w.EachPart([&](sample::GamePart& part) { part.OnGather(w.players.at(id), herb); });
        });
    }
    void Hunt() {
        world.With([id = Me().id](sample::GameWorld& w) {
            GameObject hero = w.objects.at(id);
            hero.attack = 1e6;
            w.Hit(hero, w.Add(GameObject::Monster, kWolf, kQingyun, {90, 90}), 0);
        });
    }
};

TEST_F(QuestGame, LeadsFromOneQuestToTheNext) {
    EXPECT_EQ(Seen(), "Herbs for the elder");
    EXPECT_EQ(Talk(), "Accept");
    EXPECT_EQ(Answer(), "Herbs for the elder 0 / 2");
    Gather();
    EXPECT_EQ(Seen(), "Herbs for the elder 1 / 2");
    Gather();
    EXPECT_EQ(Seen(), "Herbs for the elder: done?");
    EXPECT_EQ(Talk(), "");  // the elder counts the herbs first
    EXPECT_EQ(PlotAniMgr::Instance()->CurID(), 2);
    ASSERT_TRUE(Until([] { return PlotAniMgr::Instance()->CurID() == 0; }, 10));
    EXPECT_EQ(Seen(), "Herbs for the elder: done?");
    EXPECT_EQ(Talk(), "Hand in");
    EXPECT_EQ(Answer(), "Wolves at the gate");
    EXPECT_FALSE(book.questList.contains(1));
    EXPECT_EQ(Talk(), "Accept");
    EXPECT_EQ(Answer(), "Wolves at the gate 0 / 4");

    book.ChangeToUnTaskPos({54, 0, 42}, kQingyun, OtherTaskType::Quest);
    CoreEntry::gAutoAIMgr()->SetAutoFight(true);
    for (int i = 0; i < 3; ++i) Hunt();
    EXPECT_EQ(Seen(), "Wolves at the gate 3 / 4");
    EXPECT_EQ(book.GetCurTargetMonsterId(), kWolf);
    EXPECT_TRUE(CoreEntry::gAutoAIMgr()->AutoFight());
    Hunt();
    EXPECT_EQ(Seen(), "Wolves at the gate: done?");
    EXPECT_EQ(book.GetCurTargetMonsterId(), 0);
    EXPECT_FALSE(CoreEntry::gAutoAIMgr()->AutoFight());
    EXPECT_EQ(Talk(), "Hand in");
    EXPECT_EQ(Answer(), "Tusks from the ridge");
    EXPECT_FALSE(book.bRunAndTasking);
    EXPECT_EQ(book.CheckNpcWithTaskId(kElder, 2), 0);

    MsgData_sQueryUpdate ofGuild;  // of another kind than the sample game's quests, and without a goal
    ofGuild.id = 501, ofGuild.state = 1;
    Tell(ofGuild);
    Wait(0.5);
    EXPECT_TRUE(Told("Takes a quest: Guards for the hall"));
}

// One slot of the bag is free: the potions fit into it, and the sword comes by letter.
TEST_F(QuestGame, GivesItemsAlsoWhenTheBagIsFull) {
    constexpr int kPotion = 10001, kSteelSword = 20002;
    const auto carries = [](int item) { return BagData::Instance()->GetItemNumber(0, item); };
    EXPECT_EQ(Talk(), "Accept");
    EXPECT_NE(TextOf("NPCCommonTkPanel", "Reward").find("Small potion"), std::string::npos);
    Answer();
    Gather();
    Gather();
    world.With([id = Me().id](sample::GameWorld& w) {
        while (w.Give(w.players.at(id), kSteelSword, 1)) {
        }
    });
    Ask<MsgData_cDiscardItem>(0, 5);
    Wait(0.5);
    const int swords = carries(kSteelSword);
    book.Send_CS_FinishQuest(1, 1, OtherTaskType::Quest);
    const auto& letters = MailDataMgr::Instance()->Mail;
    ASSERT_TRUE(Until([&] { return carries(kPotion) == 3 && letters.size() == 1; }, 3)) << Lines();
    EXPECT_EQ(carries(kSteelSword), swords);
    Ask<MsgData_cDiscardItem>(0, 6);
    NetLogicGame::Instance()->SendReqGetMailItem({letters.begin()->first});
    Wait(0.5);
    EXPECT_EQ(carries(kSteelSword), swords) << "one thrown away, one taken";
}

TEST_F(QuestGame, LeadsBackToTheElderWhenTheGoalIsReachedOnTheWay) {
    Talk();
    Answer();
    LuaMgr::DoString("ModelManager.Errands:Follow(true)");
    ASSERT_TRUE(Until([] { return Player()->GetPosition().x > 20; }, 10)) << Lines();
    Gather();
    Gather();
    EXPECT_TRUE(Until([] { return Player()->GetPosition().x < 16; }, 6)) << Lines();
}

}  // namespace
