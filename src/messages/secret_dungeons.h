#pragma once
#include "messages/record.h"

#define RECORD DECLARE_RECORD
#define RECORDS "messages/secret_dungeons.def"
#include "messages/each.inc"
