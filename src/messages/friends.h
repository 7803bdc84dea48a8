#pragma once
#include "messages/record.h"

#define RECORD DECLARE_RECORD
#define RECORDS "messages/friends.def"
#include "messages/each.inc"
