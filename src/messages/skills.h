/*
 * Declares the record structs whose fields and order skills.def lists.
 */
#pragma once
#include "messages/record.h"

#define RECORDS "messages/skills.def"
#include "messages/declare.inc"
