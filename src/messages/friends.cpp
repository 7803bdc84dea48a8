/*
 * Defines pack and unpack for the records that friends.def describes.
 */
#include "messages/friends.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/friends.def"
#include "messages/each.inc"
