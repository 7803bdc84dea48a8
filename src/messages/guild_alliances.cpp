/*
 * Defines pack and unpack for the records that guild_alliances.def describes.
 */
#include "messages/guild_alliances.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/guild_alliances.def"
#include "messages/each.inc"
