#pragma once

#define NUMBERS "features/growth/numbers.def"
#include "core/declare_numbers.inc"

// The same under the name that scripts count the pills by.
struct AttrDanEnumType : AttrDanType {};
