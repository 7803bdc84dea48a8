/*
 * Defines pack and unpack for the records that teams.def describes.
 */
#include "messages/teams.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/teams.def"
#include "messages/each.inc"
