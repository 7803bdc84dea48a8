/*
 * Defines pack and unpack for the records that secret_dungeons.def describes.
 */
#include "messages/secret_dungeons.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/secret_dungeons.def"
#include "messages/each.inc"
