/*
 * Expands the list in `other_players.def` with `DEFINE_RECORD` to define its records.
 */
#include "net/messages/other_players.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/other_players.def"
#include "net/messages/each.inc"
