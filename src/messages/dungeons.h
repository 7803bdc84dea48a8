#pragma once
#include "messages/record.h"

#define RECORDS "messages/dungeons.def"
#include "messages/declare.inc"
