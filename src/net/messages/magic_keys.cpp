/*
 * Expands the list in `magic_keys.def` with `DEFINE_RECORD`, the counterpart of `magic_keys.h`.
 */
#include "net/messages/magic_keys.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/magic_keys.def"
#include "net/messages/each.inc"
