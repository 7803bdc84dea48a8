/*
 * Turns the entries of growth.def into record structs with codec methods.
 */
#pragma once
#include "messages/record.h"

#define RECORDS "messages/growth.def"
#include "messages/declare.inc"
