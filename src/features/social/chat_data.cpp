/*
 * Keeps the chat lines of the local player and tells listeners about changes. Received chat and
 * notices become ChatMessage objects, which AddMessage puts into `all` and into the list of their
 * channel or whisper partner, before the event for the line is fired. Sent text goes through
 * chat_markup first, and the player's own whispers are filed right after sending. The lists,
 * unread counts and recent partners form ChatState, which is dropped as a whole when user data is
 * cleaned up. Settings go through PlayerUtil instead and aren't part of that state.
 */
#include "features/social/chat_data.h"

#include "actor/player_data.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/ui_tips.h"
#include "core/ui_util.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "features/model.h"
#include "features/social/chat_markup.h"
#include "features/social/numbers.h"
#include "handlers/ask.h"
#include "handlers/player_util.h"
#include "navigation/maps/map_mgr.h"
#include "script/config/config_data_mgr.h"
#include "script/localize_document.h"

namespace {

constexpr std::size_t kMostRecent = 10;

float Now() { return float(engine::Clock::RealTime()); }

// For code that is about to add a line: creates the list on first use. Code that only reads uses
// `LinesIfAny`, so that looking at a channel doesn't leave an empty list behind.
template <class T>
ChatLinesPtr Lines(std::map<T, ChatLinesPtr>& lists, T key) {
    ChatLinesPtr& lines = lists[key];
    if (!lines) lines = std::make_shared<ChatLines>();
    return lines;
}

template <class T>
ChatLinesPtr LinesIfAny(const std::map<T, ChatLinesPtr>& lists, T key) {
    const auto found = lists.find(key);
    return found == lists.end() ? nullptr : found->second;
}

// The channel is passed beside the line, so a listener can pick its channels without looking into
// the object.
void TellLine(GameEvent event, const std::shared_ptr<ChatMessage>& msg) {
    Fire(event, [&](EventParameter& p) {
        p.intParameter = msg->Channel;
        p.objParameter = msg;
    });
}

std::string NoticeParameter(std::span<const u8> bytes) {
    return std::string(engine::Trim(UiUtil::GetNetString(bytes)));
}

}  // namespace

// The sender's id decides whether the line counts as the player's own. The name loses all markup,
// while the text keeps its markup unless it holds a link of a notice. `Content` keeps the message
// alive, because FileWhisper and SenderVIP read from it later.
ChatMessage::ChatMessage(const std::shared_ptr<MsgData_sChat>& content)
    : Content(content),
      ShowType(content->SenderID == PlayerData::Instance()->RoleID ? Own : Others),
      SenderID(content->SenderID),
      SenderName(chat_markup::PlainName(UiUtil::GetNetString(content->SenderName))),
      Text(chat_markup::WithoutScriptLinks(UiUtil::GetNetString(content->Text))),
      Channel(content->Channel) {}

ChatMessage::ChatMessage(int showType, int channel, const std::string& text, int)
    : ShowType(showType), Text(text), Channel(channel) {
    // A notice has no sender, so one in the whisper channel belongs to the partner to whom the
    // player wrote last. FileWhisper chooses the same id.
    if (channel == ChatChannel::CHAT_CHANNEL_WHISPER) ToID = ChatData::Instance()->LastPrivateChatID;
}

void ChatData::RegisterNetMsg() {
    // Forget replaces the whole ChatState. Lists that scripts still hold stay valid, but get no
    // further lines. MessageCacheSize lies outside ChatState and keeps its value.
    events_.On(GE_CLEANUP_USER_DATA, this, &ChatData::Forget);
    using C = ChatData;
    CoreEntry::netMgr()->bind(this, &C::OnChatMessage, &C::OnPrivateChatMessage, &C::OnSystemNotice, &C::OnNotice);
}

// ---- chat lines

ChatLinesPtr ChatData::GetMessages(int channel) const {
    return channel == ChatChannel::CHAT_CHANNEL_ALL ? all : LinesIfAny(channels, channel);
}

float ChatData::GetShowHeight(int channel) const {
    float height = 0;
    // The list is null while a channel has no lines, and the height is then 0. A line whose height
    // hasn't been set yet adds 0: heights of 20, 0 and 35 give 55.
    if (const ChatLinesPtr lines = GetMessages(channel))
        for (const auto& line : *lines) height += line ? line->ShowHeight : 0;
    return height;
}

ChatLines ChatData::GetAllMessages(int num) const {
    ChatLines shown;
    // With 30 lines, a `num` of 10 looks at 10 lines, 0 at all 30, and a negative one at none. The
    // limit applies before the channel switches: if 4 of the 10 lines are in a channel that is
    // off, 6 are returned.
    const std::size_t count = num == 0 ? all->size() : std::min(all->size(), std::size_t(std::max(num, 0)));
    for (std::size_t i = 0; i < count; ++i)
        if (const auto& line = (*all)[i]; line && GetChannelSwitch(line->Channel)) shown.push_back(line);
    return shown;
}

void ChatData::Insert(ChatLines& lines, const std::shared_ptr<ChatMessage>& chat) const {
    lines.insert(lines.begin(), chat);
    // Each list is cut on its own, from the old end. A line can thus be gone from `all` and still
    // be in the list of a quiet channel. A negative size counts as 0 and keeps the list empty.
    const std::size_t most = std::size_t(std::max(MessageCacheSize, 0));
    if (lines.size() > most) lines.resize(most);
}

void ChatData::AddMessage(const std::shared_ptr<ChatMessage>& chat) {
    const bool isWhisper = chat->Channel == ChatChannel::CHAT_CHANNEL_WHISPER;
    // FileWhisper returns null for a whisper that it can't assign to a partner. Such a line is
    // only in `all`.
    if (const ChatLinesPtr lines = isWhisper ? FileWhisper(*chat) : Lines(channels, chat->Channel))
        Insert(*lines, chat);
    Insert(*all, chat);
}

ChatLinesPtr ChatData::FileWhisper(const ChatMessage& chat) {
    if (!chat.Content && chat.ShowType != ChatMessage::Notice) return nullptr;
    // Takes the sender as the partner, which holds for received whispers only. The player's own
    // whispers must not come through here; SendChatMessageRequest files them.
    const i64 partner = chat.Content ? chat.Content->SenderID : LastPrivateChatID;
    // The list must exist before the count changes, since that fires an event and a listener may
    // read the conversation at once. The line itself is inserted after this method returns.
    const ChatLinesPtr lines = Lines(conversations, partner);
    AddNewPrivateMsgCount(partner);
    if (chat.Content)
        AddRecentPrivateChat(partner, chat.Content->SenderIcon, chat.SenderName, chat.Content->SenderLevel);
    return lines;
}

void ChatData::OnChatMessage(const std::shared_ptr<MsgData_sChat>& msg) {
    const auto chat = std::make_shared<ChatMessage>(msg);
    AddMessage(chat);
    TriggerEventMessage(chat);
}

// ---- whispers

ChatLinesPtr ChatData::GetPrivateMessage(i64 id) {
    // Without this check, a panel that reads the conversation on each change of the count would call itself
    // forever.
    if (GetNewPrivateMsgCount(id)) ClearNewPrivateMsgCount(id);
    return LinesIfAny(conversations, id);
}

int ChatData::GetNewPrivateMsgCount(i64 id) const {
    const auto found = unread.find(id);
    return found == unread.end() ? 0 : found->second;
}

void ChatData::AddNewPrivateMsgCount(i64 id) {
    // A partner without an entry starts at 0. The event doesn't say whose count changed, so
    // listeners have to ask for the ids they show.
    ++unread[id];
    Fire(GE_CC_NewPrivateMsg_Count, EventParameter::Get());
}

void ChatData::ClearNewPrivateMsgCount(i64 id) {
    unread[id] = 0;
    Fire(GE_CC_NewPrivateMsg_Count, EventParameter::Get());
}

std::shared_ptr<RecentPrivateChatInfo> ChatData::GetRecentPrivateChat(i64 id) const {
    return FindBy(RecentPrivateChatList, &RecentPrivateChatInfo::RoleID, id);
}

void ChatData::AddRecentPrivateChat(i64 id, int prof, const std::string& name, int level) {
    auto info = GetRecentPrivateChat(id);
    const bool isNew = !info;
    // Only a new entry gets its Prof; name, level and time are renewed with each whisper.
    // LastLoginTime stays 0 in a new entry, so the partner counts as online until a script sets
    // it.
    if (isNew) {
        info = std::make_shared<RecentPrivateChatInfo>();
        info->RoleID = id;
        info->Prof = prof;
        RecentPrivateChatList.push_back(info);
    }
    info->Name = name;
    info->GuildName = "";
    info->Level = level;
    info->AddTime = Now();
    SortRecent();
    // Must follow the sort, so that the last in order is dropped: an offline partner if there is
    // one, otherwise the one whose whisper is oldest.
    if (RecentPrivateChatList.size() > kMostRecent) RecentPrivateChatList.resize(kMostRecent);
    if (isNew) TriggerEventAddRecent();
}

void ChatData::TopRecentPrivateChat(i64 id) {
    const auto info = GetRecentPrivateChat(id);
    if (!info) return;
    // Changes the time and sorts instead of moving the entry to the front. An offline partner thus
    // passes the other offline ones, but stays behind those who are online.
    info->AddTime = Now();
    SortRecent();
}

int ChatData::CompareRecentPrivateChat(const RecentPrivateChatInfo& a, const RecentPrivateChatInfo& b) {
    const bool aIsOnline = a.LastLoginTime == 0, bIsOnline = b.LastLoginTime == 0;
    if (aIsOnline != bIsOnline) return aIsOnline ? -1 : 1;
    // The fraction is cut off: times of 10.0 for `a` and 12.5 for `b` give 2, so `b` comes first,
    // while 10.0 and 10.6 give 0.
    return engine::TruncToInt(b.AddTime - a.AddTime);
}

void ChatData::SortRecent() {
    // `CompareRecentPrivateChat` can't sort: it treats times within a second as equal, and so contradicts itself
    // for three partners.
    std::erase(RecentPrivateChatList, nullptr);
    // The smallest key comes first, and false is less than true. Online at 50 gives (false, -50),
    // online at 40 (false, -40), offline at 90 (true, -90), and they end up in this order. Null
    // entries have to be gone by now, because the key reads from each entry.
    std::ranges::stable_sort(RecentPrivateChatList, {},
                             [](const auto& info) { return std::pair(info->LastLoginTime != 0, -info->AddTime); });
}

void ChatData::OnPrivateChatMessage(const MsgData_sPrivateChatNotice& notice) {
    // The notice brings no text, so no line is filed here. The server gets state 1 for this
    // sender, and listeners get the sender's id.
    Ask<MsgData_cSetPrivateChatState>(notice.SenderID, 1);
    TriggerEventPrivateMessage(notice.SenderID);
}

// ---- sending

void ChatData::SendChatMessageRequest(int channel, i64 toid, const std::string& msg) {
    constexpr int kNoConnection = 1105;
    if (!CoreEntry::netMgr()->Reconnect()->HasRole())
        return UITips::ShowTips(LocalizeDocument::GetDoc(kNoConnection));
    const std::string text = chat_markup::GetSendMessage(msg);
    const std::vector<u8> bytes(text.begin(), text.end());
    // The cross-server message has no receiver. Sending ends here, so neither LastPrivateChatID
    // nor a conversation changes.
    if (MapMgr::Instance()->GetCrossFlag() != 0) return Ask<MsgData_cCrossChat>(channel, bytes.size(), bytes);
    Ask<MsgData_cChat>(channel, toid, bytes.size(), bytes);
    LastPrivateChatID = toid;
    if (channel != ChatChannel::CHAT_CHANNEL_WHISPER) return;

    // The server doesn't send the player's own whispers back, so add the line here.
    const PlayerData& player = *PlayerData::Instance();
    const auto own = std::make_shared<MsgData_sChat>();
    own->SenderID = player.RoleID;
    NetLogicGame::str2Bytes(player.BaseAttr.Name, own->SenderName);
    own->SenderLevel = player.BaseAttr.Level();
    own->Channel = channel;
    own->TextSize = u32(bytes.size());
    own->Text = bytes;
    // Doesn't use AddMessage: FileWhisper would take the player as the partner and count the line
    // as unread. The line is therefore missing from `all`. Going through a server message gives it
    // the type Own and the same filters as received text.
    Insert(*Lines(conversations, toid), std::make_shared<ChatMessage>(own));
}

// ---- notices

void ChatData::OnSystemNotice(const MsgData_sChatSysNotice& notice) {
    ShowSystemNotice(notice.ID, NoticeParameter(notice.Param));
}

void ChatData::OnNotice(const MsgData_sNotice& notice) { ShowNotice(notice.ID, NoticeParameter(notice.Param)); }

void ChatData::ShowSystemNotice(int id, const std::string& param) {
    const LuaTable row = ConfigDataMgr::Instance()->Common().GetSystemNoticeConfig(id);
    if (!row) return LogMgr::LogWarning("Unknow system notice id:{0}", id);
    const std::string text = chat_markup::ParseNotice(row, param);
    constexpr int kTip = 4;
    // Tip and chat line are independent of each other. A notice of type 4 with channel 0 is only a
    // tip; with another channel it is both.
    if (row.GetOr<int>("type") == kTip) UITips::ShowTips(text);
    const int channel = row.GetOr<int>("channel");
    if (channel == 0) return;
    const auto line = std::make_shared<ChatMessage>(ChatMessage::Notice, channel, text);
    AddMessage(line);
    TriggerEventSystemNotice(line);
}

void ChatData::ShowNotice(int id, const std::string& param) {
    const LuaTable row = ConfigDataMgr::Instance()->Common().GetNoticeConfig(id);
    if (!row) return LogMgr::LogWarning("Unknow notice id:{0}", id);
    // The special notice brings its whole text in the parameter, but still needs a row, because
    // the places and the channel come from there.
    const std::string text =
        id == SpecialNoticeID ? chat_markup::ParseSpecialNotice(param) : chat_markup::ParseNotice(row, param);
    // Each digit in `pos` is a place to show the notice: 1 and 2 a banner, 4 the chat, 5 a tip.
    const auto places = row.GetOr<std::string>("pos");
    // True if `pos` contains at least one of the given digits: "24" matches both "12" and "4", and
    // so shows a banner and a chat line.
    const auto shows = [&](const char* place) { return places.find_first_of(place) != std::string::npos; };
    const MapMgr::MapType map = MapMgr::Instance()->CurMapType();
    if (shows("12") && map != MapMgr::Map_Login && map != MapMgr::Map_SelectRole)
        UITips::ShowNotice(text, false, id);
    if (shows("4")) {
        const auto line = std::make_shared<ChatMessage>(ChatMessage::Notice, row.GetOr<int>("channel"), text);
        AddMessage(line);
        TriggerEventNotice(line);
    }
    if (shows("5")) UITips::ShowTips(text);
}

// ---- events

void ChatData::TriggerEventMessage(const std::shared_ptr<ChatMessage>& msg) { TellLine(GE_CHAT_MESSAGE, msg); }
void ChatData::TriggerEventPrivateMessage(i64 sender) { Fire(GE_CHAT_PRIVATE_MESSAGE, sender); }
void ChatData::TriggerEventAddRecent() { Fire(GE_CHAT_ADD_RECENT, EventParameter::Get()); }
void ChatData::TriggerEventSystemNotice(const std::shared_ptr<ChatMessage>& msg) {
    TellLine(GE_CHAT_SYSTEM_NOTICE, msg);
}
void ChatData::TriggerEventNotice(const std::shared_ptr<ChatMessage>& msg) { TellLine(GE_NOTICE, msg); }

// ---- settings

namespace {
// Keys of the stored settings, with the index or channel in place of {0}, such as
// CHAT_CHANNEL_SWITCH_3. With a changed key, the values that players have stored are no longer
// found.
constexpr const char *kFastTalk = "CHAT_FAST_TALK_{0}", *kChannel = "CHAT_CHANNEL_SWITCH_{0}",
                     *kWifi = "CHAT_AUTO_SOUND_WIFI_{0}", *k4G = "CHAT_AUTO_SOUND_4G_{0}";
}  // namespace

using engine::Format;
std::string ChatData::GetFastTalk(int index) const { return PlayerUtil::GetString(Format(kFastTalk, index), ""); }
void ChatData::SetFastTalk(int index, const std::string& msg) {
    PlayerUtil::SetString(Format(kFastTalk, index), msg);
}
// A channel that the player never switched counts as on. GetAllMessages relies on this to show its
// lines.
bool ChatData::GetChannelSwitch(int id) const { return PlayerUtil::GetBool(Format(kChannel, id), true); }
void ChatData::SetChannelSwitch(int id, bool on) { PlayerUtil::SetBool(Format(kChannel, id), on); }
bool ChatData::GetAutoSoundWifi(int id) const { return PlayerUtil::GetBool(Format(kWifi, id), true); }
void ChatData::SetAutoSoundWifi(int id, bool on) { PlayerUtil::SetBool(Format(kWifi, id), on); }
bool ChatData::GetAutoSound4G(int id) const { return PlayerUtil::GetBool(Format(k4G, id), false); }
void ChatData::SetAutoSound4G(int id, bool on) { PlayerUtil::SetBool(Format(k4G, id), on); }
