/*
 * Defines pack and unpack for the records that resource_dungeons.def describes.
 */
#include "messages/resource_dungeons.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/resource_dungeons.def"
#include "messages/each.inc"
