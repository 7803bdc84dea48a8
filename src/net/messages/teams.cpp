/*
 * Expands the list in `teams.def` with `DEFINE_RECORD` to define its records.
 */
#include "net/messages/teams.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/teams.def"
#include "net/messages/each.inc"
