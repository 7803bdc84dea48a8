#pragma once
#include <atomic>
#include <deque>
#include <string>
#include <string_view>

#include "engine/objects/object.h"
#include "engine/services/log.h"

enum class LogLevel { INFO = 0, WARNING = 1, ERROR = 2 };

// The client's one logging front. `Log`, `LogWarning` and `LogError` fill placeholders and write only while the
// setting "IS_DEBUG" is on; the sinks `ConsoleLog`, `ConsoleWarning` and `ConsoleError` take a plain text from any
// thread.
class LogMgr : public engine::Component {
public:
    enum LOG_TYPE { DEGUG_LOG = 0, WARNING_LOG = 1, ERROR_LOG = 2 };

    // A sink is one pointer that the main thread replaces while others write.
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
    static void LoginInit();  // by the settings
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

    // These follow the debug switch instead; errors and warnings without arguments are always written.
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

    static void ThreadLog(std::string msg);  // written in a later frame, one line a frame

    // The last errors, kept between `StartSaveLog` and `StopSaveLog`; each fires `GE_RECORD_LOG`.
    static void StartSaveLog();
    static void StopSaveLog();
    static void LogCallback(const std::string& condition, const std::string& stackTrace, engine::LogKind type);
    static std::string GetLosShow();

    // The log file of the development desktop; nothing elsewhere.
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
    static inline int unheard = 0;  // errors whose event is still to come
};
