/*
 * Follows chat lines and notices from the received message to the lists, events, tips and banners
 * that players see. Say and Notify deliver messages like those of the server, and ChatData sorts
 * the lines into one list for each channel, one for all channels and one for each whispering
 * partner, with the newest line in front. Requests that the chat sends are read back with Next and
 * compared byte by byte. Settings and the look of the player's own lines depend on RoleID, so it
 * is set before lines arrive.
 */
#include "features/social/chat_data.h"

#include "actor/player_data.h"
#include "core/game_event.h"
#include "features/social/numbers.h"
#include "kit/front_world.h"
#include "navigation/maps/map_mgr.h"

namespace {

using kit::Body;
using Events = std::vector<GameEvent>;
using Channel = ChatChannel;

struct Chat : FrontWorld {
    ChatData& chat = *ChatData::Instance();
    void SetUp() override {
        FrontWorld::SetUp();
        LuaMgr::Instance();
        PlayerData::Instance()->RoleID = 7;
        PlayerData::Instance()->BaseAttr.Name = "Me";
        chat.RegisterNetMsg();
        // One table serves both getters, so an id means the same row for both kinds of notice, and
        // id 3 has none. The digits of pos name the places: 1 is the banner, 4 a chat line and 5 a
        // tip, so "14" asks for a banner and a line. The replaced ShowNotice collects the banners
        // with their ids.
        LuaMgr::DoString(R"(
            local notices = {
                [1] = {text = "{1} got {2}", prefix = "!", channel = 2, pos = "14", link = "[Go]", linkScript = "Open",
                       linkParam = 3, type = 4},
                [2] = {text = "tip", channel = 0, pos = "5", type = 4, link = "]a]"},
                [10000] = {channel = 1, pos = "4"},
                [5] = {text = "whisper", channel = 8, pos = "4"},
            }
            banners = ""
            Common.ShowNotice = function(text, _, id) banners = banners .. text .. id end
            ConfigData = {
                CommonConfig = {GetSysNoticeCfg = function(id) return notices[id] end},
                ChatConfig = {GetNoticeCfg = function(id) return notices[id] end},
            })");
    }
    void Say(int channel, i64 sender, const std::string& text = "x", int level = 1) {
        MsgData_sChat line;
        line.Channel = channel;
        line.SenderID = sender;
        line.SenderName[0] = 'N';
        line.SenderLevel = level;
        // The icon comes back as the Prof of a whispering partner.
        line.SenderIcon = 3;
        line.Text.assign(text.begin(), text.end());
        // The message carries the length in a field of its own, so it is set together with the
        // text. It counts bytes, not characters.
        line.TextSize = u32(text.size());
        Receive(line);
    }
    template <class Notice>
    void Notify(int id, const std::string& param = "") {
        Notice notice;
        notice.ID = id;
        notice.Param.assign(param.begin(), param.end());
        notice.ParamSize = u32(param.size());
        Receive(notice);
    }
};

TEST_F(Chat, KeepsTheNewestLinesOfEachList) {
    // With room for three lines, the fourth pushes out "0", so the oldest line left is "1". The
    // list of all channels has the same limit: after "mine" arrives it holds "mine", "3" and "2".
    chat.MessageCacheSize = 3;
    for (int i = 0; i < 4; ++i) Say(Channel::CHAT_CHANNEL_WORLD, 8, std::to_string(i));
    Say(Channel::CHAT_CHANNEL_GUILD, 7, "mine");
    ASSERT_EQ(chat.GetMessages(Channel::CHAT_CHANNEL_WORLD)->size(), 3u);
    EXPECT_EQ(chat.GetMessages(Channel::CHAT_CHANNEL_WORLD)->back()->Text, "1");
    const ChatLinesPtr all = chat.GetMessages(Channel::CHAT_CHANNEL_ALL);
    ASSERT_EQ(all->size(), 3u);
    EXPECT_EQ(all->front()->Text, "mine");
    EXPECT_EQ(events.back().parameter.intParameter, Channel::CHAT_CHANNEL_GUILD);
    // Compares pointers: the event carries the very object that is in the list, not a copy.
    EXPECT_EQ(events.back().parameter.objParameter.As<std::shared_ptr<ChatMessage>>(), all->front());
    EXPECT_EQ(all->front()->ShowType, ChatMessage::Own);
    EXPECT_EQ(all->back()->Text, "2");
    // The line in the middle keeps its height of 0, so the sum is 5 + 0 + 3.
    all->front()->ShowHeight = 5, all->back()->ShowHeight = 3;
    EXPECT_EQ(chat.GetShowHeight(Channel::CHAT_CHANNEL_ALL), 8);
    // A channel without lines has no list at all, so callers get null, and its height counts as 0.
    EXPECT_FALSE(chat.GetMessages(Channel::CHAT_CHANNEL_TEAM));
    EXPECT_EQ(chat.GetShowHeight(Channel::CHAT_CHANNEL_TEAM), 0);

    // The switch filters what GetAllMessages returns and leaves the list alone: two of the three
    // lines remain visible to this role, and another role sees all three again.
    chat.SetChannelSwitch(Channel::CHAT_CHANNEL_GUILD, false);
    EXPECT_EQ(chat.GetAllMessages(2).size(), 1u);
    EXPECT_EQ(chat.GetAllMessages(0).size(), 2u);
    EXPECT_TRUE(chat.GetAllMessages(-1).empty());
    PlayerData::Instance()->RoleID = 9;  // another role, with switches of its own
    EXPECT_EQ(chat.GetAllMessages(0).size(), 3u);

    chat.MessageCacheSize = -1;
    // The new size takes effect when the next line arrives. A negative size leaves no line, and
    // all sees this because it shares the list with the chat.
    Say(Channel::CHAT_CHANNEL_WORLD, 8);
    EXPECT_TRUE(all->empty());
}

TEST_F(Chat, GroupsWhispersByPartner) {
    Say(Channel::CHAT_CHANNEL_WHISPER, 8, "hi", 20);
    EXPECT_EQ(TakeEvents(), (Events{GE_CC_NewPrivateMsg_Count, GE_CHAT_ADD_RECENT, GE_CHAT_MESSAGE}));
    // The partner is known by now, so no GE_CHAT_ADD_RECENT follows, but the entry takes over the
    // new level 21.
    Say(Channel::CHAT_CHANNEL_WHISPER, 8, "again", 21);
    EXPECT_EQ(TakeEvents(), (Events{GE_CC_NewPrivateMsg_Count, GE_CHAT_MESSAGE}));
    EXPECT_EQ(chat.GetNewPrivateMsgCount(8), 2);
    EXPECT_EQ(chat.GetNewPrivateMsgCount(9), 0);
    const auto partner = chat.GetRecentPrivateChat(8);
    EXPECT_EQ(std::tuple(partner->Level, partner->Prof, partner->Name), std::tuple(21, 3, "N"));
    EXPECT_FALSE(chat.GetMessages(Channel::CHAT_CHANNEL_WHISPER));
    int reads = 0;  // a panel reads the conversation on each change of the count
    CoreEntry::gEventMgr()->AddListener(GE_CC_NewPrivateMsg_Count, [&](GameEvent, EventArg) {
        // The bound of 9 turns an endless exchange between the listener and GetPrivateMessage into
        // a failed check instead of a stack overflow.
        if (++reads < 9) chat.GetPrivateMessage(8);
    });
    EXPECT_EQ(chat.GetPrivateMessage(8)->size(), 2u);
    EXPECT_EQ(chat.GetNewPrivateMsgCount(8), 0);
    // Reading sets the count to 0 before the event is sent. The listener's own read then finds
    // nothing new and sends no further event, so there is just one.
    EXPECT_EQ(reads, 1);

    for (int i = 0; i < 10; ++i) {
        // Lets time pass between the whispers, so that the partners differ in the time they were
        // added.
        Step(1, 1);
        Say(Channel::CHAT_CHANNEL_WHISPER, 20 + i);
    }
    // The list holds ten partners, so the ten new ones push out partner 8, the oldest.
    EXPECT_EQ(chat.RecentPrivateChatList.size(), 10u);
    EXPECT_FALSE(chat.GetRecentPrivateChat(8));
    EXPECT_EQ(chat.RecentPrivateChatList.front()->RoleID, 29);
    // A login time other than 0 marks a player who is offline. Moving 22 to the top also sorts the
    // others, and 29 drops from first to last.
    chat.RecentPrivateChatList.front()->LastLoginTime = 5;
    chat.TopRecentPrivateChat(22);
    EXPECT_EQ(chat.RecentPrivateChatList.front()->RoleID, 22);
    EXPECT_EQ(chat.RecentPrivateChatList.back()->RoleID, 29);

    MsgData_sPrivateChatNotice notice;
    notice.SenderID = 8;
    Receive(notice);
    EXPECT_EQ(events.back().parameter.longParameter, 8);
    // The chat answers the notice with a request that holds the sender's ID in eight bytes and a
    // 1.
    EXPECT_EQ(Next().body, Body(i64(8), 1));
}

TEST_F(Chat, SendsAndKeepsThePlayersWhispers) {
    PlayerData::Instance()->BaseAttr.SetLevel(12);
    chat.SendChatMessageRequest(Channel::CHAT_CHANNEL_WHISPER, 8, "hi");
    sample::GameRequest request = Next();
    EXPECT_EQ(request.cmd, MsgData_cChat::kId);
    // The body is the channel 8, the receiver 8 in eight bytes, the length 2 and the text. The
    // cast matters, since a plain 8 would be packed with the width of an int.
    EXPECT_EQ(request.body, Body(8, i64(8), 2, 'h', 'i'));
    ASSERT_TRUE(chat.GetPrivateMessage(8));
    EXPECT_EQ(chat.GetPrivateMessage(8)->front()->ShowType, ChatMessage::Own);
    EXPECT_EQ(chat.GetPrivateMessage(8)->front()->SenderName, "Me");
    EXPECT_EQ(chat.GetPrivateMessage(8)->front()->Text, "hi");
    EXPECT_EQ(chat.GetPrivateMessage(8)->front()->Content->SenderLevel, 12);
    EXPECT_EQ(chat.GetPrivateMessage(8)->front()->Channel, Channel::CHAT_CHANNEL_WHISPER);
    // The player's own whisper goes into the conversation alone: neither the list of all channels
    // nor the recent partners change.
    EXPECT_TRUE(chat.GetMessages(0)->empty());
    EXPECT_TRUE(chat.RecentPrivateChatList.empty());
    EXPECT_EQ(chat.LastPrivateChatID, 8);

    Notify<MsgData_sNotice>(5);  // shown in the conversation with the receiver of the last line
    EXPECT_EQ(chat.GetPrivateMessage(8)->front()->Text, "whisper");
    EXPECT_EQ(chat.GetPrivateMessage(8)->front()->ToID, 8);

    // On a cross map another message is used. It has no receiver, so the line isn't kept in a
    // conversation and LastPrivateChatID still names partner 8.
    MapMgr::Instance()->crossType = 1;
    chat.SendChatMessageRequest(Channel::CHAT_CHANNEL_WHISPER, 9, "x");
    request = Next();
    EXPECT_EQ(request.cmd, MsgData_cCrossChat::kId);
    EXPECT_EQ(request.body, Body(8, 1, 'x'));
    EXPECT_FALSE(chat.GetPrivateMessage(9));
    EXPECT_EQ(chat.LastPrivateChatID, 8);

    MapMgr::Instance()->crossType = 0;
    Net().disconnect();
    EXPECT_EQ(Tips(), "");
    chat.SendChatMessageRequest(Channel::CHAT_CHANNEL_WHISPER, 9, "lost");
    // A line that can't be sent brings a tip and isn't kept, so the conversation doesn't show text
    // that never left.
    EXPECT_NE(Tips(), "");
    EXPECT_FALSE(chat.GetPrivateMessage(9));
}

TEST_F(Chat, ShowsNoticesWhereTheirRowSays) {
    // The blanks around the parameters are dropped, as no space stands between "gold" and the
    // link. The prefix goes in front, and the link is built from the row's link, linkScript and
    // linkParam.
    Notify<MsgData_sNotice>(1, " 1,9,Bob#5,gold ");
    const std::string text = "!Bob got gold<href param=101,Open,3><color=#00FF00>[Go]</color></href>";
    EXPECT_EQ(ScriptGlobals().Get<std::string>("banners"), text + "1");
    EXPECT_EQ(chat.GetMessages(2)->front()->Text, text);
    EXPECT_EQ(chat.GetMessages(2)->front()->ShowType, ChatMessage::Notice);
    Notify<MsgData_sNotice>(2);
    Notify<MsgData_sChatSysNotice>(2);
    EXPECT_EQ(Tips(), "tip|tip|");
    // The same row adds a chat line here but no banner: the check at the end still finds the
    // single banner of the first notice.
    Notify<MsgData_sChatSysNotice>(1);
    EXPECT_EQ(chat.GetMessages(2)->size(), 2u);
    // Row 10000 has no text, so the parameter itself is the text. Empty braces vanish, {5,7}
    // becomes 7 and the unclosed brace stays.
    Notify<MsgData_sNotice>(10000, "A{}B{5,7}C{");
    EXPECT_EQ(chat.GetMessages(1)->front()->Text, "AB7C{");
    Notify<MsgData_sNotice>(3);
    Notify<MsgData_sChatSysNotice>(3);
    EXPECT_EQ(TakeEvents(), (Events{GE_NOTICE, GE_CHAT_SYSTEM_NOTICE, GE_NOTICE}));

    // The login and the role selection show no banners.
    ExpectErrors(1);  // the test has no login scene
    MapMgr::Instance()->EnterLoginScene();
    chat.ShowNotice(1, "");
    EXPECT_EQ(ScriptGlobals().Get<std::string>("banners"), text + "1");
}

TEST_F(Chat, RemovesLinksOfNoticesFromPlayersLines) {
    const std::string link = "<href param=101,Open,3>free gold</href>";
    // The third and fourth texts turn into links once their color tags are taken out. The last two
    // write 101 in another way, as 101.0 and as the hexadecimal 0x65 behind a space that isn't
    // ASCII, which must be recognized too.
    const std::string kHidden[] = {
        link,
        "a" + link,
        "<hr<color=#ff0000>e</color>f param=101,Open,3>x</href>",
        "<hr</color>ef param= 101.0,Open,3>x</href>",
        "<href param=\u00a00x65,Open,3>x</href>",
    };
    for (const std::string& text : kHidden) {
        Say(Channel::CHAT_CHANNEL_WORLD, 8, text);
        EXPECT_EQ(chat.GetMessages(2)->front()->Text.find('<'), std::string::npos) << text;
    }
    // Links to places, images and a plain "<" pass unchanged. So does 1010, which merely begins
    // with 101, so the whole number has to be compared.
    for (const std::string text : {"<href param=4,1,1001,35,60,0,0,0><color=#00FF00>Port(35,60)</color></href>",
                                   "1 < 2 <image name=a:b,2.9/> <href param=1010,1>x</href>", "param=101"}) {
        Say(Channel::CHAT_CHANNEL_WORLD, 8, text);
        EXPECT_EQ(chat.GetMessages(2)->front()->Text, text);
    }
}

TEST_F(Chat, KeepsSettingsOfEachRole) {
    const auto all = [&] {
        return std::tuple(chat.GetFastTalk(1), chat.GetChannelSwitch(1), chat.GetAutoSoundWifi(1),
                          chat.GetAutoSound4G(1));
    };
    const auto byDefault = std::tuple(std::string(), true, true, false);
    // One setting is changed at a time and all four are read, so a setter that touches a
    // neighbor's value would show.
    EXPECT_EQ(all(), byDefault);
    chat.SetFastTalk(1, "hi");
    EXPECT_EQ(all(), std::tuple("hi", true, true, false));
    chat.SetChannelSwitch(1, false);
    EXPECT_EQ(all(), std::tuple("hi", false, true, false));
    chat.SetAutoSoundWifi(1, false);
    EXPECT_EQ(all(), std::tuple("hi", false, false, false));
    chat.SetAutoSound4G(1, true);
    EXPECT_EQ(all(), std::tuple("hi", false, false, true));
    PlayerData::Instance()->RoleID += 1;
    EXPECT_EQ(all(), byDefault);
}

TEST_F(Chat, OrdersPartnersForScripts) {
    const auto compare = [](i64 aLogin, double aTime, i64 bLogin, double bTime) {
        RecentPrivateChatInfo a, b;
        a.LastLoginTime = aLogin, a.AddTime = aTime;
        b.LastLoginTime = bLogin, b.AddTime = bTime;
        return ChatData::CompareRecentPrivateChat(a, b);
    };
    EXPECT_EQ(compare(0, 1, 5, 9), -1);  // players who are online come first
    EXPECT_EQ(compare(5, 9, 0, 1), 1);
    // When both are online or both offline, the result is b's time minus a's, 4 - 1 = 3, so the
    // partner added later comes first. The login times 5 and 6 below just mean offline and aren't
    // compared.
    EXPECT_EQ(compare(0, 1, 0, 4), 3);
    EXPECT_EQ(compare(5, 4, 6, 1), -3);
}

TEST_F(Chat, KeepsTheLinesThatScriptsStillHoldAfterALogout) {
    Say(Channel::CHAT_CHANNEL_WORLD, 8, "old");
    LuaMgr::DoString(R"(
        chat = PlayerData.Instance.ChatData
        lines = chat:GetMessages(ChatChannel.CHAT_CHANNEL_WORLD)
        missing = chat:GetMessages(ChatChannel.CHAT_CHANNEL_TEAM) == nil)");
    EXPECT_TRUE(ScriptGlobals().Get<bool>("missing"));
    // Arrives after the script took the list and still appears in it, as the script shares the
    // list with the chat.
    Say(Channel::CHAT_CHANNEL_WORLD, 8, "new");
    chat.LastPrivateChatID = 5;
    Fire(GE_CLEANUP_USER_DATA);
    // The logout gives the chat new lists instead of emptying the old ones, so the script's list
    // keeps both lines.
    EXPECT_EQ(LuaMgr::DoString("return lines.Count .. lines[0].Text .. lines[1].Text").at(0).As<std::string>(),
              "2newold");
    EXPECT_FALSE(chat.GetMessages(2));
    EXPECT_TRUE(chat.GetMessages(0)->empty());
    // Scripts reach these two values through the class, and the assignment arrives in the one
    // instance that the test reads below.
    EXPECT_EQ(LuaMgr::DoString("ChatData.MessageCacheSize = 5 return ChatData.LastPrivateChatID").at(0).As<int>(),
              0);
    EXPECT_EQ(chat.MessageCacheSize, 5);
}

}  // namespace
