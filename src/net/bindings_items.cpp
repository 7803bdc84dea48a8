/*
 * Describes the equipment, item and magic key records.
 */
#include "net/describe_record.h"
#include "net/messages/equipment.h"
#include "net/messages/items.h"
#include "net/messages/magic_keys.h"

void RegisterItemsMessages(engine::Registry& registry) {
// The macro turns a record's identifier into its registered name, so renaming the type also
// renames it for the scripts.
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/equipment.def"
#include "net/messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/items.def"
#include "net/messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/magic_keys.def"
#include "net/messages/each.inc"
}
