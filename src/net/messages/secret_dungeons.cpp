/*
 * Expands the list in `secret_dungeons.def` with `DEFINE_RECORD` to define its records.
 */
#include "net/messages/secret_dungeons.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/secret_dungeons.def"
#include "net/messages/each.inc"
