/*
 * Expands `resource_dungeons.def` with `DECLARE_RECORD`; `resource_dungeons.cpp` expands the same
 * list with `DEFINE_RECORD`.
 */
#pragma once
#include "net/messages/dungeons.h"
#include "net/record.h"

#define RECORD DECLARE_RECORD
#define RECORDS "net/messages/resource_dungeons.def"
#include "net/messages/each.inc"
