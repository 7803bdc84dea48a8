#pragma once
#include "messages/record.h"

#define RECORDS "messages/bounty_quests.def"
#include "messages/declare.inc"
