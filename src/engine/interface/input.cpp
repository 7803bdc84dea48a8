#include "engine/interface/input.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace engine {
namespace {

enum class Source { Finger, Pointer, Button, Key };
struct Event {
    Source source;
    int id;
    TouchPhase phase;  // buttons and keys: Began or Ended
    Vec2 position;
};
struct Switch {
    bool held = false, wentDown = false, wentUp = false;
};
struct Snapshot {
    std::vector<Event> waiting;
    std::vector<Touch> touches;
    std::map<int, Switch> buttons, keys;
    Mouse mouse;
    Switch mouseButton;  // button 0 as pressed by the mouse, not by a finger
    Vec2 pointer;
    std::string typed, typedNext;
    int pointing = -1;  // the finger that moves `pointer`, if `hasPointing`
    bool hasPointing = false;
    std::optional<bool> lifts;  // whether fingers lift in this frame: the first one that ends decides for all
};
// A finger that moves so many pixels in a frame isn't tapping. Taps must not wait: at a low frame rate, quick ones
// would pile up.
constexpr float kSwipe = 25;
Snapshot& Now() {
    static Snapshot& now = *new Snapshot;
    return now;
}

bool IsOver(TouchPhase phase) { return phase == TouchPhase::Ended || phase == TouchPhase::Canceled; }

// Returns false when the switch has already changed in this frame, so that the event must wait.
bool Turn(Switch& s, bool down) {
    if (s.held == down) return true;
    if (s.wentDown || s.wentUp) return false;
    s = {down, down, !down};
    return true;
}

bool ApplyTouch(const Event& event) {
    Snapshot& now = Now();
    auto touch =
        std::find_if(now.touches.begin(), now.touches.end(), [&](auto& t) { return t.finger == event.id; });
    if (event.phase == TouchPhase::Began) {
        // A finger that was lifted in this frame can only go down again in the next one.
        if (touch != now.touches.end()) return !IsOver(touch->phase);
        if (!now.hasPointing) {
            if (!Turn(now.buttons[0], true)) return false;
            now.hasPointing = true;
            now.pointing = event.id;
        }
        now.touches.push_back({event.id, TouchPhase::Began, event.position, Vec2()});
    } else {
        if (touch == now.touches.end()) return true;
        if (touch->phase == TouchPhase::Began || IsOver(touch->phase)) return false;
        // Most readers use a movement only while the finger is down, so a finger that swipes lifts a frame later.
        // The other finger of a pinch waits, too, or the camera would turn in that frame.
        if (event.phase == TouchPhase::Ended) {
            if (!now.lifts) now.lifts = glm::length(touch->movement) < kSwipe;
            if (!*now.lifts) return false;
        }
        if (IsOver(event.phase) && now.hasPointing && now.pointing == event.id) {
            if (!Turn(now.buttons[0], false)) return false;
            now.hasPointing = false;
        }
        touch->movement += event.position - touch->position;
        touch->position = event.position;
        touch->phase = event.phase;
    }
    if (now.pointing == event.id) now.pointer = event.position;
    return true;
}

void MoveMouse(Vec2 position) {
    Mouse& mouse = Now().mouse;
    if (mouse.isThere) mouse.movement += position - mouse.position;
    mouse.position = position;
    mouse.isThere = true;
}
bool PressMouse(bool down) {
    Snapshot& now = Now();
    if (!Turn(now.mouseButton, down)) return false;
    if (!now.mouse.isThere) MoveMouse(now.pointer);
    now.mouse.wentDown = now.mouseButton.wentDown;
    now.mouse.wentUp = now.mouseButton.wentUp;
    return true;
}

bool Apply(const Event& event) {
    switch (event.source) {
        case Source::Finger:
            return ApplyTouch(event);
        case Source::Pointer:
            Now().pointer = event.position;
            MoveMouse(event.position);
            return true;
        case Source::Button:
            return Turn(Now().buttons[event.id], event.phase == TouchPhase::Began) &&
                   (event.id != 0 || PressMouse(event.phase == TouchPhase::Began));
        case Source::Key:
            return Turn(Now().keys[event.id], event.phase == TouchPhase::Began);
    }
    return true;
}

Switch Read(const std::map<int, Switch>& switches, int id) {
    auto found = switches.find(id);
    return found == switches.end() ? Switch{} : found->second;
}

}  // namespace

const std::vector<Touch>& Input::Touches() { return Now().touches; }
const Mouse& Input::TheMouse() { return Now().mouse; }
const std::string& Input::Typed() { return Now().typed; }
Vec2 Input::Pointer() { return told_.value_or(Now().pointer); }
bool Input::ButtonWentDown(int button) { return Read(Now().buttons, button).wentDown; }
bool Input::ButtonHeld(int button) { return Read(Now().buttons, button).held; }
bool Input::ButtonWentUp(int button) { return Read(Now().buttons, button).wentUp; }
bool Input::WentDown(Key key) { return Read(Now().keys, int(key)).wentDown; }
bool Input::Held(Key key) { return Read(Now().keys, int(key)).held; }
bool Input::WentUp(Key key) { return Read(Now().keys, int(key)).wentUp; }

void Input::FeedTouch(int finger, TouchPhase phase, Vec2 position) {
    Now().waiting.push_back({Source::Finger, finger, phase, position});
}
void Input::FeedPointer(Vec2 position) {
    Now().waiting.push_back({Source::Pointer, 0, TouchPhase::Moved, position});
}
void Input::FeedButton(int button, bool down) {
    Now().waiting.push_back({Source::Button, button, down ? TouchPhase::Began : TouchPhase::Ended, Vec2()});
}
void Input::FeedKey(Key key, bool down) {
    Now().waiting.push_back({Source::Key, int(key), down ? TouchPhase::Began : TouchPhase::Ended, Vec2()});
}
void Input::FeedText(std::string_view text) { Now().typedNext += text; }

void Input::NextFrame() {
    Snapshot& now = Now();
    now.typed = std::exchange(now.typedNext, {});
    now.lifts.reset();
    now.mouse.movement = Vec2();
    now.mouse.wentDown = now.mouse.wentUp = now.mouseButton.wentDown = now.mouseButton.wentUp = false;
    std::erase_if(now.touches, [](const Touch& touch) { return IsOver(touch.phase); });
    for (Touch& touch : now.touches) {
        touch.phase = TouchPhase::Stationary;
        touch.movement = Vec2();
    }
    for (auto* switches : {&now.buttons, &now.keys})
        for (auto& [id, s] : *switches) s.wentDown = s.wentUp = false;

    // When an event has to wait, all later events of the same finger, button or key wait behind it.
    std::set<std::pair<Source, int>> held;
    std::vector<Event> later;
    for (const Event& event : std::exchange(now.waiting, {})) {
        std::pair source{event.source, event.id};
        if (!held.contains(source) && Apply(event)) continue;
        held.insert(source);
        later.push_back(event);
    }
    now.waiting = std::move(later);
}

void Input::Reset() { Now() = {}; }

}  // namespace engine
