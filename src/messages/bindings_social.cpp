#include "messages/describe_record.h"
#include "messages/friends.h"
#include "messages/guilds.h"
#include "messages/teams.h"

void RegisterSocialMessages(engine::Registry& registry) {
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/teams.def"
#include "messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/friends.def"
#include "messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/guilds.def"
#include "messages/each.inc"
}
