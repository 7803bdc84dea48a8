#pragma once
#include <chrono>
#include <functional>
#include <string>
#include <string_view>

#include "engine/services/text.h"

namespace engine {

// The log. Any thread may write to it; the listener is called on the main thread.
enum class LogKind { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 };

void WriteLog(LogKind kind, std::string_view text, std::string_view trace = {});
inline void LogInfo(std::string_view text) { WriteLog(LogKind::Log, text); }
inline void LogWarning(std::string_view text) { WriteLog(LogKind::Warning, text); }
inline void LogError(std::string_view text) { WriteLog(LogKind::Error, text); }

struct LogEntry {
    LogKind kind;
    std::string text;
    std::string trace;
    std::chrono::steady_clock::time_point time = std::chrono::steady_clock::now();
};
// Makes a text safe for a console or a file: replaces control characters, which could steer a terminal, and
// indents further lines, so that none of them looks like a log entry. Log lines may contain text from strangers.
std::string PlainLines(std::string_view text);

// Replaces the function that writes the lines; the default prints them to the standard streams. It is called on
// the thread that logs, under a lock.
void SetLogSink(std::function<void(const LogEntry&)> sink);
// Sets a function that gets each line on the main thread, in the next frame at the latest.
void SetLogListener(std::function<void(const LogEntry&)> listener);
void DeliverLog();           // called by each frame
int LogCount(LogKind kind);  // lines written since the last reset; tests fail on unexpected ones
void ResetLogCounts();

}  // namespace engine
