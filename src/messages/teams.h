#pragma once
#include "messages/record.h"

#define RECORD DECLARE_RECORD
#define RECORDS "messages/teams.def"
#include "messages/each.inc"
