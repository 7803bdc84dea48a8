/*
 * Builds the table that pairs the id of each `MESSAGE` entry in `all.def` with a factory for its
 * record. `registerMsgType_game::init` reads it through `GameMsgTypes` and registers every pair
 * with the client.
 */
#include "net/message_registry.h"

#include "net/message_ids.h"
#include "net/messages/account.h"
#include "net/messages/appearance.h"
#include "net/messages/bounty_quests.h"
#include "net/messages/chat.h"
#include "net/messages/daily_quests.h"
#include "net/messages/dungeons.h"
#include "net/messages/equipment.h"
#include "net/messages/frames.h"
#include "net/messages/friends.h"
#include "net/messages/growth.h"
#include "net/messages/guild_alliances.h"
#include "net/messages/guilds.h"
#include "net/messages/items.h"
#include "net/messages/magic_keys.h"
#include "net/messages/other_players.h"
#include "net/messages/quests.h"
#include "net/messages/resource_dungeons.h"
#include "net/messages/scene.h"
#include "net/messages/secret_dungeons.h"
#include "net/messages/skills.h"
#include "net/messages/teams.h"

namespace {

// The other kinds of entry expand to nothing, so they get no row in the table.
#define ELEMENT(...)
#define REQUEST(...)
#define UNREGISTERED(...)
#define MESSAGE(Name, Id, ...) {VRN_NetMsgDef::Id, MakeRecord<Name>},
constexpr MsgType kGameMsgTypes[] = {
#include "net/messages/all.def"
};

}  // namespace

// The table is static, so the span stays valid for the whole run.
std::span<const MsgType> GameMsgTypes() { return kGameMsgTypes; }
