#pragma once
#include "messages/record.h"

struct MsgData_sQuestGoalInfo;

// Three on the wire, some of them empty. A quest that the server sent alone has as many as it said.
struct QuestGoals : std::vector<std::shared_ptr<MsgData_sQuestGoalInfo>> {
    static constexpr std::size_t kOnWire = 3;
    QuestGoals() : vector(kOnWire) {}
    QuestGoals(vector goals) : vector(std::move(goals)) {}
};

#define RECORDS "messages/quests.def"
#include "messages/declare.inc"
