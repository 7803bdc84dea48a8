/*
 * Describes the appearance, growth and resource dungeon records in the registry.
 */
#include "net/describe_record.h"
#include "net/messages/appearance.h"
#include "net/messages/growth.h"
#include "net/messages/resource_dungeons.h"

// The parameter must keep the name `registry`, because the expansion of `DESCRIBE_RECORD` refers
// to it.
void RegisterGrowthMessages(engine::Registry& registry) {
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/appearance.def"
#include "net/messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/growth.def"
#include "net/messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/resource_dungeons.def"
#include "net/messages/each.inc"
}
