/*
 * Expands `account.def` with `DECLARE_RECORD`; `account.cpp` expands the same list with
 * `DEFINE_RECORD`.
 */
#pragma once
#include "net/record.h"

#define RECORD DECLARE_RECORD
#define RECORDS "net/messages/account.def"
#include "net/messages/each.inc"
