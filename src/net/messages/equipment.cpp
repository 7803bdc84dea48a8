/*
 * Expands the list in `equipment.def` with `DEFINE_RECORD` to define its records.
 */
#include "net/messages/equipment.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/equipment.def"
#include "net/messages/each.inc"
