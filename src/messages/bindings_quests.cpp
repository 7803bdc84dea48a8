#include "messages/bounty_quests.h"
#include "messages/daily_quests.h"
#include "messages/describe_record.h"
#include "messages/guild_alliances.h"
#include "messages/other_players.h"
#include "messages/quests.h"

template <>
struct engine::Convert<QuestGoals> : ConvertList<QuestGoals> {
    static QuestGoals From(const Value& v) {
        return Convert<std::vector<std::shared_ptr<MsgData_sQuestGoalInfo>>>::From(v);
    }
};

void RegisterQuestsMessages(engine::Registry& registry) {
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/guild_alliances.def"
#include "messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/other_players.def"
#include "messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/quests.def"
#include "messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/daily_quests.def"
#include "messages/each.inc"
#define RECORD DESCRIBE_RECORD
#define RECORDS "messages/bounty_quests.def"
#include "messages/each.inc"
}
