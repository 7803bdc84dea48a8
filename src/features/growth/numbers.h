#pragma once

#define NUMBERS "features/growth/numbers.def"
#include "core/declare_numbers.inc"

// The same constants under a second name, which scripts use for the counts of pills.
struct AttrDanEnumType : AttrDanType {};
