#include "engine/screen/page_input.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <set>

#include "engine/interface/input.h"
#include "engine/interface/pointer_events.h"
#include "engine/screen/page_space.h"
#include "engine/services/json.h"

namespace engine {
namespace {

// Reads a point in the page's window, whose y axis points down. Throws for a point far outside.
Vec2 ReadPoint(const Json& j, std::size_t first) {
    const Vec2 at = Vec2(j.At(first).As<float>(), j.At(first + 1).As<float>()) / PagePixels();
    constexpr float kFarthest = 1e5f;
    if (!(std::abs(at.x) < kFarthest && std::abs(at.y) < kFarthest)) throw std::out_of_range("a point of a page");
    return {at.x, float(Device().screenHeight) - at.y};
}

TouchPhase ReadPhase(const std::string& name) {
    if (name == "down") return TouchPhase::Began;
    if (name == "move") return TouchPhase::Moved;
    return name == "up" ? TouchPhase::Ended : TouchPhase::Canceled;
}

constexpr int kFingers = 10;  // of each page

struct PageSize {
    int page, width, height;
};
std::vector<PageSize> sizes;  // of the open pages; the page that was used last is at the end

// The window that somebody uses is the device's screen. A lower resolution, which the client has chosen, stays.
void UseLastPage() {
    if (sizes.empty()) return;
    DeviceState& device = Device();
    const Vec2 pixels = PagePixels();
    device.nativeWidth = sizes.back().width;
    device.nativeHeight = sizes.back().height;
    const Vec2 size = Vec2(device.nativeWidth, device.nativeHeight) / pixels + 0.5f;
    device.SetScreenSize(TruncToInt(size.x), TruncToInt(size.y));
}

std::set<std::pair<Key, int>> heldKeys;  // with the pages that hold them

// Two pages may hold the same key: it is up when both have let go.
void TurnKey(int page, Key key, TouchPhase phase, std::string letter = {}) {
    const bool goesUp = IsOver(phase);
    if (goesUp)
        heldKeys.erase({key, page});
    else
        heldKeys.emplace(key, page);
    const bool isHeld = std::ranges::any_of(heldKeys, [&](const auto& held) { return held.first == key; });
    if (isHeld != goesUp) Input::FeedKey(key, phase, std::move(letter));
}

std::map<int, int> received, heard;  // numbers of messages, by page

void Apply(int page, const Json& message) {
    if (const Json* size = message.Find("size")) {
        constexpr int kSmallest = 100, kLargest = 8192;
        const auto side = [&](std::size_t i) { return std::clamp(size->At(i).As<int>(), kSmallest, kLargest); };
        const PageSize used{page, side(0), side(1)};
        std::erase_if(sizes, [&](const PageSize& other) { return other.page == page; });
        sizes.push_back(used);
        UseLastPage();
    }
    if (const Json* touch = message.Find("touch")) {
        const int finger = touch->At(0).As<int>();
        if (finger >= 0 && finger < kFingers)
            Input::FeedTouch(page * kFingers + finger, ReadPhase(touch->At(1).As<std::string>()),
                             ReadPoint(*touch, 2));
    }
    if (const Json* mouse = message.Find("mouse")) Input::FeedPointer(ReadPoint(*mouse, 0));
    if (const Json* wheel = message.Find("wheel"))
        if (const float down = wheel->At(2).As<float>(); std::isfinite(down))
            TurnWheel(ReadPoint(*wheel, 0), down);
    if (const Json* key = message.Find("key")) {
        const Key known = KeyNamed(key->At(0).As<std::string>()).value_or(Key::Other);
        TurnKey(page, known, ReadPhase(key->At(1).As<std::string>()), message.Get("letter", ""));
    }
    if (const Json* text = message.Find("type"))
        Input::FeedText((message.Get("adds", false) ? '\v' : '\f') + text->As<std::string>());
    if (const Json* number = message.Find("number")) received[page] = number->As<int>();
}

}  // namespace

int PageInUse() { return sizes.empty() ? 0 : sizes.back().page; }

const std::map<int, int>& HeardFromPages() {
    if (!Input::IsWaiting()) heard = received;
    return heard;
}

void ApplyPageInput(int page, std::string_view message) {
    if (message.empty()) {
        std::erase_if(sizes, [&](const PageSize& size) { return size.page == page; });
        UseLastPage();
        received.erase(page);
        for (const auto& [key, holder] : std::set(heldKeys))
            if (holder == page) TurnKey(page, key, TouchPhase::Canceled);
        return Input::LetGo(page * kFingers, page * kFingers + kFingers - 1);
    }
    try {
        Apply(page, Json::Parse(message));
    } catch (const std::exception&) {
        // not from our page
    }
}

}  // namespace engine
