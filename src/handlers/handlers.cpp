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

#define HANDLER(...)
#define THEN(...)
#define FORWARD(Name, Record, Event) \
    void NetLogicGame::Name(Message msg) { Fire(Event, msg); }
#define UNBOUND(Name, Event) FORWARD(Name, , Event)
#define LOGGED(Name, Record, Event, ...)   \
    void NetLogicGame::Name(Message msg) { \
        const auto& m = As<Record>(msg);   \
        LogLine(__VA_ARGS__);              \
        Fire(Event, msg);                  \
    }
#include "handlers/handlers.def"
#undef HANDLER
#undef THEN
#undef FORWARD
#undef UNBOUND
#undef LOGGED

// ---- binding the handlers to a new connection

namespace {

struct Step {  // binds one handler, or runs the code of a THEN
    i16 id;
    void (NetLogicGame::*handler)(NetLogicGame::Message);
    void (*then)(NetLogicGame& front, NetMgr& net);
};
constexpr Step kSteps[] = {
#define HANDLER(Name, Record, ...) {Record::kId, &NetLogicGame::Name, nullptr},
#define FORWARD HANDLER
#define LOGGED HANDLER
#define UNBOUND(...)
#define THEN(...) \
    {0, nullptr, []([[maybe_unused]] NetLogicGame& front, [[maybe_unused]] NetMgr& net) { __VA_ARGS__; }},
#include "handlers/handlers.def"
};

}  // namespace

void NetLogicGame::BindHandlers() {
    NetMgr& net = *CoreEntry::netMgr();
    for (const Step& step : kSteps)
        if (step.then)
            step.then(*this, net);
        else
            net.bindMsgHandler(step.id, {this, step.handler});
}
