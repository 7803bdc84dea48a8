#pragma once
#include <gtest/gtest.h>

#include "engine/objects/frame.h"
#include "engine/objects/object.h"
#include "engine/objects/single.h"
#include "engine/services/log.h"

// Gives each test a new, empty world, and clocks that only the test advances. An error in the log fails the test,
// unless the test has announced it with `ExpectErrors`. Switches of the log and keys that a test changes get their
// old values back.
class World : public testing::Test {
protected:
    ~World() override;
    void SetUp() override;
    void TearDown() override;

    // Runs frames of `dt` seconds until `seconds` have passed, but at least one frame.
    void Step(double seconds = 0.02, double dt = 0.02);
    // Deletes all log lines, or those for which `which` returns true. Other threads may write to the log at the
    // same time.
    void ClearLog(const std::function<bool(const engine::LogEntry&)>& which = {});
    void ExpectErrors(int count) { expectedErrors_ += count; }  // counts errors, failed asserts and exceptions

    double realTime = 0;
    std::int64_t utcTicks = 638000000000000000;
    std::vector<engine::LogEntry> log;  // the lines of this test, except those that `ClearLog` has deleted

private:
    int expectedErrors_ = 0;
};
