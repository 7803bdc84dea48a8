/*
 * Expands the list in `guilds.def` with `DEFINE_RECORD` to define its records.
 */
#include "net/messages/guilds.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/guilds.def"
#include "net/messages/each.inc"
