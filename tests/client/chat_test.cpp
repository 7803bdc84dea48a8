// What players read: the chat, announcements and their list of friends.
#include "client/company.h"
#include "core/ui_tips.h"
#include "engine/interface/widgets.h"
#include "features/social/chat_data.h"
#include "features/social/friend_data.h"
#include "features/social/numbers.h"
#include "messages/friends.h"
#include "net/manager.h"
#include "script/lua_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {

TEST_F(Company, ReadsWhatOperatorsAnnounce) {
    const std::string text = "All get a {2,10001}";
    MsgData_sNotice notice;
    notice.ID = ChatData::SpecialNoticeID;
    notice.Param.assign(text.begin(), text.end());
    notice.ParamSize = u32(text.size());
    for (const auto& [places, panel] : {std::pair("14", "UINotice"), {"5", "UIHint"}}) {
        LuaMgr::DoString(engine::Format("ConfigData.Table 't_notice'[10000].pos = '{0}'", places));
        Tell(notice);
        EXPECT_TRUE(Until([&] { return NoteOn(panel) == "All get a Small potion"; }, 2)) << places;
        EXPECT_TRUE(Until([&] { return NoteOn(panel).empty(); }, 5));
    }
}

// Neither tips nor other panels, loads or further announcements hide an announcement too early.
TEST_F(Company, HasTimeToReadEachAnnouncement) {
    std::map<std::string, int> frames;  // by the announcement that they show
    const auto watch = [&](double seconds) {
        for (; seconds > 0; seconds -= 0.05) {
            Wait(0.05);
            ++frames[NoteOn("UINotice")];
        }
    };
    UITips::ShowNotice("closes", false, 0);
    watch(0.3);
    UITips::ShowTips("a tip");
    watch(0.3);
    MainPanelMgr::Instance()->HideAllDialog();  // opening another panel does the same
    watch(0.3);
    SendToTheOtherMap();
    watch(5);
    EXPECT_NEAR(frames["closes"], 60, 5);
    for (const char* text : {"a", "b", "c", "d"}) UITips::ShowNotice(text, false, 0);
    LuaMgr::DoString("ModelManager:Reset()");  // the player takes another role
    watch(8);
    for (const auto& [text, expected] : {std::pair("a", 20), {"b", 20}, {"c", 30}, {"d", 60}})
        EXPECT_NEAR(frames[text], expected, 3) << text;
    EXPECT_EQ(NoteOn("UINotice"), "");

    UITips::ShowNotice(
        "The server closes in 5 minutes for an update. Please leave all dungeons before, or you lose "
        "what you have found in them. We are back tomorrow morning",
        false, 0);
    Wait(0.1);
    const engine::Node* strip = MainPanelMgr::Instance()->GetPanel("UINotice")->node()->Child("Strip");
    EXPECT_LT(strip->Child("Note")->Get<engine::Text>()->preferredHeight(), strip->AsRect()->size().y);
}

// The time to show a line must only grow with its length, or one player could stop the game of all others.
TEST_F(Company, ReadsStrangeChatQuickly) {
    const auto repeat = [](std::string_view part, int count) {
        std::string text;
        for (int i = 0; i < count; ++i) text += part;
        return text;
    };
    for (const std::string& text :
         {"<" + repeat("a", 20'000), repeat("<image name=", 300), "<href param=101>" + repeat("<", 60'000)}) {
        MsgData_sChat line;
        line.SenderID = kOther;
        line.Channel = ChatChannel::CHAT_CHANNEL_WORLD;
        line.Text.assign(text.begin(), text.end());
        line.TextSize = u32(text.size());
        for (int i = 0; i < 10; ++i) Tell(line);
        const double begin = ThreadSeconds();
        Wait(1);
        MainPanelMgr::Instance()->ShowPanel("UIRole");
        Wait(0.5);
        MainPanelMgr::Instance()->ShowPanel("UIMain");
        EXPECT_LT(ThreadSeconds() - begin, 3) << text.substr(0, 20);
    }
}

// The server refuses one line, and changes the next one. It repeats another one only after the reconnect, and
// never gets the last ones.
TEST_F(Company, GetsBackWhatNobodyHasRead) {
    ASSERT_TRUE(Until([] { return MainPanelMgr::Instance()->IsShow("UIMain"); }, 5));
    const engine::Node& chat = *MainPanelMgr::Instance()->GetPanel("UIMain")->node()->Child("ChatInfoHolder");
    auto& field = *chat.Child("Say")->Get<engine::InputField>();
    const auto say = [&](const char* line) {
        field.SetText(line);
        chat.Child("Send")->Get<engine::Button>()->Click();
        EXPECT_EQ(field.text(), "");
    };
    const auto shows = [&](const char* line) { return Until([&] { return field.text() == line; }, 2); };
    world.server.HandleNext(MsgData_cChat::kId, [](const sample::GameRequest&) {});
    say("refused");
    Wait(0.1);
    world.server.HandleNext(MsgData_cChat::kId, [&](const sample::GameRequest&) {
        MsgData_sChat masked;
        masked.SenderID = Me().id;
        masked.Text = {'*', '*', '*'};
        masked.TextSize = 3;
        Tell(masked);
    });
    say("bad");
    EXPECT_TRUE(Until([] { return IsInChat("***"); }, 2));
    world.server.Disturb([isDue = std::make_shared<std::atomic<bool>>(true)](i16 cmd) {
        using Fate = sample::GameServer::Fate;
        return cmd == MsgData_sChat::kId && isDue->exchange(false) ? Fate::EndsTheLink : Fate::Arrives;
    });
    say("I am at (1001,45,14)");
    ASSERT_TRUE(Until([&] { return world.server.Count(MsgData_cChat::kId) == 3; }, 2));
    LuaMgr::DoString("ModelManager.Chat.Say 'by a script'");
    say("unwanted");
    say("lost");
    ASSERT_TRUE(Until([] { return !CoreEntry::netMgr()->IsNetConnectted(); }, 60)) << Lines();
    EXPECT_TRUE(shows("I am at (1001,45,14)"));
    field.SetText("I am at (1001,45,14). And you?");
    EXPECT_TRUE(Until([] { return IsInChat("I am at "); }, 30)) << Lines();
    EXPECT_EQ(field.text(), ". And you?");
    field.SetText("");
    EXPECT_TRUE(shows("unwanted"));
    field.SetText("");  // the player deletes it
    EXPECT_TRUE(shows("lost"));
    say("lost");
    EXPECT_TRUE(Until([] { return IsInChat("lost"); }, 2));
    Wait(1);
    EXPECT_EQ(field.text(), "");
    ExpectErrorsOfLostLinks();
}

TEST_F(Company, MayHaveHundredsOfFriends) {
    MsgData_sRelationList list;
    for (i64 id = 1; id <= 800; ++id) {
        list.RelationList.push_back(std::make_shared<MsgData_sRelationVO>());
        list.RelationList.back()->RoleID = id;
        list.RelationList.back()->RelationFlag = 1;
        ++list.RelationCount;
    }
    Tell(list);
    const auto& friends = PlayerData::Instance()->FriendData();
    EXPECT_TRUE(
        Until([&] { return friends.GetRelationList(RelationType::RELATION_TYPE_FRIEND).size() == 800; }, 5));
}

}  // namespace
