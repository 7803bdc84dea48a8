// Makes the requests of requests.def available to scripts.
#include "engine/objects/class.h"
#include "handlers/front.h"
#include "messages/account.h"
#include "messages/appearance.h"
#include "messages/bounty_quests.h"
#include "messages/chat.h"
#include "messages/daily_quests.h"
#include "messages/dungeons.h"
#include "messages/equipment.h"
#include "messages/friends.h"
#include "messages/growth.h"
#include "messages/guild_alliances.h"
#include "messages/guilds.h"
#include "messages/items.h"
#include "messages/magic_keys.h"
#include "messages/message_ids.h"
#include "messages/other_players.h"
#include "messages/quests.h"
#include "messages/resource_dungeons.h"
#include "messages/scene.h"
#include "messages/secret_dungeons.h"
#include "messages/skills.h"
#include "messages/teams.h"

namespace {

// Logs the text of `Line`, unless it is empty, and sends the request. `Line` is a type, because a text can't be a
// template argument.
template <class Line, class Record, class... Values>
void AskWithLine(NetLogicGame&, Values... values) {
    if (*Line::Text()) LogLine(Line::Text(), values...);
    Ask<Record>(values...);
}

template <class Line, i16 id>
void SendWithLine(NetLogicGame&) {
    LogLine(Line::Text());
    Send(id);
}

}  // namespace

void DescribeRequests(engine::Class<NetLogicGame>& c) {
#define LINE(Name, text)                           \
    struct Name {                                  \
        static const char* Text() { return text; } \
    };
#define ASK(Name, Record, text, ...) \
    LINE(Name, text) c.Method(#Name, &AskWithLine<Name, Record __VA_OPT__(, ) __VA_ARGS__>);
#define ASK_ID(Name, Id, text) LINE(Name, text) c.Method(#Name, &SendWithLine<Name, VRN_NetMsgDef::Id>);
#include "handlers/requests.def"
#undef LINE
#undef ASK
#undef ASK_ID
}
