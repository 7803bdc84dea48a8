#include "messages/describe_record.h"
#include "messages/dungeons.h"
#include "messages/secret_dungeons.h"
#include "messages/skills.h"

void RegisterFightsMessages(engine::Registry& registry) {
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/skills.def"
#include "messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/dungeons.def"
#include "messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/secret_dungeons.def"
#include "messages/each.inc"
}
