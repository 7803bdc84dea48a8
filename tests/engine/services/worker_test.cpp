/*
 * Checks background workers and the queue of posted functions. A Worker runs its body on a thread,
 * and the body loops on Wait(), which turns false when the worker has to stop. Functions given to
 * Post() wait until RunPosted() is called. The log sink and its counts are global, so tests put
 * them back.
 */
#include "engine/services/worker.h"

#include <gtest/gtest.h>

#include <chrono>
#include <memory>
#include <stdexcept>

#include "engine/objects/post.h"
#include "engine/services/log.h"

namespace engine {
namespace {

using SteadyClock = std::chrono::steady_clock;

TEST(Worker, WakesStopsAndJoins) {
    std::atomic<int> rounds = 0;
    auto begin = SteadyClock::now();
    {
        Worker worker("test", [&](Worker& self) {
            while (self.Wait(60)) ++rounds;
        });
        // Awaits each round before the next wake-up, so the count doesn't depend on how
        // overlapping wake-ups are treated.
        for (int i = 1; i <= 3; ++i) {
            worker.Wake();
            while (rounds < i) std::this_thread::yield();
        }
        EXPECT_FALSE(worker.Ended());
    }
    // Leaving the block stopped and joined the worker, without another round or the 60 seconds of
    // Wait().
    EXPECT_EQ(rounds, 3);
    EXPECT_LT(SteadyClock::now() - begin, std::chrono::seconds(60));
}

TEST(Worker, LogsExceptionsOfItsBody) {
    ResetLogCounts();
    std::string text;
    SetLogSink([&](const LogEntry& entry) { text = entry.trace + ": " + entry.text; });
    Worker worker("loader", [](Worker&) { throw std::runtime_error("disk full"); });
    worker.Join();
    SetLogSink(nullptr);
    EXPECT_TRUE(worker.Ended());
    EXPECT_EQ(text, "in loader: disk full");
    EXPECT_EQ(LogCount(LogKind::Exception), 1);
    ResetLogCounts();
}

TEST(Worker, JoinAllAlsoEndsWorkersStartedByWorkers) {
    std::unique_ptr<Worker> inner;
    std::atomic<int> ended = 0;
    auto wait = [&](Worker& self) {
        while (self.Wait(60)) {
        }
        ++ended;
    };
    Worker outer("outer", [&](Worker& self) {
        wait(self);
        // Starts when the outer worker is already stopping, so JoinAll() has to look for new
        // workers again.
        inner = std::make_unique<Worker>("inner", wait);
    });
    Worker::JoinAll();
    EXPECT_EQ(ended, 2);
    ASSERT_TRUE(inner);
    EXPECT_TRUE(inner->Ended());
}

TEST(Post, RunsInOrderAndSurvivesErrors) {
    DropPosted();
    ResetLogCounts();
    SetLogSink([](const LogEntry&) {});
    std::string seen;
    Worker worker("poster", [&](Worker&) {
        Post([&] { seen += 'a'; });
        // Not a std::exception, yet it is logged and the next function still runs.
        Post([&] { throw 5; });
        Post([&] {
            seen += 'b';
            Post([&] { seen += 'c'; });
        });
    });
    worker.Join();
    EXPECT_EQ(seen, "");
    // "c" is posted during this call and has to wait for the next one.
    RunPosted();
    EXPECT_EQ(seen, "ab");
    RunPosted();
    EXPECT_EQ(seen, "abc");
    EXPECT_EQ(LogCount(LogKind::Exception), 1);
    SetLogSink(nullptr);
    ResetLogCounts();
    auto held = std::make_shared<int>();
    Post([held] {});
    DropPosted();
    // Dropping a function also destroys what it holds.
    EXPECT_EQ(held.use_count(), 1);
    RunPosted();
}

}  // namespace
}  // namespace engine
