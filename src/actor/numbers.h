/*
 * Sets `NUMBERS` to a list's path before including the shared declarations.
 */
#pragma once

#define NUMBERS "actor/numbers.def"
#include "core/declare_numbers.inc"
