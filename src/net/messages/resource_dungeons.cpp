/*
 * Expands the list in `resource_dungeons.def` with `DEFINE_RECORD`, the counterpart of
 * `resource_dungeons.h`.
 */
#include "net/messages/resource_dungeons.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/resource_dungeons.def"
#include "net/messages/each.inc"
