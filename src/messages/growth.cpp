/*
 * Defines how the records in growth.def are packed and unpacked.
 */
#include "messages/growth.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/growth.def"
#include "messages/each.inc"
