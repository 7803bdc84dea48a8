#pragma once
#include "messages/record.h"

struct MsgData_sQuestGoalInfo;

// The goals of a quest in the quest list. Messages always contain three, of which some may be empty. The list may
// have another length when it comes from a message about a single quest.
struct QuestGoals : std::vector<std::shared_ptr<MsgData_sQuestGoalInfo>> {
    static constexpr std::size_t kOnWire = 3;
    QuestGoals() : vector(kOnWire) {}
    QuestGoals(vector goals) : vector(std::move(goals)) {}
};

#define RECORDS "messages/quests.def"
#include "messages/declare.inc"
