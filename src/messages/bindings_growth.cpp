#include "messages/appearance.h"
#include "messages/describe_record.h"
#include "messages/growth.h"
#include "messages/resource_dungeons.h"

void RegisterGrowthMessages(engine::Registry& registry) {
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/appearance.def"
#include "messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/growth.def"
#include "messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/resource_dungeons.def"
#include "messages/each.inc"
}
