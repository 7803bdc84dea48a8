/*
 * Expands the list in `account.def` with `DEFINE_RECORD`, the counterpart of `account.h`.
 */
#include "net/messages/account.h"

#include "net/messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "net/messages/account.def"
#include "net/messages/each.inc"
