/*
 * Turns the entries of items.def into record structs with codec methods.
 */
#pragma once
#include "messages/record.h"

#define RECORDS "messages/items.def"
#include "messages/declare.inc"
