/*
 * Expands the list in `daily_quests.def` with `DEFINE_RECORD` to define its records.
 */
#include "net/messages/daily_quests.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/daily_quests.def"
#include "net/messages/each.inc"
