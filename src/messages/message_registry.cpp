/*
 * Builds a constant table that pairs message numbers with factories for empty records, by
 * expanding all.def with macros that each yield one row or nothing.
 */
#include "messages/message_registry.h"

#include "messages/account.h"
#include "messages/appearance.h"
#include "messages/bounty_quests.h"
#include "messages/chat.h"
#include "messages/daily_quests.h"
#include "messages/dungeons.h"
#include "messages/equipment.h"
#include "messages/frames.h"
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

namespace {

// These three kinds of entries expand to nothing and so get no row.
#define ELEMENT(...)
#define REQUEST(...)
#define UNREGISTERED(...)
// The braces forbid narrowing: a Number that doesn't fit into the 16 bits of `cmd` doesn't
// compile.
#define MESSAGE(Name, Id, Number, ...) {Number, MakeRecord<Name>},
constexpr MsgType kGameMsgTypes[] = {
#include "messages/all.def"
};

}  // namespace

std::span<const MsgType> GameMsgTypes() { return kGameMsgTypes; }
