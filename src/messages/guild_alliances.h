/*
 * Declares the record structs whose fields and order guild_alliances.def lists.
 */
#pragma once
#include "messages/record.h"

#define RECORDS "messages/guild_alliances.def"
#include "messages/declare.inc"
