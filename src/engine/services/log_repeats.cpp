#include "engine/services/log_repeats.h"

#include <list>
#include <memory>
#include <utility>

namespace engine {
namespace {

class Repeats {
public:
    Repeats(double seconds, std::function<void(const LogEntry&)> sink) : pause_(seconds), sink_(std::move(sink)) {}

    void operator()(const LogEntry& entry) {
        bool isHeldBack = false;
        std::erase_if(lines_, [&](Line& line) {
            const bool isSame =
                line.entry.kind == entry.kind && line.entry.text == entry.text && line.entry.trace == entry.trace;
            if (entry.time - line.written >= pause_) {
                if (!line.heldBack) return true;
                Pass(line.entry, std::exchange(line.heldBack, 0));
                if (!isSame) return true;
                line.written = entry.time;
            }
            if (isSame) {
                line.entry.time = entry.time;
                ++line.heldBack;
                isHeldBack = true;
            }
            return false;
        });
        if (isHeldBack) return;
        Pass(entry, 1);
        lines_.push_back({entry, entry.time, 0});
    }

private:
    struct Line {
        LogEntry entry;  // with the time of the last repeat
        std::chrono::steady_clock::time_point written;
        int heldBack;  // repeats since then
    };
    void Pass(LogEntry entry, int times) {
        if (times > 1) entry.text += Format(" ({0} times)", times);
        sink_(entry);
    }

    std::chrono::duration<double> pause_;
    std::function<void(const LogEntry&)> sink_;
    std::list<Line> lines_;  // lines of the last `pause_`
};

}  // namespace

std::function<void(const LogEntry&)> OncePer(double seconds, std::function<void(const LogEntry&)> sink) {
    return [repeats = std::make_shared<Repeats>(seconds, std::move(sink))](const LogEntry& entry) {
        (*repeats)(entry);
    };
}

}  // namespace engine
