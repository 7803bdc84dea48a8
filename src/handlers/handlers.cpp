/*
 * Generates the simple message handlers and binds handlers to the connection, both from the one
 * list in handlers.def. The list is included twice with different macros: first its entries become
 * function bodies, then BindHandlers turns them into registrations. A new macro in the list
 * therefore needs a meaning in both places.
 */
#include <stdexcept>

#include "activities/arena/arena_mgr.h"
#include "core/game_event.h"
#include "handlers/front.h"
#include "handlers/other_player_data.h"
#include "handlers/role_mgr.h"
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
#include "messages/other_players.h"
#include "messages/quests.h"
#include "messages/resource_dungeons.h"
#include "messages/scene.h"
#include "messages/secret_dungeons.h"
#include "messages/skills.h"
#include "messages/teams.h"

// ---- handlers that only fire an event, and perhaps write a log line first

// Throws when a script has passed another record.
template <class Record>
static const Record& As(const std::shared_ptr<MsgData>& msg) {
    // A null message fails the cast too and ends in the same exception.
    if (const auto* record = dynamic_cast<const Record*>(msg.get())) return *record;
    throw std::invalid_argument("this handler expects another message");
}

// These handlers have hand-written bodies, such as those in combat.cpp, so this pass generates
// nothing for them.
#define HANDLER(...)
#define THEN(...)
#define FORWARD(Name, Record, Event) \
    void NetLogicGame::Name(const std::shared_ptr<MsgData>& msg) { Fire(Event, msg); }
#define UNBOUND(Name, Event) FORWARD(Name, , Event)
// The log arguments refer to the typed record as m. The check comes before Fire, so a wrong record
// throws and no event goes out.
#define LOGGED(Name, Record, Event, ...)                           \
    void NetLogicGame::Name(const std::shared_ptr<MsgData>& msg) { \
        const auto& m = As<Record>(msg);                           \
        LogLine(__VA_ARGS__);                                      \
        Fire(Event, msg);                                          \
    }
#include "handlers/handlers.def"
#undef HANDLER
#undef THEN
#undef FORWARD
#undef UNBOUND
#undef LOGGED

// ---- binding the handlers to a new connection

void NetLogicGame::BindHandlers() {
    NetMgr& net = *CoreEntry::netMgr();
#define HANDLER(Name, ...) net.bind(this, &NetLogicGame::Name);
// These handlers take the base message, so their signature doesn't tell which record they expect;
// the id has to be given explicitly.
#define FORWARD(Name, Record, ...) net.bindMsgHandler(Record::kId, {this, &NetLogicGame::Name});
#define LOGGED FORWARD
// Such handlers exist as functions but aren't registered for a message here.
#define UNBOUND(...)
// Runs the given statement at its place in the list, so its position among the bindings matters.
#define THEN(...) __VA_ARGS__;
#include "handlers/handlers.def"
}
