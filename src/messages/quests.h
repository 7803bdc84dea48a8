#pragma once
#include "messages/record.h"

#define RECORDS "messages/quests.def"
#include "messages/declare.inc"
