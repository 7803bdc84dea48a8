/*
 * Turns the entries of teams.def into record structs with codec methods.
 */
#pragma once
#include "messages/record.h"

#define RECORDS "messages/teams.def"
#include "messages/declare.inc"
