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

    explicit ChatMessage(const std::shared_ptr<MsgData_sChat>& content);  // a line from the server
    ChatMessage(int showType, int channel, const std::string& text, int cfgId = 0);

    std::shared_ptr<MsgData_sChat> Content;  // null for notices
    float ShowHeight = 0;                    // in the chat view; set by scripts
    int ShowType = 0;
    i64 SenderID = 0;
    i64 ToID = 0;  // for a notice in a private conversation: the partner's role id
    std::string SenderName;
    std::string Text;  // with markup
    int CfgId = 0;
    int Channel = 0;  // ChatChannel
    int SenderVIP() const { return Content ? Content->SenderVIP : 0; }
};

// A player with whom the local player whispered lately. AddTime: when, in real time. LastLoginTime: 0 while
// online; only scripts set it.
struct RecentPrivateChatInfo : engine::Shared {
    FIELDS((RoleID, i64), (Prof, i32), (Name, std::string), (GuildName, std::string), (AddTime, f32), (Level, i32),
           (LastLoginTime, i64))
};

// Shared, because scripts may keep a list that the model has dropped.
using ChatLines = std::vector<std::shared_ptr<ChatMessage>>;
using ChatLinesPtr = std::shared_ptr<ChatLines>;

struct ChatState {
    // All lists begin with the newest line. Most lines are in `all` and in one of the other lists.
    ChatLinesPtr all = std::make_shared<ChatLines>();
    std::map<int, ChatLinesPtr> channels;
    std::map<i64, ChatLinesPtr> conversations;  // by the partner's role id
    std::map<i64, int> unread;                  // number of unread lines, by the partner's role id
    std::vector<std::shared_ptr<RecentPrivateChatInfo>> RecentPrivateChatList;  // at most 10
    i64 LastPrivateChatID = 0;  // receiver of the last line that the player sent
};

// The chat's lines, and the player's settings for the chat.
class ChatData : public engine::Object, public ChatState {
public:
    static ChatData* Instance();  // the instance of PlayerData

    int MessageCacheSize = 100;  // maximum number of lines in each list
    static constexpr int SpecialNoticeID = 10000;

    void RegisterNetMsg();

    ChatLinesPtr GetMessages(int channel) const;  // null while a single channel has no lines
    float GetShowHeight(int channel) const;
    // Returns those of the newest `num` lines (0: all lines) whose channel is switched on.
    ChatLines GetAllMessages(int num) const;
    ChatLinesPtr GetPrivateMessage(i64 id);  // marks the lines as read
    int GetNewPrivateMsgCount(i64 id) const;
    void ClearNewPrivateMsgCount(i64 id);
    std::shared_ptr<RecentPrivateChatInfo> GetRecentPrivateChat(i64 id) const;
    void AddRecentPrivateChat(i64 id, int prof, const std::string& name, int level);
    void TopRecentPrivateChat(i64 id);
    // Negative when `a` comes first: online partners, then the latest whisper.
    static int CompareRecentPrivateChat(const RecentPrivateChatInfo& a, const RecentPrivateChatInfo& b);

    // Settings, stored on the device for each role.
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
