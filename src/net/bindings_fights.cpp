/*
 * Describes the skill, dungeon and secret dungeon records for the scripts, by expanding each entry
 * of three lists into a `DescribeRecord` call on the registry.
 */
#include "net/describe_record.h"
#include "net/messages/dungeons.h"
#include "net/messages/secret_dungeons.h"
#include "net/messages/skills.h"

void RegisterFightsMessages(engine::Registry& registry) {
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/skills.def"
#include "net/messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/dungeons.def"
#include "net/messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/secret_dungeons.def"
#include "net/messages/each.inc"
}
