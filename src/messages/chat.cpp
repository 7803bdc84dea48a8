#include "messages/chat.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/chat.def"
#include "messages/each.inc"
