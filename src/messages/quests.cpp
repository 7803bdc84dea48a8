/*
 * Defines how the records in quests.def are packed and unpacked.
 */
#include "messages/quests.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/quests.def"
#include "messages/each.inc"
