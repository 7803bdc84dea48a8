/*
 * Expands the list in `quests.def` with `DEFINE_RECORD` to define its records.
 */
#include "net/messages/quests.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/quests.def"
#include "net/messages/each.inc"
