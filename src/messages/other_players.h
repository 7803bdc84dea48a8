/*
 * Turns the entries of other_players.def into record structs with codec methods.
 */
#pragma once
#include "messages/record.h"

#define RECORDS "messages/other_players.def"
#include "messages/declare.inc"
