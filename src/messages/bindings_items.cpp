#include "messages/describe_record.h"
#include "messages/equipment.h"
#include "messages/items.h"
#include "messages/magic_keys.h"

void RegisterItemsMessages(engine::Registry& registry) {
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/equipment.def"
#include "messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/items.def"
#include "messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/magic_keys.def"
#include "messages/each.inc"
}
