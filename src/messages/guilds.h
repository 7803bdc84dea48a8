/*
 * Declares the record structs whose fields and order guilds.def lists.
 */
#pragma once
#include "messages/record.h"

#define RECORDS "messages/guilds.def"
#include "messages/declare.inc"
