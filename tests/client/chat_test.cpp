// What players read: the chat, announcements and their list of friends.
#include "client/company.h"
#include "core/ui_tips.h"
#include "features/social/chat_data.h"
#include "features/social/friend_data.h"
#include "features/social/numbers.h"
#include "messages/friends.h"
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
