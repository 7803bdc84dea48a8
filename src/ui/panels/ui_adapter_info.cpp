/*
 * Asks the Android host for the screen's notches and stores the widest one in UIAdapterInfo.
 * InitInfo gets the activity and the notch manager, AskForNotches makes the request on the host's
 * UI thread, and NotchInfoCallback receives the answer and posts it to the main thread. Nothing
 * waits for the answer, so InitInfo returns before the values can be relied on.
 */
#include "ui/panels/ui_adapter_info.h"

#include <cstdlib>

#include "engine/objects/frame.h"
#include "engine/objects/post.h"
#include "engine/services/host_bridge.h"
#include "engine/services/log.h"
#include "engine/services/math.h"

using engine::Host;
using engine::HostAs;
using engine::HostHandle;
using engine::HostValues;

namespace {

struct NotchRect {
    int left = 0, top = 0, right = 0, bottom = 0;
    // Subtracts as double, so that extreme edges can't overflow an int. The order of the edges
    // doesn't matter: 200 and 100 give a width of 100, as do 100 and 200.
    int Width() const { return engine::TruncToInt(std::abs(double(right) - left)); }
};

NotchRect ReadRect(const engine::HostValue& rect) {
    const auto field = [&](const char* name) { return HostAs<std::int32_t>(Host().Get(rect, name)); };
    return {field("left"), field("top"), field("right"), field("bottom")};
}

// Returns the widest of the screen's notches.
NotchRect WidestNotch(const HostHandle& info) {
    // Starts with a width of 0, so a missing or empty list gives a rectangle of zeros. Among equal
    // widths the first wins: of 80, 120 and 120, the second notch is returned.
    NotchRect widest;
    const HostHandle rects = HostAs<HostHandle>(Host().Get(info, "notchRects"));
    const int count = rects ? HostAs<std::int32_t>(Host().Call(rects, "size")) : 0;
    for (std::int32_t i = 0; i < count; ++i)
        if (const NotchRect rect = ReadRect(Host().Call(rects, "get", {i})); rect.Width() > widest.Width())
            widest = rect;
    return widest;
}

// The host calls this on a thread of its own, so the result is posted to the main thread.
class NotchInfoCallback : public engine::HostListener {
public:
    void OnCall(std::string_view method, const HostValues& args) override {
        // Any other method, or a result without an object, ends up as null and is ignored.
        const HostHandle info = method == "onResult" && !args.empty() ? HostAs<HostHandle>(args[0]) : nullptr;
        if (!info) return;
        // The host's objects are read here, on the calling thread. The posted function carries
        // just a bool and four numbers and needs no host handle later.
        engine::Post([hasNotch = HostAs<bool>(Host().Get(info, "hasNotch")), rect = WidestNotch(info)] {
            UIAdapterInfo& adapter = *UIAdapterInfo::Instance();
            adapter.SetIsHasNotch(hasNotch);
            adapter.SetRect(rect.left, rect.top, rect.right, rect.bottom);
            engine::LogInfo(
                engine::Format("NotchInfoCallback IsHasNotch:{0} Left:{1} Top:{2} Right:{3} Bottom:{4}", hasNotch,
                               rect.left, rect.top, rect.right, rect.bottom));
        });
    }
};

// Serves as the Runnable for runOnUiThread, which has a single method, so the method's name isn't
// checked. It keeps its own handle to the manager, because InitInfo may have returned by the time
// it runs.
struct AskForNotches : engine::HostListener {
    explicit AskForNotches(HostHandle manager) : manager(std::move(manager)) {}
    void OnCall(std::string_view, const HostValues&) override {
        const HostHandle activity = Host().Activity();
        Host().Call(manager, "setDisplayInNotch", {activity});
        Host().Call(manager, "getNotchInfo", {activity, std::make_shared<NotchInfoCallback>()});
    }
    HostHandle manager;
};

}  // namespace

void UIAdapterInfo::InitInfo() {
    // On a host without the notch library these calls throw: there is no notch then.
    try {
        const HostHandle activity = Host().Activity();
        const HostHandle manager =
            HostAs<HostHandle>(Host().Call(std::string("NotchScreenManager"), "getInstance"));
        // A null handle is possible without an exception. No request is made then, and the notch
        // keeps its default values.
        if (activity && manager)
            Host().Call(activity, "runOnUiThread", {std::make_shared<AskForNotches>(manager)});
    } catch (const std::exception& error) {
        engine::LogInfo(engine::Format("No notch data from the host: {0}", error.what()));
    }
}
