#include "messages/bounty_quests.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/bounty_quests.def"
#include "messages/each.inc"
