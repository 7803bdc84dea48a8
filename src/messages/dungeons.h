#pragma once
#include "messages/record.h"

#define RECORD DECLARE_RECORD
#define RECORDS "messages/dungeons.def"
#include "messages/each.inc"
