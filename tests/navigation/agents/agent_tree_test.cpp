#include "navigation/agents/agent_tree.h"

#include "kit/world.h"

namespace {

using enum agent_tree::Status;

struct AgentTree : World {};

// A fighter whose second wait ended at once would begin its next attack before the last one is over.
TEST_F(AgentTree, WaitsAgainInEachRound) {
    const agent_tree::Node wait = agent_tree::Wait(0.5f);
    for (int round = 0; round < 2; ++round) {
        EXPECT_EQ(wait(), Running);
        Step(0.25);
        EXPECT_EQ(wait(), Running);
        Step(0.25);
        EXPECT_EQ(wait(), Success);
    }
}

}  // namespace
