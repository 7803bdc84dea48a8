/*
 * Expands the list in `skills.def` with `DEFINE_RECORD` to define its records.
 */
#include "net/messages/skills.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/skills.def"
#include "net/messages/each.inc"
