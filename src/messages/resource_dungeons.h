#pragma once
#include "messages/dungeons.h"
#include "messages/record.h"

#define RECORD DECLARE_RECORD
#define RECORDS "messages/resource_dungeons.def"
#include "messages/each.inc"
