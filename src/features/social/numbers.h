#pragma once

#define NUMBERS "features/social/numbers.def"
#include "core/declare_numbers.inc"
