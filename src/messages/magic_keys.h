#pragma once
#include "messages/record.h"

#define RECORD DECLARE_RECORD
#define RECORDS "messages/magic_keys.def"
#include "messages/each.inc"
