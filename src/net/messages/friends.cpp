/*
 * Expands the list in `friends.def` with `DEFINE_RECORD` to define its records.
 */
#include "net/messages/friends.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/friends.def"
#include "net/messages/each.inc"
