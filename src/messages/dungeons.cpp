#include "messages/dungeons.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/dungeons.def"
#include "messages/each.inc"
