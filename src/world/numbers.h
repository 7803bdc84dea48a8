/*
 * Sets `NUMBERS` to `world/numbers.def`, then includes `core/declare_numbers.inc`.
 */
#pragma once

#define NUMBERS "world/numbers.def"
#include "core/declare_numbers.inc"
