#include "engine/interface/input.h"

#include <algorithm>
#include <limits>
#include <map>
#include <set>
#include <utility>

#include "engine/interface/pointer_events.h"
#include "engine/objects/frame.h"

namespace engine {
namespace {

enum class Source { Finger, Pointer, Button, Key };
struct Event {
    Source source;
    int id;
    TouchPhase phase;  // buttons and keys: Began, Ended or Canceled
    Vec2 position;
};
struct Switch {
    bool held = false, wentDown = false, wentUp = false;
};
struct Snapshot {
    std::vector<Event> waiting;
    std::vector<Touch> touches;
    std::map<int, Switch> buttons, keys;
    std::optional<Touch> mouse;
    bool mouseIsDown = false;  // whether the mouse, and not only a finger, holds button 0
    Vec2 pointer;
    std::string typed, typedNext;
    std::optional<int> pointing;  // the finger that moves `pointer` and holds button 0
};
Snapshot& Now() {
    static Snapshot& now = *new Snapshot;
    return now;
}

// Returns false when the switch has already changed in this frame, so that the event must wait.
bool Turn(Switch& s, bool down) {
    if (s.held == down) return true;
    if (s.wentDown || s.wentUp) return false;
    s = {down, down, !down};
    return true;
}

bool ApplyTouch(const Event& event) {
    Snapshot& now = Now();
    // A finger that has lifted in this frame may go down again in the same one, or quick taps would pile up.
    auto touch =
        std::ranges::find_if(now.touches, [&](auto& t) { return t.finger == event.id && !IsOver(t.phase); });
    if (event.phase == TouchPhase::Began) {
        if (touch != now.touches.end()) return true;
        now.touches.push_back({event.id, TouchPhase::Began, event.position, Vec2()});
        if (!now.pointing) {
            now.pointing = event.id;
            now.buttons[0] = {.held = true, .wentDown = true};
        }
    } else {
        if (touch == now.touches.end()) return true;
        if (touch->phase == TouchPhase::Began) return false;
        touch->movement += event.position - touch->position;
        touch->position = event.position;
        touch->phase = event.phase;
    }
    if (now.pointing != event.id) return true;
    now.pointer = event.position;
    if (IsOver(event.phase)) {
        now.pointing.reset();
        now.buttons[0] = {.wentUp = true};
    }
    return true;
}

void MoveMouse(Vec2 position) {
    std::optional<Touch>& mouse = Now().mouse;
    if (!mouse) mouse = {PointerEvent::kMouse, TouchPhase::Stationary, position, Vec2()};
    mouse->movement += position - mouse->position;
    mouse->position = position;
}
bool PressMouse(TouchPhase phase) {
    Snapshot& now = Now();
    const bool down = phase == TouchPhase::Began;
    if (now.mouseIsDown == down) return true;
    if (!now.mouse) MoveMouse(now.pointer);
    if (now.mouse->phase != TouchPhase::Stationary) return false;
    now.mouse->phase = phase;
    now.mouseIsDown = down;
    return true;
}

bool Apply(const Event& event) {
    switch (event.source) {
        case Source::Finger:
            return ApplyTouch(event);
        case Source::Pointer:
            // Moves on in the next frame, so that a press counts at the place where the button went down.
            if (Now().mouse && Now().mouse->phase != TouchPhase::Stationary) return false;
            Now().pointer = event.position;
            MoveMouse(event.position);
            return true;
        case Source::Button:
            return Turn(Now().buttons[event.id], event.phase == TouchPhase::Began) &&
                   (event.id != 0 || PressMouse(event.phase));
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
const std::optional<Touch>& Input::TheMouse() { return Now().mouse; }
std::string Input::TakeTyped() { return std::exchange(Now().typed, {}); }
Vec2 Input::Pointer() { return told_.value_or(Now().pointer); }
bool Input::ButtonWentDown(int button) { return Read(Now().buttons, button).wentDown; }
bool Input::ButtonHeld(int button) { return Read(Now().buttons, button).held; }
bool Input::ButtonWentUp(int button) { return Read(Now().buttons, button).wentUp; }
bool Input::WentDown(Key key) { return Read(Now().keys, int(key)).wentDown; }
bool Input::Held(Key key) { return Read(Now().keys, int(key)).held; }
bool Input::WentUp(Key key) { return Read(Now().keys, int(key)).wentUp; }

double Input::Idle() { return lastUse_ ? Clock::RealTime() - *lastUse_ : std::numeric_limits<double>::infinity(); }

void Input::FeedTouch(int finger, TouchPhase phase, Vec2 position) {
    lastUse_ = Clock::RealTime();
    Now().waiting.push_back({Source::Finger, finger, phase, position});
}
void Input::FeedPointer(Vec2 position) {
    Now().waiting.push_back({Source::Pointer, 0, TouchPhase::Moved, position});
}
void Input::FeedButton(int button, bool down) {
    lastUse_ = Clock::RealTime();
    Now().waiting.push_back({Source::Button, button, down ? TouchPhase::Began : TouchPhase::Ended, Vec2()});
}
void Input::FeedKey(Key key, bool down) {
    lastUse_ = Clock::RealTime();
    Now().waiting.push_back({Source::Key, int(key), down ? TouchPhase::Began : TouchPhase::Ended, Vec2()});
}
void Input::FeedText(std::string_view text) {
    lastUse_ = Clock::RealTime();
    Now().typedNext += text;
}

void Input::NextFrame() {
    Snapshot& now = Now();
    now.typed = std::exchange(now.typedNext, {});
    const auto rest = [](Touch& touch) {
        touch.phase = TouchPhase::Stationary;
        touch.movement = Vec2();
    };
    std::erase_if(now.touches, [](const Touch& touch) { return IsOver(touch.phase); });
    for (Touch& touch : now.touches) rest(touch);
    if (now.mouse) rest(*now.mouse);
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
    if (!now.touches.empty() || now.mouseIsDown) lastUse_ = Clock::RealTime();
}

void Input::LetGo() {
    Snapshot& now = Now();
    now.waiting.clear();
    for (const Touch& touch : now.touches) FeedTouch(touch.finger, TouchPhase::Canceled, touch.position);
    for (const auto& [id, button] : now.buttons)
        now.waiting.push_back({Source::Button, id, TouchPhase::Canceled, Vec2()});
    for (const auto& [id, key] : now.keys) now.waiting.push_back({Source::Key, id, TouchPhase::Canceled, Vec2()});
}

void Input::Reset() {
    Now() = {};
    lastUse_.reset();
}

}  // namespace engine
