#pragma once
#include <map>
#include <string>
#include <vector>

#include "core/event_mgr.h"
#include "features/fields.h"
#include "messages/chat.h"

// One line of the chat.
class ChatMessage : public engine::Shared {
public:
    enum { Notice = 1, Others = 2, Own = 3 };

    explicit ChatMessage(const std::shared_ptr<MsgData_sChat>& content);  // as the server sent it
    ChatMessage(int showType, int channel, const std::string& text, int cfgId = 0);

    std::shared_ptr<MsgData_sChat> Content;  // null for notices
    float ShowHeight = 0;                    // in the chat's view; the scripts measure it
    int ShowType = 0;
    i64 SenderID = 0;
    i64 ToID = 0;  // of a notice among whispers: whose conversation it is in
    std::string SenderName;
    std::string Text;  // with markup
    int CfgId = 0;
    int Channel = 0;  // ChatChannel
    int SenderVIP() const { return Content ? Content->SenderVIP : 0; }
};

// With whom the player whispered lately. AddTime: in real time; LastLoginTime: 0 for online, only the scripts
// write it.
struct RecentPrivateChatInfo : engine::Shared {
    FIELDS((RoleID, i64), (Prof, i32), (Name, std::string), (GuildName, std::string), (AddTime, f32), (Level, i32),
           (LastLoginTime, i64))
};

// Scripts may hold a list longer than the model does.
using ChatLines = std::vector<std::shared_ptr<ChatMessage>>;
using ChatLinesPtr = std::shared_ptr<ChatLines>;

struct ChatState {
    // The newest line first. Each filed line is in `all`, and in one of the others.
    ChatLinesPtr all = std::make_shared<ChatLines>();
    std::map<int, ChatLinesPtr> channels;
    std::map<i64, ChatLinesPtr> conversations;                                  // by the partner's role id
    std::map<i64, int> unread;                                                  // of them
    std::vector<std::shared_ptr<RecentPrivateChatInfo>> RecentPrivateChatList;  // at most 10
    i64 LastPrivateChatID = 0;                                                  // to whom the last line went
};

// What was said in the chat, and the player's settings for it.
class ChatData : public engine::Object, public ChatState {
public:
    static ChatData* Instance();  // the one of PlayerData

    int MessageCacheSize = 100;  // the most lines of each list
    static constexpr int SpecialNoticeID = 10000;

    void RegisterNetMsg();

    ChatLinesPtr GetMessages(int channel) const;  // null: nobody has said anything there
    float GetShowHeight(int channel) const;
    ChatLines GetAllMessages(int num) const;  // among the newest ones, those of channels that are on; 0: all
    ChatLinesPtr GetPrivateMessage(i64 id);   // these are read now
    int GetNewPrivateMsgCount(i64 id) const;
    void ClearNewPrivateMsgCount(i64 id);
    std::shared_ptr<RecentPrivateChatInfo> GetRecentPrivateChat(i64 id) const;
    void AddRecentPrivateChat(i64 id, int prof, const std::string& name, int level);
    void TopRecentPrivateChat(i64 id);
    // Below 0 when `a` stands first.
    static int CompareRecentPrivateChat(const RecentPrivateChatInfo& a, const RecentPrivateChatInfo& b);

    // Kept by the phone for each role.
    std::string GetFastTalk(int index) const;
    void SetFastTalk(int index, const std::string& msg);
    bool GetChannelSwitch(int id) const;
    void SetChannelSwitch(int id, bool on);
    bool GetAutoSoundWifi(int id) const;
    void SetAutoSoundWifi(int id, bool on);
    bool GetAutoSound4G(int id) const;
    void SetAutoSound4G(int id, bool on);

    void SendChatMessageRequest(int channel, i64 toid, const std::string& msg);

    void ShowSystemNotice(int id, const std::string& param);
    void ShowNotice(int id, const std::string& param);

    void OnChatMessage(const std::shared_ptr<MsgData_sChat>& msg);
    void OnPrivateChatMessage(const MsgData_sPrivateChatNotice& notice);
    void OnSystemNotice(const MsgData_sChatSysNotice& notice);
    void OnNotice(const MsgData_sNotice& notice);

    static void TriggerEventMessage(const std::shared_ptr<ChatMessage>& msg);
    static void TriggerEventPrivateMessage(i64 sender);
    static void TriggerEventAddRecent();
    static void TriggerEventSystemNotice(const std::shared_ptr<ChatMessage>& msg);
    static void TriggerEventNotice(const std::shared_ptr<ChatMessage>& msg);

    static void Describe(engine::Class<ChatData>& c);

private:
    void AddMessage(const std::shared_ptr<ChatMessage>& chat);
    ChatLinesPtr FileWhisper(const ChatMessage& chat);
    void Insert(ChatLines& lines, const std::shared_ptr<ChatMessage>& chat) const;
    void AddNewPrivateMsgCount(i64 id);
    void SortRecent();
    void Forget() { static_cast<ChatState&>(*this) = {}; }

    Listeners events_;
};
