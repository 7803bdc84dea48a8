#pragma once
#include "messages/record.h"

#define RECORDS "messages/appearance.def"
#include "messages/declare.inc"
