#include "messages/daily_quests.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/daily_quests.def"
#include "messages/each.inc"
