#pragma once

#define NUMBERS "activities/quests/numbers.def"
#include "core/declare_numbers.inc"
