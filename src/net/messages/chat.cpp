/*
 * Expands the list in `chat.def` with `DEFINE_RECORD` to define its records.
 */
#include "net/messages/chat.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/chat.def"
#include "net/messages/each.inc"
