#include "engine/services/log_repeats.h"

#include <chrono>
#include <list>
#include <memory>

namespace engine {
namespace {

using Clock = std::chrono::steady_clock;

class Repeats {
public:
    Repeats(double seconds, std::function<void(const LogEntry&)> sink) : pause_(seconds), sink_(std::move(sink)) {}

    void operator()(const LogEntry& entry) {
        const auto now = Clock::now();
        int times = 1;
        for (auto line = lines_.begin(); line != lines_.end();) {
            const bool isSame = line->entry.kind == entry.kind && line->entry.text == entry.text &&
                                line->entry.trace == entry.trace;
            if (now - line->written < pause_) {
                if (isSame) return void(++line->heldBack);
                ++line;
                continue;
            }
            if (isSame)
                times += line->heldBack;
            else if (line->heldBack)
                Pass(line->entry, line->heldBack);
            line = lines_.erase(line);
        }
        Pass(entry, times);
        lines_.push_back({entry, now, 0});
    }

private:
    struct Line {
        LogEntry entry;
        Clock::time_point written;
        int heldBack;
    };
    void Pass(LogEntry entry, int times) {
        if (times > 1) entry.text += Format(" ({0} times)", times);
        sink_(entry);
    }

    std::chrono::duration<double> pause_;
    std::function<void(const LogEntry&)> sink_;
    std::list<Line> lines_;  // lines of the last `pause_`, with the number of repeats that were held back
};

}  // namespace

std::function<void(const LogEntry&)> OncePer(double seconds, std::function<void(const LogEntry&)> sink) {
    return [repeats = std::make_shared<Repeats>(seconds, std::move(sink))](const LogEntry& entry) {
        (*repeats)(entry);
    };
}

}  // namespace engine
