#pragma once
#include "messages/record.h"

#define RECORDS "messages/daily_quests.def"
#include "messages/declare.inc"
