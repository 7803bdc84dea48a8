#pragma once
#include "messages/record.h"

#define RECORDS "messages/equipment.def"
#include "messages/declare.inc"
