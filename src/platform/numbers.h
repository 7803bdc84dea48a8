#pragma once

#define NUMBERS "platform/numbers.def"
#include "core/declare_numbers.inc"
