#include "messages/appearance.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/appearance.def"
#include "messages/each.inc"
