#include "engine/services/log.h"

#include <array>
#include <atomic>
#include <cstdio>
#include <deque>
#include <exception>
#include <mutex>

#include "engine/services/log_repeats.h"

namespace engine {
namespace {

struct Console {
    std::mutex lock;
    std::function<void(const LogEntry&)> sink;
    std::deque<LogEntry> waiting;
    bool listening = false;
    std::array<std::atomic<int>, 5> counts{};
};
// Never destroyed: threads and destructors may still write while the program ends.
Console& TheConsole() {
    static Console& console = *new Console;
    return console;
}
std::function<void(const LogEntry&)>& Listener() {  // main thread only
    static auto& listener = *new std::function<void(const LogEntry&)>;
    return listener;
}

void Print(const LogEntry& entry) {
    constexpr const char* kNames[] = {"error", "assert", "warning", nullptr, "exception"};
    const char* name = kNames[int(entry.kind)];
    std::FILE* out = name ? stderr : stdout;
    if (name) std::fprintf(out, "%s: ", name);
    const std::string text = PlainLines(entry.text);
    std::fwrite(text.data(), 1, text.size(), out);
    if (!entry.trace.empty()) std::fprintf(out, "\n  %s", PlainLines(entry.trace).c_str());
    std::fputc('\n', out);
    std::fflush(out);
}

void Write(LogEntry entry, bool deliver) {
    static const auto& print = *new auto(OncePer(1, &Print));
    Console& console = TheConsole();
    ++console.counts[std::size_t(entry.kind)];
    std::lock_guard guard(console.lock);
    if (console.sink)
        console.sink(entry);
    else
        print(entry);
    if (deliver && console.listening) console.waiting.push_back(std::move(entry));
}

}  // namespace

std::string PlainLines(std::string_view text) {
    std::string plain;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const auto c = static_cast<unsigned char>(text[i]);
        // The byte pairs C2 80 to C2 9F are control characters, too.
        const bool isPair = c == 0xC2 && i + 1 < text.size() && static_cast<unsigned char>(text[i + 1]) < 0xA0;
        if (c == '\n')
            plain += "\n    ";
        else if (c == '\t' || (c >= ' ' && c != 0x7F && !isPair))
            plain += text[i];
        else
            plain += '?';
        if (isPair) ++i;
    }
    return plain;
}

void WriteLog(LogKind kind, std::string_view text, std::string_view trace) {
    Write({kind, std::string(text), std::string(trace)}, true);
}

void SetLogSink(std::function<void(const LogEntry&)> sink) {
    std::lock_guard guard(TheConsole().lock);
    TheConsole().sink = std::move(sink);
}

void SetLogListener(std::function<void(const LogEntry&)> listener) {
    Listener() = std::move(listener);
    std::lock_guard guard(TheConsole().lock);
    TheConsole().listening = bool(Listener());
    if (!Listener()) TheConsole().waiting.clear();
}

// Delivers only the lines that are queued now, because a listener may write more. Takes them off the queue one by
// one, because a listener may call this function itself.
void DeliverLog() {
    Console& console = TheConsole();
    std::unique_lock guard(console.lock);
    for (std::size_t left = console.waiting.size(); left > 0 && !console.waiting.empty(); --left) {
        LogEntry entry = std::move(console.waiting.front());
        console.waiting.pop_front();
        guard.unlock();
        auto listener = Listener();  // a copy, because the listener may replace itself
        try {
            if (listener) listener(entry);
        } catch (const std::exception& error) {
            // Don't deliver this line: the listener would get its own errors for ever.
            Write({LogKind::Exception, error.what(), "in the log's listener"}, false);
        } catch (...) {
            Write({LogKind::Exception, "an unknown error", "in the log's listener"}, false);
        }
        guard.lock();
    }
}

int LogCount(LogKind kind) { return TheConsole().counts[std::size_t(kind)]; }
void ResetLogCounts() {
    for (auto& count : TheConsole().counts) count = 0;
}

}  // namespace engine
