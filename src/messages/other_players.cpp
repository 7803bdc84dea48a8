/*
 * Defines pack and unpack for the records that other_players.def describes.
 */
#include "messages/other_players.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/other_players.def"
#include "messages/each.inc"
