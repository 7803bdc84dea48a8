/*
 * Expands the list in `items.def` with `DEFINE_RECORD` to define its records.
 */
#include "net/messages/items.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/items.def"
#include "net/messages/each.inc"
