#include "actor/player_data.h"
#include "core/game_event.h"
#include "core/small_components.h"
#include "core/ui_tips.h"
#include "engine/interface/widgets.h"
#include "kit/panel_world.h"
#include "messages/scene.h"
#include "navigation/maps/map_mgr.h"
#include "ui/panels/dev_tools.h"
#include "ui/panels/tip_auto_close.h"
#include "ui/panels/tips_dialog.h"

namespace {

struct Dialogs : PanelWorld {
    void SetUp() override {
        PanelWorld::SetUp();
        for (const char* file : {"Common/TipAutoClose", "Common/VRN_TipsDialog", "Tools/VRN_UIGM"})
            ShipSample(engine::Format("UI/Templates/{0}.sceneobject", file));
        PlayerData::Instance()->RoleID = 7;
        CoreEntry::flags.cfg_bEaxToggle = false;  // the table with the sounds of the buttons is missing here
    }
    static int& LeftToRevive() { return PlayerData::Instance()->ReviceHideLessTime; }
};

TEST_F(Dialogs, TheCountdownClosesByItselfOrOnRevival) {
    Start({"TipAutoClose type = 2, templatePath = 'UI/Templates/Common/TipAutoClose'"});
    const auto note = [](int left) { return engine::ToText(left) + "s"; };
    const auto revive = [](int result, std::int64_t role) {
        auto record = std::make_shared<MsgData_sRevive>();
        record->Result = result;
        record->RoleID = role;
        Fire(GE_SC_REVIVE, record);
    };
    TipAutoClose::Show(3, "title", note);
    auto* dialog = dynamic_cast<TipAutoClose*>(Panels().GetDialog("TipAutoClose"));
    ASSERT_TRUE(dialog);
    EXPECT_EQ(dialog->Note->text, "3s");
    Step(0.1);
    EXPECT_EQ(dialog->Note->text, "2s");
    EXPECT_EQ(LeftToRevive(), 2);
    Step(2);
    EXPECT_EQ(dialog->Note->text, "0s");
    revive(0, 8);
    revive(1, 7);
    EXPECT_TRUE(dialog->IsShown());
    Step(5, 5);  // a frame that is longer than the rest of the countdown
    EXPECT_FALSE(dialog->IsShown());
    EXPECT_EQ(LeftToRevive(), 0);

    TipAutoClose::Show(1, "title", [](int left) {
        if (left == 0) throw std::runtime_error("no text for that");
        return std::string("soon");
    });
    ExpectErrors(1);
    Step(2, 2);
    EXPECT_FALSE(dialog->IsShown());

    TipAutoClose::Show(30, "title", {});
    EXPECT_EQ(dialog->Note->text, "");
    Step(1.5);
    EXPECT_EQ(LeftToRevive(), 28);
    revive(0, 7);
    EXPECT_FALSE(dialog->IsShown());
    Step(1.5);  // the countdown has ended
    EXPECT_EQ(LeftToRevive(), 0);

    TipAutoClose::Show(30, "title", {});
    Panels().HideAllDialog();  // as when another panel is opened
    EXPECT_FALSE(dialog->IsShown());
    revive(0, 7);
    Step(1.5);
    EXPECT_EQ(LeftToRevive(), 0);

    for (const bool stays : {false, true}) {
        Panels().GetPanelConfig("TipAutoClose")->preload = stays;
        TipAutoClose::Show(30, "title", {});
        Step(1.5);
        EXPECT_EQ(LeftToRevive(), 28);
        Panels().Release();  // as when another map is loaded
        Step();
        EXPECT_EQ(LeftToRevive(), 0);
    }
}

TEST_F(Dialogs, AnAnswerMayOpenTheNextQuestion) {
    Start({"VRN_TipsDialog type = 2, templatePath = 'UI/Templates/Common/VRN_TipsDialog'"},
          "Common = {GetDoc = function(id) return 'doc' .. id end}");
    std::string answers;
    VRN_TipsDialog::SetTipsDialog("Go?", VRN_TipsDialog::Action([&] {
                                      answers += "ok ";
                                      VRN_TipsDialog::SetSimpleTipsDialog(
                                          "Gone.", VRN_TipsDialog::Action([&] { answers += "read "; }));
                                  }),
                                  {});
    auto* dialog = dynamic_cast<VRN_TipsDialog*>(Panels().GetDialog("VRN_TipsDialog"));
    ASSERT_TRUE(dialog);
    Step();
    EXPECT_EQ(dialog->mContextText->text, "Go?");
    EXPECT_EQ(dialog->mOKText->text, "doc2");
    EXPECT_EQ(dialog->mCancelText->text, "doc3");
    EXPECT_FALSE(dialog->mMidleButton->object()->Active());
    dialog->mOKButton->Click();
    EXPECT_TRUE(dialog->IsShown());
    EXPECT_EQ(dialog->mContextText->text, "Gone.");
    EXPECT_EQ(dialog->mMidleText->text, "doc2");
    EXPECT_FALSE(dialog->mOKButton->object()->Active());
    dialog->mMidleButton->Click();
    EXPECT_FALSE(dialog->IsShown());
    EXPECT_EQ(answers, "ok read ");
    EXPECT_TRUE(Panels().HasDialog());  // the dialog hid itself, and so the manager still lists it
    VRN_TipsDialog::SetTipsDialog("Sure?", "Yes", "No", {}, {});
    dialog->mCancelButton->Click();  // without an action it only hides the dialog
    EXPECT_FALSE(dialog->IsShown());
    VRN_TipsDialog::SetTipsDialog("Stay?", {}, VRN_TipsDialog::Action([&] { answers += "no"; }));
    dialog->mCancelButton->Click();
    EXPECT_EQ(answers, "ok read no");
}

// As soon as the first question closes, a script asks the next one in the same dialog.
TEST_F(Dialogs, AnAnswerBelongsToTheQuestionThatWasShown) {
    for (const char* file : {"UI/Templates/Common/UICommonTk.sceneobject", "Lua/Main/UICommonTk.lua"})
        ShipSample(file);
    Start({"UICommonTk type = 2, templatePath = 'UI/Templates/Common/UICommonTk', "
           "logicPath = 'Lua/Main/UICommonTk'"},
          R"(answers = ''
        function Ask(question)
            local function Answer(given) return function() answers = answers .. question .. given .. ' ' end end
            local dialog = MainPanelMgr.Instance:ShowDialog 'UICommonTk'
            dialog:GetEnvTable().logic:Ask('', question, Answer ' yes,', Answer ' no,', 'Yes', 'No')
        end
        CoreEntry.gEventMgr:AddListener(GameEvent.GE_UI_CLOSE, function()
            if answers == '' then Ask 'Delete the sword?' end
        end, false))");
    ScriptFn<void(std::string)>("Ask")("Buy a potion?");
    for (const char* button : {"Ok", "Cancel"})
        Panels().GetDialog("UICommonTk")->node()->DeepFindChild(button)->Get<engine::Button>()->Click();
    EXPECT_EQ(ScriptGlobals().GetOr<std::string>("answers"), "Buy a potion? yes, Delete the sword? no, ");
}

TEST_F(Dialogs, TipsCallTheScripts) {
    Start({}, R"(
        told = ''
        local function tell(name) return function(...)
            told = told .. name
            for i = 1, select('#', ...) do
                local value = select(i, ...)
                told = told .. ' ' .. (type(value) == 'function' and 'f' or tostring(value))
            end
            told = told .. '|'
        end end
        Common = {}
        for _, name in ipairs {'ShowTips', 'ShowNotice', 'ShowTipDlg', 'ShowTipSinginDlg', 'ShowSliderProgress',
                               'TipHeroModelShow', 'ReconnectSwitchLine'} do Common[name] = tell(name) end)");
    const auto action = [] {};
    UITips::ShowTips("a");
    UITips::ShowNotice("b", true, 3);
    UITips::ShowTipsDialog("t", "d", "ok", action, "no", action);
    UITips::ShowTipsDialog("t", "d", "ok", action, "", {});
    UITips::ShowTipSinginDlg("t", "d", action);
    UITips::ShowSliderProgress("t", 500, action);
    UITips::ShowUnHeroModelShow();
    UITips::ReconnectSwitchLine();  // does nothing, as the player isn't on a map
    EXPECT_EQ(ScriptGlobals().GetOr<std::string>("told"),
              "ShowTips a false 0|ShowNotice b false 3|ShowTipDlg t d f f ok no|ShowTipDlg t d f nil ok nil|"
              "ShowTipSinginDlg t d f|ShowSliderProgress t 500 f|TipHeroModelShow|");
    LuaMgr::DoString("Common = nil");
    UITips::ShowTips("nobody draws it");
}

TEST_F(Dialogs, TheGameMastersPanelShowsTheServersTime) {
    Start({"VRN_UIGM type = 2, templatePath = 'UI/Templates/Tools/VRN_UIGM'"},
          "ModelManager = {AuxModel = {iOpenServTime = 1700000000}}");
    setenv("TZ", "CST-8", 1);
    auto* panel = dynamic_cast<VRN_UIGM*>(Panels().Open("VRN_UIGM"));
    Step();
    panel->Btn_ServerOpenTime->Click();
    EXPECT_EQ(panel->ShowText->text, "\n服务器开服时间戳:1700000000 日期：2023-11-15 06:13:20");
    panel->inputField->SetText("give 5");
    panel->Bnt_Send->Click();
    EXPECT_TRUE(panel->ShowText->text.ends_with("\ngive 5"));
    for (int i = 0; i < 50; ++i) panel->Bnt_Send->Click();
    const float newest = panel->ShowText->Rebuild().back().position.y;
    EXPECT_GE(newest, -panel->ShowText->rect()->size().y / 2) << "below the output";
    panel->Btn_FPS->Click();
    panel->Btn_FPS->Click();
    EXPECT_EQ(CoreEntry::CoreRootObj()->GetAll<FpsCaculate>().size(), 1u);
    panel->Btn_Close->Click();
    Panels().Open("VRN_UIGM");
    EXPECT_EQ(panel->ShowText->text, "");
    unsetenv("TZ");
}

TEST_F(Dialogs, TheFrameRateIsReportedWhenItChanges) {
    std::vector<float> told;
    CoreEntry::gEventMgr()->AddListener(GE_FPS, EventMgr::EventFunction([&](GameEvent, EventArg event) {
                                            told.push_back(event->floatParameter);
                                        }));
    engine::NewObject("meter")->Add<VRN_UIFPS>();
    Step(2, 0.125);
    // The first value also counts the frame in which the measurement began.
    EXPECT_EQ(told, (std::vector{9.6f, 8.0f}));
    Step(2, 0.0625);
    EXPECT_EQ(told.back(), 16);
    LogMgr::GMSwitch = false;
    told.clear();
    Step(2, 0.1);
    EXPECT_TRUE(told.empty());
}

}  // namespace
