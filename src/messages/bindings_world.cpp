#include "messages/account.h"
#include "messages/chat.h"
#include "messages/describe_record.h"
#include "messages/frames.h"
#include "messages/scene.h"

void RegisterWorldMessages(engine::Registry& registry) {
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/account.def"
#include "messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/scene.def"
#include "messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/chat.def"
#include "messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/frames.def"
#include "messages/each.inc"
}
