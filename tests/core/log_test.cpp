#include "core/common_setting.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/missing_content.h"
#include "kit/client.h"
#include "script/lua_mgr.h"

namespace {

using Lines = std::vector<std::string>;

class Log : public Client {
protected:
    Lines Written() {
        Lines lines;
        for (const auto& entry : log)
            if (!entry.text.starts_with("res version")) lines.push_back(entry.text);
        ClearLog();
        return lines;
    }
};

TEST_F(Log, SettingsReturnDefaultsForMissingAndInvalidValues) {
    Ship("one = 1\nyes = true\nratio = 1.5\nword = a=b\\nc\none = 2");
    CommonSetting& settings = *CommonSetting::Instance();
    EXPECT_EQ(settings.GetIntValue("one"), 2);
    EXPECT_TRUE(settings.GetBoolValue("one"));
    EXPECT_FALSE(settings.GetBoolValue("yes"));
    EXPECT_FALSE(settings.GetBoolValue("nothing"));
    EXPECT_EQ(settings.GetIntValue("yes"), 0);
    EXPECT_EQ(settings.GetIntValue("nothing"), -1);
    EXPECT_EQ(settings.GetFloatValue("ratio"), 1.5f);
    EXPECT_EQ(settings.GetFloatValue("word"), 0);
    EXPECT_EQ(settings.GetFloatValue("nothing"), -1);
    EXPECT_EQ(settings.GetStringValue("word"), "a=b\nc");
    ExpectErrors(2);  // each invalid value is logged once
}

TEST_F(Log, ReloadingTheSettingsFiresAnEvent) {
    Ship("one = 1");
    int changes = 0;
    CoreEntry::gEventMgr()->AddListener(GE_MSG_CLIENTSETTINGS_CHANGE, [&](GameEvent, EventArg p) {
        ++changes;
        EXPECT_TRUE(p);
        EXPECT_EQ(CommonSetting::Instance()->GetIntValue("one"), 3);
    });
    EXPECT_EQ(CommonSetting::Instance()->GetIntValue("one"), 1);
    EXPECT_EQ(changes, 0);
    Ship("one = 3");
    CommonSetting::Instance()->ReLoadClientSettingData();
    EXPECT_EQ(changes, 1);
}

TEST_F(Log, DevelopersGetAFile) {
    engine::Paths().applicationData = Folder() / "Game/Assets";
    const auto write = [] {
        LogMgr::Log(LogLevel::WARNING, "net", "slow");
        LogMgr::WriteLog(LogLevel::ERROR, "ui", "two\nlines");
    };
    write();
    EXPECT_FALSE(std::filesystem::exists(Folder() / "Game"));
    engine::Device().platform = engine::Platform::Editor;
    Step(1.5, 0.5);
    write();
    EXPECT_EQ(engine::ReadFile(Folder() / "Game/Log/log.log"),
              " <1500, WARNING, net>: slow\n <1500, ERROR, ui>: two\n    lines\n");
}

TEST_F(Log, SettingsDecideWhichFunctionsWrite) {
    LogMgr::ConsoleLog("sink");
    LogMgr::Log("formatted");  // writes nothing before the settings are read
    EXPECT_EQ(Written(), Lines{"sink"});

    struct Case {
        const char* settings;
        Lines written;
    };
    const Case cases[] = {
        {"IS_DEBUG = 1", {"a", "b", "c", "d 1", "e {0}", "f", "g 2"}},
        {"IS_DEBUG = 0", {"e {0}"}},
        {"IS_PT_ERROR = 1", {"b", "e {0}"}},
    };
    for (const Case& c : cases) {
        Ship(c.settings);
        CommonSetting::Instance()->ReLoadClientSettingData();
        LogMgr::LoginInit();
        LogMgr::ConsoleLog("a");
        LogMgr::ConsoleError("b");
        LogMgr::ConsoleWarning("c");
        LogMgr::Log("d {0}", 1);
        LogMgr::WarningLog("e {0}");
        LogMgr::DebugLog("f");
        LogMgr::ErrorLog("g {0}", 2);
        EXPECT_EQ(Written(), c.written) << c.settings;
    }
}

TEST_F(Log, TheSwitchesApplyToScripts) {
    Ship("");
    ShipScript("");
    CoreEntry::gLuaMgr();
    LogMgr::LoginInit();
    Written();
    LuaMgr::DoString("LogMgr.WarningLog('a {0}') LogMgr.WarningLog('b {0}', 1)");
    EXPECT_EQ(Written(), Lines{"a {0}"});
    LogMgr::SetLogSwitch(true);
    LuaMgr::DoString("LogMgr.WarningLog('a {0}') LogMgr.WarningLog('b {0}', 1)");
    EXPECT_EQ(Written(), (Lines{"a {0}", "b 1"}));
}

TEST_F(Log, MissingContentIsReportedOnce) {
    for (int i = 0; i < 3; ++i) {
        TellMissing("no file Hut");
        TellMissingRow("t_monster", 0);  // 0 means: none
        TellMissingRow("t_monster", 7);
    }
    EXPECT_EQ(Written(), (Lines{"Missing content: no file Hut", "Missing content: t_monster has no row 7"}));
}

TEST_F(Log, QueuedLinesAreWrittenOnePerFrame) {
    Ship("IS_DEBUG = 1");
    CoreEntry::gLogMgr();
    Step();
    LogMgr::ThreadLog("{0}");
    LogMgr::ThreadLog("two");
    Step();
    EXPECT_EQ(Written(), Lines{"{0}"});
    Step();
    EXPECT_EQ(Written(), Lines{"two"});
}

TEST_F(Log, ErrorsAreRecordedImmediately) {
    ExpectErrors(2);
    CoreEntry::gLogMgr();
    LogMgr::StartSaveLog();
    LogMgr::ErrorLog("boom");
    EXPECT_EQ(LogMgr::GetLosShow(), "Error - boom\n");
    LogMgr::ErrorLog("late");
    LogMgr::StopSaveLog();
    EXPECT_EQ(LogMgr::GetLosShow(), "Error - boom\nError - late\n");
}

TEST_F(Log, ScriptsPassAnyNumberOfArguments) {
    ShipScript("");
    CoreEntry::gLuaMgr();
    ClearLog();
    LuaMgr::DoString(R"(
        LogMgr.EnableLog = true
        LogMgr.Log('{0}{1}{2}{3}{4}{5}{6}', 1, 2.5, 'c', true, nil, 6, 7)
        LogMgr.Log('{0} has {1}', 'he', 2)
        LogMgr.Log('{0} has {1}', 'she', nil)
        LogMgr.Log('as a warning', 'trace', 2)
    )");
    EXPECT_EQ(log.back().kind, engine::LogKind::Warning);
    EXPECT_EQ(Written(), (Lines{"12.5cTrue67", "he has 2", "she has ", "as a warning"}));
}

TEST_F(Log, TheLastErrorsAreRecordedAndFireEvents) {
    CoreEntry::gLogMgr();
    Step();
    int fired = 0;
    bool fails = false;
    CoreEntry::gEventMgr()->AddListener(GE_RECORD_LOG, [&](GameEvent, EventArg) {
        ++fired;
        engine::LogError("from a listener");  // must not fire the event endlessly
        if (fails) throw std::runtime_error("fails");
    });
    LogMgr::StartSaveLog();
    engine::LogWarning("no error");
    engine::WriteLog(engine::LogKind::Exception, "first", "trace");
    Step();
    EXPECT_EQ(fired, 1);
    Step(0.1);
    EXPECT_EQ(fired, 1);
    EXPECT_EQ(LogMgr::GetLosShow(), "Exception - first\ntrace\nError - from a listener\n");

    fired = 0;
    for (const char* error : {"second", "third"}) engine::LogError(error);
    Step();
    EXPECT_EQ(fired, 2) << "one event for each error";

    fails = true;
    for (const char* error : {"fourth", "fifth"}) engine::LogError(error);
    Step();
    fails = false;
    engine::LogError("sixth");
    Step();
    EXPECT_EQ(fired, 5) << "also when a listener throws";

    LogMgr::StopSaveLog();
    for (int i = 0; i < 19; ++i) LogMgr::LogCallback(std::to_string(i), "", engine::LogKind::Assert);
    const std::string shown = LogMgr::GetLosShow();
    EXPECT_TRUE(shown.starts_with("Assert - 0\n") || shown.starts_with("Error - from a listener\n")) << shown;
    EXPECT_EQ(std::ranges::count(shown, '\n'), 20);
    ClearLog();
}

}  // namespace
