/*
 * Declares the record structs whose fields and order magic_keys.def lists.
 */
#pragma once
#include "messages/record.h"

#define RECORDS "messages/magic_keys.def"
#include "messages/declare.inc"
