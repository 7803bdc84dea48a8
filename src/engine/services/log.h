#pragma once
#include <atomic>
#include <functional>
#include <string>
#include <string_view>

#include "engine/services/text.h"

namespace engine {

// The engine's console. Any thread may write; the log event is delivered on the main thread.
enum class LogKind { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 };

void WriteLog(LogKind kind, std::string_view text, std::string_view trace = {});
inline void LogInfo(std::string_view text) { WriteLog(LogKind::Log, text); }
inline void LogWarning(std::string_view text) { WriteLog(LogKind::Warning, text); }
inline void LogError(std::string_view text) { WriteLog(LogKind::Error, text); }

struct LogEntry {
    LogKind kind;
    std::string text;
    std::string trace;
};
// For a console or a file: no control characters, which would steer a terminal, and further lines stand indented,
// so that none of them looks like an entry. Names and chat come from other players.
std::string PlainLines(std::string_view text);

// Where lines go; the default prints to the standard streams. Called on the writing thread, under a lock.
void SetLogSink(std::function<void(const LogEntry&)> sink);
// Who hears of each line on the main thread, in the frame after it was written at the latest.
void SetLogListener(std::function<void(const LogEntry&)> listener);
void DeliverLog();           // called by the frame
int LogCount(LogKind kind);  // lines written since the last reset; tests fail on unexpected ones
void ResetLogCounts();

}  // namespace engine
