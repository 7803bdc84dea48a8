/*
 * Expands the list in `dungeons.def` with `DEFINE_RECORD` to define its records.
 */
#include "net/messages/dungeons.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/dungeons.def"
#include "net/messages/each.inc"
