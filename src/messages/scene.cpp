/*
 * Defines how the records in scene.def are packed and unpacked.
 */
#include "messages/scene.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/scene.def"
#include "messages/each.inc"
