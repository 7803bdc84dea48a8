/*
 * Expands the list in `growth.def` with `DEFINE_RECORD` to define its records.
 */
#include "net/messages/growth.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/growth.def"
#include "net/messages/each.inc"
