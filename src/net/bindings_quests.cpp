/*
 * Describes the guild alliance, other player, quest, daily quest and bounty quest records for the
 * scripts.
 */
#include "net/describe_record.h"
#include "net/messages/bounty_quests.h"
#include "net/messages/daily_quests.h"
#include "net/messages/guild_alliances.h"
#include "net/messages/other_players.h"
#include "net/messages/quests.h"

// `DescribeRecord` builds a sample of each record and measures its fields' offsets from the
// sample's address, so the types must be complete here.
void RegisterQuestsMessages(engine::Registry& registry) {
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/guild_alliances.def"
#include "net/messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/other_players.def"
#include "net/messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/quests.def"
#include "net/messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/daily_quests.def"
#include "net/messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/bounty_quests.def"
#include "net/messages/each.inc"
}
