/*
 * Defines pack and unpack for the records that items.def describes.
 */
#include "messages/items.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/items.def"
#include "messages/each.inc"
