#pragma once
#include <gtest/gtest.h>

#include "engine/objects/frame.h"
#include "engine/objects/object.h"
#include "engine/objects/single.h"
#include "engine/services/log.h"

// A fresh, empty world for each test, with clocks that the test moves. A test fails on errors in the log that it
// didn't announce with `ExpectErrors`.
class World : public testing::Test {
protected:
    void SetUp() override;
    void TearDown() override;

    // Frames of `dt` until the seconds are over; without arguments one frame.
    void Step(double seconds = 0.02, double dt = 0.02);
    // All lines, or those that it names; other threads may be writing meanwhile.
    void ClearLog(const std::function<bool(const engine::LogEntry&)>& which = {});
    void ExpectErrors(int count) { expectedErrors_ += count; }  // errors, asserts and exceptions together

    double realTime = 0;
    std::int64_t utcTicks = 638000000000000000;
    std::vector<engine::LogEntry> log;  // all lines of this test

private:
    int expectedErrors_ = 0;
};
