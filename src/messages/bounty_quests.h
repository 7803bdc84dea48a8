#pragma once
#include "messages/record.h"

#define RECORD DECLARE_RECORD
#define RECORDS "messages/bounty_quests.def"
#include "messages/each.inc"
