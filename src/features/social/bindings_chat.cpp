/*
 * Makes the chat model, its messages and the chat's input field available to scripts. Message
 * lists are handed out as live views, while the markup functions appear as static functions of
 * `ChatData`. `RegisterChat` registers the types and is called at the end of `RegisterSocial`.
 */
#include "engine/objects/class.h"
#include "features/fields.h"
#include "features/social/chat_data.h"
#include "features/social/chat_input.h"
#include "features/social/chat_markup.h"
#include "handlers/ask.h"

namespace {

// Gives scripts the list itself instead of a copy. So a panel sees new lines, and keeps the old lines when the
// model drops the list.
engine::Value Live(const ChatLinesPtr& lines) {
    // A channel or role without a list gives scripts an empty value, not an empty list.
    if (!lines) return {};
    // The view only refers to the list. Storing the shared pointer in `keep`, below, makes the
    // view an owner too; without it, a panel could read a list that the model has already
    // released.
    engine::Value value = engine::Convert<ChatLines>::ViewOf(*lines);
    (*value.If<std::shared_ptr<engine::View>>())->keep = lines;
    return value;
}

// Takes the class by value, unlike the `Describe` members, so that `RegisterChat` can pass the
// temporary result of `Begin`.
void Describe(engine::Class<ChatMessage> c) {
    // Scripts can build a message from a server record or from four plain values.
    c.Constructor<const std::shared_ptr<MsgData_sChat>&>();
    c.Constructor<int, int, const std::string&, int>();
    MEMBERS(c, Field, ShowHeight);
    MEMBERS(c, ReadOnly, Content, ShowType, SenderID, ToID, SenderName, Text, CfgId, Channel);
    MEMBERS(c, Property, SenderVIP);
    // A second name for `Channel`, bound as a field, while `Channel` itself is read-only.
    c.Field("mChannel", &ChatMessage::Channel);
}

}  // namespace

void ChatData::Describe(engine::Class<ChatData>& c) {
    c.Name("ChatData").Constant("SpecialNoticeID", SpecialNoticeID);
    MEMBERS(c, StaticField, MessageCacheSize, LastPrivateChatID);
    MEMBERS(c, ReadOnly, RecentPrivateChatList);
    // Wrapped because the model returns a shared pointer, which `Live` must turn into a view that
    // keeps it.
    c.Method("GetMessages", [](const ChatData& chat, int channel) { return Live(chat.GetMessages(channel)); });
    c.Method("GetPrivateMessage", [](ChatData& chat, i64 id) { return Live(chat.GetPrivateMessage(id)); });
    MEMBERS(c, Method, RegisterNetMsg, GetShowHeight, GetAllMessages, GetNewPrivateMsgCount,
            ClearNewPrivateMsgCount, GetRecentPrivateChat, AddRecentPrivateChat, TopRecentPrivateChat, GetFastTalk,
            SetFastTalk, GetChannelSwitch, SetChannelSwitch, GetAutoSoundWifi, SetAutoSoundWifi, GetAutoSound4G,
            SetAutoSound4G, SendChatMessageRequest, OnChatMessage, OnPrivateChatMessage, OnSystemNotice, OnNotice);
    c.Method("SendSetPrivateChatStateRequest", &Asks<MsgData_cSetPrivateChatState, i64, int>);
    MEMBERS(c, Static, CompareRecentPrivateChat, TriggerEventMessage, TriggerEventPrivateMessage,
            TriggerEventAddRecent, TriggerEventSystemNotice, TriggerEventNotice, ShowSystemNotice, ShowNotice);

    // These are free functions of `chat_markup`. Scripts find them on `ChatData`, so moving them
    // in C++ needs no change in scripts as long as the names here stay.
    c.Static("GetSendMessage", &chat_markup::GetSendMessage);
    c.Static("ParseEmoji", &chat_markup::ParseEmoji);
    c.Static("ParseItem", &chat_markup::ParseItem);
    c.Static("ParsePosition", &chat_markup::ParsePosition);
    c.Static("GetParamValue", &chat_markup::GetParamValue);
    c.Static("ParseNotice", &chat_markup::ParseNotice);
    c.Static("ParseSpecialNotice", &chat_markup::ParseSpecialNotice);
}

void ChatInput::Describe(engine::Class<ChatInput>& c) {
    // The base class must be named here for scripts to use the input as a component.
    c.Name("ChatInput").Base<engine::Component>();
    MEMBERS(c, Method, AddExtraInfo, OnValueChange, GetSendText);
}

void RegisterChat(engine::Registry& registry) {
    // This calls the function above, since `ChatMessage` is described from outside; `ChatData` and
    // `ChatInput` have their own `Describe`.
    Describe(registry.Begin<ChatMessage>("ChatMessage"));
    registry.Begin<RecentPrivateChatInfo>("RecentPrivateChatInfo").Record();
    registry.Add<ChatData>();
    registry.Add<ChatInput>();
}
