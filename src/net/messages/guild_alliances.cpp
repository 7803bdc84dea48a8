/*
 * Expands the list in `guild_alliances.def` with `DEFINE_RECORD`, the counterpart of
 * `guild_alliances.h`.
 */
#include "net/messages/guild_alliances.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/guild_alliances.def"
#include "net/messages/each.inc"
