/*
 * Expands the list in `appearance.def` with `DEFINE_RECORD` to define its records.
 */
#include "net/messages/appearance.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/appearance.def"
#include "net/messages/each.inc"
