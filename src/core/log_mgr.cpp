/*
 * Routes log lines to the engine's log, keeps the last errors and fires an event for them, and
 * writes a separate log file in the editor. `OnBegin` sets the switches, first from the current
 * debug flag and then from the settings. After `StartSaveLog`, the engine passes its log entries
 * to `LogCallback`, which fills `Records`, and `GetLosShow` turns these into text. `OnTick` writes
 * the queued lines. The state is static and outlives the component, so `Reset` restores it by
 * hand.
 */
#include "core/log_mgr.h"

#include <filesystem>
#include <fstream>

#include "core/common_setting.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/objects/single.h"
#include "engine/services/device.h"
#include "engine/services/paths.h"

namespace {

// Stands in for a writer when logging is off, because a sink calls its function without a null
// check.
void LogNull(std::string_view) {}

void SetSinks(bool on) {
    LogMgr::ConsoleLog.Set(on ? &engine::LogInfo : &LogNull);
    LogMgr::ConsoleError.Set(on ? &engine::LogError : &LogNull);
    LogMgr::ConsoleWarning.Set(on ? &engine::LogWarning : &LogNull);
}

const char* KindName(engine::LogKind kind) {
    // Indexed by the number of the kind, so the names must keep the order of `engine::LogKind`.
    constexpr const char* kNames[] = {"Error", "Assert", "Warning", "Log", "Exception"};
    return std::size_t(kind) < std::size(kNames) ? kNames[std::size_t(kind)] : "";  // scripts may pass any number
}

}  // namespace

// ---- switches

void LogMgr::init() { SetSinks(m_isDebug); }

void LogMgr::LoginInit() {
    const CommonSetting& settings = *CommonSetting::Instance();
    GMSwitch = settings.GetBoolValue("GMSwitch");
    DebugInfo = settings.GetBoolValue("DebugInfo");
    EnableLog = m_isDebug = settings.GetBoolValue("IS_DEBUG");
    SetSinks(m_isDebug);
    // Must follow `SetSinks`, which has just silenced all three sinks.
    if (!m_isDebug && settings.GetBoolValue("IS_PT_ERROR")) ConsoleError.Set(&engine::LogError);
}

void LogMgr::SetLogSwitch(bool value) {
    m_isDebug = value;
    if (value) engine::SetFrameRate(0);
    SetSinks(value);
}

void LogMgr::Reset() {
    engine::SetLogListener({});
    m_isDebug = GMSwitch = DebugInfo = true;
    EnableLog = ShowAILog = recordEventRuns = false;
    unheard = 0;
    sQueueMsg.clear();
    Records.clear();
    SetSinks(true);
}

// ---- writing

void LogMgr::WriteLog(std::string_view msg, LOG_TYPE type, bool) {
    switch (type) {
        case DEGUG_LOG:
            engine::LogInfo(msg);
            break;
        case WARNING_LOG:
            engine::LogWarning(msg);
            break;
        case ERROR_LOG:
            engine::LogError(msg);
            break;
    }
}

void LogMgr::Log(const std::string& logString, const std::string&, engine::LogKind type) {
    if (!m_isDebug) return;
    if (type == engine::LogKind::Error) ErrorLog(logString);
    if (type == engine::LogKind::Warning) WarningLog(logString);
    if (type == engine::LogKind::Log) DebugLog(logString);
}

void LogMgr::ThreadLog(std::string msg) { sQueueMsg.push_back(std::move(msg)); }

void LogMgr::OnWake() { engine::OnResetSingles(&LogMgr::Reset); }

void LogMgr::OnBegin() {
    init();
    LoginInit();
}

void LogMgr::OnTick() {
    if (sQueueMsg.empty()) return;
    const std::string line = std::move(sQueueMsg.front());
    sQueueMsg.pop_front();
    // Picks the template overload, so the line is dropped when `EnableLog` is off.
    Log(line);
}

// ---- the last errors

void LogMgr::StartSaveLog() {
    engine::SetLogListener(
        [](const engine::LogEntry& entry) { LogCallback(entry.text, entry.trace, entry.kind); });
}
void LogMgr::StopSaveLog() {
    // Pending entries must be delivered while the listener is still set, or they would be missing
    // from the records.
    engine::DeliverLog();
    engine::SetLogListener({});
}

void LogMgr::LogCallback(const std::string& condition, const std::string& stackTrace, engine::LogKind type) {
    if (type == engine::LogKind::Warning || type == engine::LogKind::Log) return;
    // With 20 records held, the next error pushes out the oldest.
    if (Records.size() == MaxLogRecord) Records.pop_front();
    Records.push_back({type, condition, stackTrace});

    // Listeners of GE_RECORD_LOG may log errors themselves. These errors are recorded, but fire no event, or the
    // events would never end.
    if (recordEventRuns) return;
    ++unheard;
    // A count above 1 means that an outer call is already at work, and its loop will fire this
    // event too. For example, error A sets the count to 1, then `DeliverLog` brings B, which sets
    // it to 2 and returns; the loop fires twice.
    if (unheard > 1) return;
    engine::DeliverLog();  // also records errors that were logged earlier but not delivered yet
    for (; unheard > 0; --unheard) {
        recordEventRuns = true;
        engine::Guard("the listeners of GE_RECORD_LOG", [] { Fire(GE_RECORD_LOG, EventParameter::Get()); });
        // Must come before the flag is cleared: errors that the listeners logged are then recorded
        // without raising `unheard`.
        engine::DeliverLog();
        recordEventRuns = false;
    }
}

std::string LogMgr::GetLosShow() {
    engine::DeliverLog();
    std::string text;
    for (const LogRecord& record : Records) {
        text += engine::Format("{0} - {1}\n", KindName(record.Type), record.Condition);
        if (record.Type == engine::LogKind::Exception) text += record.StackTrace + "\n";
    }
    return text;
}

// ---- the developers' log file

void LogMgr::Log(LogLevel logLevel, const std::string& strChannel, const std::string& strMessage) {
    constexpr const char* kLevels[] = {"INFO", "WARNING", "ERROR"};
    const auto level = std::size_t(logLevel);
    if (engine::Device().platform != engine::Platform::Editor || level >= std::size(kLevels)) return;
    static std::ofstream writer;
    if (!writer.is_open()) {
        std::string folder = engine::Paths().applicationData.generic_string();
        // Cuts the path at its last "/Assets", so "/game/Assets" becomes "/game/Log". A path
        // without that part is kept whole.
        folder = folder.substr(0, folder.rfind("/Assets")) + "/Log";
        std::error_code error;
        std::filesystem::create_directories(folder, error);
        // The first successful opening in a run empties the file. If opening fails, the line is
        // lost and the next call tries again.
        writer.open(folder + "/log.log", std::ios::trunc);
    }
    writer << engine::Format(" <{0}, {1}, {2}>: {3}", engine::TruncToInt64(engine::Clock::Now() * 1000),
                             kLevels[level], engine::PlainLines(strChannel), engine::PlainLines(strMessage))
           << std::endl;
}
void LogMgr::WriteLog(LogLevel logLevel, const std::string& strChannel, const std::string& strMessage) {
    Log(logLevel, strChannel, strMessage);
}
