/*
 * Describes the team, friend and guild records.
 */
#include "net/describe_record.h"
#include "net/messages/friends.h"
#include "net/messages/guilds.h"
#include "net/messages/teams.h"

void RegisterSocialMessages(engine::Registry& registry) {
// `DESCRIBE_RECORD` uses just the first argument of a list entry, the record's name, and ignores
// the others.
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/teams.def"
#include "net/messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/friends.def"
#include "net/messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/guilds.def"
#include "net/messages/each.inc"
}
