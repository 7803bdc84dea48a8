/*
 * Declares the records of resource_dungeons.def, after the types from dungeons.h.
 */
#pragma once
#include "messages/dungeons.h"
#include "messages/record.h"

#define RECORDS "messages/resource_dungeons.def"
#include "messages/declare.inc"
