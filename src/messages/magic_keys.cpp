/*
 * Defines how the records in magic_keys.def are packed and unpacked.
 */
#include "messages/magic_keys.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/magic_keys.def"
#include "messages/each.inc"
