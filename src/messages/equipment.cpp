#include "messages/equipment.h"

#include "messages/codec.h"

#define RECORD DEFINE_RECORD
#define RECORDS "messages/equipment.def"
#include "messages/each.inc"
