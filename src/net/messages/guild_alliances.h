/*
 * Expands `guild_alliances.def` with `DECLARE_RECORD`; `guild_alliances.cpp` expands the same list
 * with `DEFINE_RECORD`.
 */
#pragma once
#include "net/record.h"

#define RECORD DECLARE_RECORD
#define RECORDS "net/messages/guild_alliances.def"
#include "net/messages/each.inc"
