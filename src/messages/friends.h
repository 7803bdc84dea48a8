/*
 * Turns the entries of friends.def into record structs with codec methods.
 */
#pragma once
#include "messages/record.h"

#define RECORDS "messages/friends.def"
#include "messages/declare.inc"
