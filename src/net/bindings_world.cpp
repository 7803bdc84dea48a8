/*
 * Describes the account, scene, chat and frame records for the scripts.
 */
#include "net/describe_record.h"
#include "net/messages/account.h"
#include "net/messages/chat.h"
#include "net/messages/frames.h"
#include "net/messages/scene.h"

void RegisterWorldMessages(engine::Registry& registry) {
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/account.def"
#include "net/messages/each.inc"
#define RECORD DESCRIBE_RECORD
// `RECORDS` names one list at a time: it must be undefined again by now, since a macro can't be
// redefined with different text.
#define RECORDS "net/messages/scene.def"
#include "net/messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/chat.def"
#include "net/messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "net/messages/frames.def"
#include "net/messages/each.inc"
}
