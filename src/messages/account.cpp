#include "messages/account.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/account.def"
#include "messages/each.inc"
