/*
 * Checks that preferences survive from run to run, and when they are written. Changes stay in
 * memory until `Flush`, a pause, quitting or the passing of time in `Frame` saves them to the file
 * "prefs". `Prefs::Forget` drops the memory, so the next access reads the file, as a new run
 * would. Tests of the timing replace the clock and advance it by hand.
 */
#include "engine/services/prefs.h"

#include <gtest/gtest.h>

#include "engine/objects/frame.h"
#include "engine/services/files.h"
#include "engine/services/log.h"
#include "engine/services/paths.h"
#include "kit/temp_folder.h"
#include "kit/wait.h"

namespace engine {
namespace {

class PrefsTest : public ::testing::Test {
protected:
    PrefsTest() {
        SetLogSink([](const LogEntry&) {});  // some tests cause errors
        ResetLogCounts();
        // The path has to point to the temporary folder before the first access, which loads the
        // file.
        Paths().persistentData = folder.Path();
        Prefs::Forget();
    }
    ~PrefsTest() override {
        Paths() = {};
        Prefs::Forget();
        SetLogSink({});
    }
    // Members are destroyed after the destructor's body, so the folder still exists while `Prefs`
    // lets go of it.
    kit::TempFolder folder;
};

TEST_F(PrefsTest, AreKeptBetweenRunsWithTheirTypes) {
    // The length is given because of the zero byte inside. The text isn't valid UTF-8 and must
    // still come back byte for byte.
    std::string odd("\xff\0 half a sign \xe4\xb8", 17);
    Prefs::SetInt("count", -5);
    Prefs::SetFloat("share", 1);
    Prefs::SetFloat("tenth", 0.1f);
    Prefs::SetText("text", odd);
    Prefs::SetText("gone", "x");
    ASSERT_TRUE(Prefs::Flush());
    // "gone" is already in the file, so the second `Flush` has to remove it there.
    Prefs::Delete("gone");
    ASSERT_TRUE(Prefs::Flush());
    Prefs::SetInt("unsaved", 1);
    Prefs::Forget();

    EXPECT_EQ(Prefs::GetInt("count"), -5);
    EXPECT_EQ(Prefs::GetFloat("share"), 1);
    EXPECT_EQ(Prefs::GetFloat("tenth"), 0.1f);
    EXPECT_EQ(Prefs::GetText("text"), odd);
    EXPECT_FALSE(Prefs::Has("gone"));
    EXPECT_FALSE(Prefs::Has("unsaved"));
    EXPECT_EQ(Prefs::GetInt("share", 7), 7);  // saved as a float
    EXPECT_EQ(Prefs::GetText("missing", "none"), "none");
    Prefs::DeleteAll();
    ASSERT_TRUE(Prefs::Flush());
    Prefs::Forget();
    EXPECT_FALSE(Prefs::Has("count"));
}

// A client that is killed may lose only the changes of the last second.
TEST_F(PrefsTest, AreSavedWithinASecond) {
    double now = 0;
    Clock::SetSources([&] { return now; }, {});
    ResetWorld();
    Prefs::SetInt("a", 1);
    for (int i = 0; i < 10; ++i) now += 0.1, Frame(0.1);
    // The file may appear a little after the frame that starts the write, so the test waits for
    // it.
    EXPECT_TRUE(kit::WaitFor([&] { return std::filesystem::exists(folder / "prefs"); }));
    // The clock refers to the local `now`, so it must be replaced before the test returns.
    Clock::SetSources({}, {});
    ResetWorld();
}

TEST_F(PrefsTest, AreSavedLaterWhenAWriteFails) {
    double now = 0;
    Clock::SetSources([&] { return now; }, {});
    ResetWorld();
    // Moves the clock and the frames on together, in steps of 0.1 seconds.
    const auto pass = [&](double seconds) {
        for (double end = now + seconds; now < end; now += 0.1) Frame(0.1);
    };
    Paths().persistentData = folder / "prefs/no folder";
    const auto isSaved = [&] { return std::filesystem::exists(folder / "prefs/no folder/prefs"); };
    const auto failOnce = [&] {
        ResetLogCounts();
        // A file named "prefs" stands where the path needs a folder, so the write fails. It is
        // removed after the error, which lets a later attempt succeed.
        WriteFileAtomically(folder / "prefs", std::string_view("in the way"));
        Prefs::SetText("account", "ann");
        pass(2);
        EXPECT_TRUE(kit::WaitFor([] { return LogCount(LogKind::Error) == 1; }));
        std::filesystem::remove(folder / "prefs");
    };
    failOnce();
    pass(2);
    Prefs::Forget();          // waits until no write is under way
    EXPECT_FALSE(isSaved());  // the next attempt comes some seconds later
    failOnce();
    // Each check moves the clock on by a second until the next attempt is due.
    EXPECT_TRUE(kit::WaitFor([&] { return pass(1), isSaved(); }));
    EXPECT_TRUE(Prefs::Flush());

    std::filesystem::remove_all(folder / "prefs");
    WriteFileAtomically(folder / "prefs", std::string_view("in the way"));
    Prefs::SetText("account", "bo");
    EXPECT_FALSE(Prefs::Flush());
    std::filesystem::remove(folder / "prefs");
    // The failed `Flush` kept the change, so this one writes it without another `SetText`.
    EXPECT_TRUE(Prefs::Flush());  // as on pause and quit
    EXPECT_TRUE(std::filesystem::exists(folder / "prefs/no folder/prefs"));
    Clock::SetSources({}, {});
    ResetWorld();
}

TEST_F(PrefsTest, AreSavedOnPauseAndQuit) {
    ResetWorld();
    Prefs::SetInt("a", 1);
    SetPaused(true);
    Prefs::Forget();
    EXPECT_EQ(Prefs::GetInt("a"), 1);
    SetPaused(false);
    Prefs::SetInt("a", 2);
    Quit();
    // The quit is carried out in this frame, which has to save the value before `Forget` drops it.
    Frame(0.1);
    Prefs::Forget();
    EXPECT_EQ(Prefs::GetInt("a"), 2);
    ResetWorld();
}

TEST_F(PrefsTest, StartEmptyWhenTheFileIsDamaged) {
    WriteFileAtomically(folder / "prefs", std::string("\xa1junk"));
    // A damaged file counts as empty and is logged once. It doesn't prevent later saving.
    EXPECT_EQ(Prefs::GetInt("a", 3), 3);
    EXPECT_EQ(LogCount(LogKind::Error), 1);
    Prefs::SetInt("a", 4);
    EXPECT_TRUE(Prefs::Flush());
}

}  // namespace
}  // namespace engine
