/*
 * Declares the record structs whose fields and order scene.def lists.
 */
#pragma once
#include "messages/record.h"

#define RECORDS "messages/scene.def"
#include "messages/declare.inc"
