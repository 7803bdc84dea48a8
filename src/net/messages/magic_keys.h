/*
 * Expands `magic_keys.def` with `DECLARE_RECORD`; `magic_keys.cpp` expands the same list with
 * `DEFINE_RECORD`.
 */
#pragma once
#include "net/record.h"

#define RECORD DECLARE_RECORD
#define RECORDS "net/messages/magic_keys.def"
#include "net/messages/each.inc"
