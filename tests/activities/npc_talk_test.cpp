/*
 * Checks what happens when the player talks to an NPC: either an activity is offered in a dialog,
 * or the talk panel opens and receives the NPC through an event. The fixture registers the panels,
 * replaces the script functions for dialogs and activity entry with ones that record their calls,
 * and adds a player of level 10. Talk then starts a conversation and returns the events meant for
 * the panel.
 */
#include "activities.h"
#include "activities/quests/npc_tools.h"
#include "activities/quests/task_mgr.h"
#include "actor/kinds/npc_object.h"
#include "core/game_event.h"
#include "kit/panel_world.h"
#include "script/localize_document.h"

namespace {

constexpr int kElder = 7;

struct NpcTalk : WithPanels<Activities> {
    void SetUp() override {
        WithPanels<Activities>::SetUp();
        auto config = std::make_shared<UIPanelConfig>();
        config->templatePath = "ui/plain";
        for (const char* panel : {"NPCCommonTkPanel", "UIMain"}) Panels().RegPanel(config, panel);
        Panels().PanelManager::Init();
        // The dialog stub presses both buttons at once, ok before cancel, so entered shows what ok
        // did and that cancel entered nothing.
        LuaMgr::DoString(R"(
            dialogs, entered = "", ""
            Common.ShowTipDlg = function(title, text, ok, cancel) dialogs = dialogs .. text .. "|"; ok(); cancel() end
            ModelManager = {ActivityModel = {SendActivityEnter = function(id) entered = entered .. id .. "|" end}}
        )");
        AddPlayer({});
        PlayerData::Instance()->BaseAttr.SetLevel(10);
    }
    // Talks to the NPC and returns the parameters that the panel received.
    std::vector<EventParameter> Talk(int npc, int quest = 0) {
        // Clearing first makes sure that the result holds only events of this conversation.
        events.clear();
        NPCTools::Instance()->OpenNpcTk(npc, quest);
        Step();
        return Told(GE_CC_OPENTONPCMSG);
    }
};

TEST_F(NpcTalk, PassesTheNpcToThePanel) {
    auto* elder = engine::NewObject("elder")->Add<CNpcObject>();
    elder->m_ConfigID = kElder;
    CoreEntry::gActorMgr()->AddActorObj(elder);
    const auto told = Talk(kElder);
    ASSERT_EQ(told.size(), 1u);
    EXPECT_EQ(told[0].intParameter, kElder);
    EXPECT_EQ(told[0].objParameter.As<CActorObject*>(), elder);
    EXPECT_TRUE(Panels().IsShow("NPCCommonTkPanel"));
    EXPECT_TRUE(Talk(kElder).empty());  // the dialog is open already
    EXPECT_FALSE(TaskMgr::Instance()->IsNoneOpen());

    // The panel must be closed first, because an open dialog swallows the next conversation.
    Panels().HidePanel("NPCCommonTkPanel");
    const auto ofQuest = Talk(kElder, 3);
    ASSERT_EQ(ofQuest.size(), 1u);
    EXPECT_EQ(ofQuest[0].intParameter1, 3);
    // In a quest's conversation the panel gets the quest and no actor, although the elder is still
    // registered.
    EXPECT_TRUE(ofQuest[0].objParameter.IsNone());
    Panels().ShowPanel("UIMain");
    EXPECT_TRUE(TaskMgr::Instance()->IsNoneOpen());
}

TEST_F(NpcTalk, OffersActivitiesFirst) {
    Row("GetNPCCfg", 8, "type = 12, activityId = 5, level = 10");
    Row("GetNPCCfg", 9, "type = 12, activityId = 5, level = 11");
    Row("GetNPCCfg", 10, "type = 12, activityId = 6, level = 1");
    Row("GetActivityCfg", 5, "name = 'Sword & Shield'");
    // The stub cuts a parameter at '&', so the name must be filled in after the text was fetched,
    // or "Sword & Shield" would lose its end.
    LuaMgr::DoString(R"(Common.GetDoc = function(id, param)
        return param == "" and id .. ": {0}?" or param:match "[^&]*" .. "?"
    end)");
    // Drops the stored script function, so that the GetDoc defined just above is used.
    LocalizeDocument::mGetDocCall = {};
    EXPECT_TRUE(Talk(8).empty());
    EXPECT_EQ(Eval<std::string>("dialogs"), "1109: Sword & Shield?|");
    EXPECT_EQ(Eval<std::string>("entered"), "5|");
    EXPECT_TRUE(Talk(10).empty());  // the activity doesn't exist
    EXPECT_EQ(Talk(9).size(), 1u);  // the player's level is too low, so the normal dialog opens
    EXPECT_EQ(Eval<std::string>("dialogs"), "1109: Sword & Shield?|");
}

}  // namespace
