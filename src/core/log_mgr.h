#pragma once
#include <atomic>
#include <deque>
#include <string>
#include <string_view>

#include "engine/objects/object.h"
#include "engine/services/log.h"

enum class LogLevel { INFO = 0, WARNING = 1, ERROR = 2 };

// The log functions of the game code and the scripts. `Log`, `LogWarning` and `LogError` fill placeholders.
// `ConsoleLog`, `ConsoleWarning` and `ConsoleError` take a finished text, from any thread. The setting "IS_DEBUG"
// switches all of them on or off; "IS_PT_ERROR" keeps `ConsoleError` on.
class LogMgr : public engine::Component {
public:
    enum LOG_TYPE { DEGUG_LOG = 0, WARNING_LOG = 1, ERROR_LOG = 2 };

    // A function that writes log lines. The main thread may replace it while other threads write.
    class Sink {
    public:
        using MsgLog = void (*)(std::string_view strMsg);
        constexpr explicit Sink(MsgLog writer) : writer_(writer) {}
        void operator()(std::string_view text) const { writer_.load(std::memory_order_relaxed)(text); }
        void Set(MsgLog writer) { writer_.store(writer, std::memory_order_relaxed); }

    private:
        std::atomic<MsgLog> writer_;
    };
    static inline Sink ConsoleLog{&engine::LogInfo};
    static inline Sink ConsoleError{&engine::LogError};
    static inline Sink ConsoleWarning{&engine::LogWarning};

    static void init();
    static void LoginInit();  // sets the switches as the settings say, except `ShowAILog`
    static void SetLogSwitch(bool value);
    static bool isDebug() { return m_isDebug; }
    static inline bool GMSwitch = true;
    static inline bool DebugInfo = true;
    static inline std::atomic<bool> EnableLog = false;
    static inline bool ShowAILog = false;

    template <class... Args>
    static void Log(std::string_view format, const Args&... args) {
        if (EnableLog) engine::LogInfo(engine::Format(format, args...));
    }
    template <class... Args>
    static void LogWarning(std::string_view format, const Args&... args) {
        if (EnableLog) engine::LogWarning(engine::Format(format, args...));
    }
    template <class... Args>
    static void LogError(std::string_view format, const Args&... args) {
        if (EnableLog) engine::LogError(engine::Format(format, args...));
    }
    template <class... Args>
    static void LogAI(std::string_view format, const Args&... args) {
        if (ShowAILog) LogWarning(format, args...);
    }

    // These depend on `isDebug` instead of `EnableLog`. Errors and warnings without arguments are always written.
    template <class... Args>
    static void ErrorLog(std::string_view fort, const Args&... args) {
        if (sizeof...(Args) == 0 || m_isDebug) WriteLog(engine::Format(fort, args...), ERROR_LOG);
    }
    template <class... Args>
    static void WarningLog(std::string_view fort, const Args&... args) {
        if (sizeof...(Args) == 0 || m_isDebug) WriteLog(engine::Format(fort, args...), WARNING_LOG);
    }
    template <class... Args>
    static void DebugLog(std::string_view fort, const Args&... args) {
        if (m_isDebug) WriteLog(engine::Format(fort, args...), DEGUG_LOG);
    }
    static void WriteLog(std::string_view msg, LOG_TYPE type, bool _showInConsole = false);
    static void Log(const std::string& logString, const std::string& stackTrace, engine::LogKind type);

    static void ThreadLog(std::string msg);  // queues the line; each frame writes one of them

    // Between `StartSaveLog` and `StopSaveLog`, the last errors are recorded, and each fires `GE_RECORD_LOG`,
    // unless a listener of that event has logged it. `GetLosShow` returns them as text.
    static void StartSaveLog();
    static void StopSaveLog();
    static void LogCallback(const std::string& condition, const std::string& stackTrace, engine::LogKind type);
    static std::string GetLosShow();

    // Writes to a log file in the editor. Does nothing on other platforms.
    static void Log(LogLevel logLevel, const std::string& strChannel, const std::string& strMessage);
    static void WriteLog(LogLevel logLevel, const std::string& strChannel, const std::string& strMessage);

    void OnWake() override;
    void OnBegin() override;
    void OnTick() override;

    static void Describe(engine::Class<LogMgr>& c);

private:
    static void Reset();
    struct LogRecord {
        engine::LogKind Type;
        std::string Condition;
        std::string StackTrace;
    };
    static constexpr std::size_t MaxLogRecord = 20;

    static inline std::atomic<bool> m_isDebug = true;
    static inline std::deque<std::string> sQueueMsg;
    static inline std::deque<LogRecord> Records;
    static inline bool recordEventRuns = false;
    static inline int unheard = 0;  // recorded errors that haven't fired their event yet
};
