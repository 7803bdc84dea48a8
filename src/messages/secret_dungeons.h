/*
 * Turns the entries of secret_dungeons.def into record structs with codec methods.
 */
#pragma once
#include "messages/record.h"

#define RECORDS "messages/secret_dungeons.def"
#include "messages/declare.inc"
