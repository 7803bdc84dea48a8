/*
 * Expands the list in `scene.def` with `DEFINE_RECORD` to define its records.
 */
#include "net/messages/scene.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/scene.def"
#include "net/messages/each.inc"
