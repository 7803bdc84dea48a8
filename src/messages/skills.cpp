/*
 * Defines how the records in skills.def are packed and unpacked.
 */
#include "messages/skills.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/skills.def"
#include "messages/each.inc"
