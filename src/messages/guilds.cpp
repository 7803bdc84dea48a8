/*
 * Defines how the records in guilds.def are packed and unpacked.
 */
#include "messages/guilds.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/guilds.def"
#include "messages/each.inc"
