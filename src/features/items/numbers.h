/*
 * Declares the numbers that `numbers.def` lists, through the shared include.
 */
#pragma once

#define NUMBERS "features/items/numbers.def"
#include "core/declare_numbers.inc"
