#pragma once
#include "messages/record.h"

#define RECORD DECLARE_RECORD
#define RECORDS "messages/guild_alliances.def"
#include "messages/each.inc"
