/*
 * Declares the record structs that frames.def describes, with their pack and unpack.
 */
#pragma once
#include "messages/record.h"

#define RECORDS "messages/frames.def"
#include "messages/declare.inc"
