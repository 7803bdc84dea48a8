/*
 * Queues input events and turns them, once per frame, into a snapshot for the getters. The feeding
 * functions only append to the queue; `NextFrame` clears what was true for one frame, then passes
 * the queued events in order to `Apply`, which updates touches, keys, mouse or typed text. An
 * event that would hide an earlier change of the same frame is refused and stays queued. Cancels
 * that `LetGo` creates take the same way, so they show in the next frame.
 */
#include "engine/interface/input.h"

#include <algorithm>
#include <limits>
#include <map>
#include <set>
#include <utility>

#include "engine/interface/pointer_events.h"
#include "engine/interface/widgets.h"
#include "engine/objects/frame.h"

namespace engine {
namespace {

// Together with the id it tells what an event belongs to, so finger 3 and a key with number 3
// don't hold each other up.
enum class Source { Finger, Pointer, Key, Text };
struct Event {
    Source source;
    int id;
    TouchPhase phase;  // keys: Began, Ended or Canceled
    Vec2 position;
    std::string text = {};  // keys: see `Input::FeedKey`
};
// `wentDown` and `wentUp` are never both true, since `Turn` accepts one change per frame.
// `wasCancelled` only has a meaning together with `wentUp`; `NextFrame` doesn't clear it.
struct Switch {
    bool held = false, wentDown = false, wentUp = false, wasCancelled = false;
};
struct Snapshot {
    std::vector<Event> waiting;
    std::vector<Touch> touches;
    Switch button;
    std::map<int, Switch> keys;
    std::optional<Touch> mouse;
    Vec2 pointer;
    std::string typed;
    std::optional<int> pointing;  // the finger that moves `pointer` and holds `button`
};
Snapshot& Now() {
    // Never deleted, so it can still be used while static objects are destroyed at exit.
    static Snapshot& now = *new Snapshot;
    return now;
}

// Returns false when the key has already changed in this frame, so that the event must wait.
bool Turn(Switch& s, TouchPhase phase) {
    const bool down = phase == TouchPhase::Began;
    // A repeated Began for a held key is dropped as done; waiting would block the key's later
    // events.
    if (s.held == down) return true;
    if (s.wentDown || s.wentUp) return false;
    s = {down, down, !down, phase == TouchPhase::Canceled};
    return true;
}

bool ApplyTouch(Event event) {
    Snapshot& now = Now();
    // A finger that has lifted in this frame may go down again in the same one, or quick taps would pile up.
    auto touch =
        std::ranges::find_if(now.touches, [&](auto& t) { return t.finger == event.id && !IsOver(t.phase); });
    if (event.phase == TouchPhase::Began) {
        if (touch != now.touches.end()) return true;
        now.touches.push_back({event.id, TouchPhase::Began, event.position, Vec2()});
        // Only a finger that goes down can take the pointer. When the first of two fingers lifts,
        // the second doesn't inherit the button; the next new finger gets it.
        if (!now.pointing) {
            now.pointing = event.id;
            now.button = {.held = true, .wentDown = true};
        }
    } else {
        // The cancel that `LetGo` queues for a finger already lifted ends here, because
        // `NextFrame` has removed that touch by then.
        if (touch == now.touches.end()) return true;
        // Keeps Began visible for a whole frame. Press, move and lift fed together take two
        // frames: Began in the first, then move and lift in the second, where the phase is Ended
        // and `movement` still contains the move.
        if (touch->phase == TouchPhase::Began) return false;
        // The event has no position of its own when a page loses the focus, for example.
        if (event.phase == TouchPhase::Canceled) event.position = touch->position;
        touch->movement += event.position - touch->position;
        touch->position = event.position;
        touch->phase = event.phase;
    }
    if (now.pointing != event.id) return true;
    now.pointer = event.position;
    if (IsOver(event.phase)) {
        now.pointing.reset();
        now.button = {};
    }
    return true;
}

// Returns whether input of this frame may open a field or end an entry, which shows only after the frame's start.
bool MayChangeEntry() {
    const Snapshot& now = Now();
    const auto isTap = [](const Touch& touch) { return touch.phase == TouchPhase::Began || IsOver(touch.phase); };
    return std::ranges::any_of(now.keys, [](const auto& key) { return key.second.wentDown; }) ||
           std::ranges::any_of(now.touches, isTap) || now.typed.find_first_of("\n\x1b") != std::string::npos;
}

void MoveMouse(Vec2 position) {
    std::optional<Touch>& mouse = Now().mouse;
    // The first report has no earlier position to compare with, so its movement is zero.
    if (!mouse) mouse = {PointerEvent::kMouse, TouchPhase::Stationary, position, Vec2()};
    mouse->movement += position - mouse->position;
    mouse->position = position;
}

bool Apply(const Event& event) {
    // With an open field, a key that brings text types and never reaches `Turn`, so it doesn't
    // count as pressed. A release without text still does, so a key held since before the field
    // opened can come up.
    if (!event.text.empty() && InputField::Edited()) {
        Now().typed += event.text;
        if (event.source == Source::Key) Now().typed += '\r';
        return true;
    }
    switch (event.source) {
        case Source::Finger:
            return ApplyTouch(event);
        case Source::Pointer:
            Now().pointer = event.position;
            MoveMouse(event.position);
            return true;
        case Source::Key:
            return event.id == int(Key::Other) || Turn(Now().keys[event.id], event.phase);
        case Source::Text:
            return true;  // nobody types
    }
    return true;
}

// The names that browsers give to the keys, except for letters and digits.
struct KeyRow {
    std::string_view name;
    Key key;
};
constexpr KeyRow kKeys[] = {
    {"Escape", Key::Escape},
    {"Delete", Key::Delete},
    {"Home", Key::Home},
    {"End", Key::End},
    {"PageUp", Key::PageUp},
    {"PageDown", Key::PageDown},
    {"ArrowUp", Key::Up},
    {"ArrowDown", Key::Down},
    {"ArrowLeft", Key::Left},
    {"ArrowRight", Key::Right},
    {"Space", Key::Space},
    {"Enter", Key::Enter},
    {"Numpad0", Key::Keypad0},
    {"Numpad1", Key::Keypad1},
    {"Numpad2", Key::Keypad2},
    {"Numpad3", Key::Keypad3},
    {"Numpad4", Key::Keypad4},
    {"Numpad5", Key::Keypad5},
    {"Numpad6", Key::Keypad6},
    {"Numpad7", Key::Keypad7},
    {"Numpad8", Key::Keypad8},
    {"Numpad9", Key::Keypad9},
    {"NumpadMultiply", Key::KeypadMultiply},
    {"NumpadSubtract", Key::KeypadMinus},
};

Switch Read(const std::map<int, Switch>& switches, int id) {
    auto found = switches.find(id);
    return found == switches.end() ? Switch{} : found->second;
}

}  // namespace

std::optional<Key> KeyNamed(std::string_view name) {
    const auto row = std::ranges::find(kKeys, name, &KeyRow::name);
    if (row != std::end(kKeys)) return row->key;
    const char last = name.empty() ? '\0' : name.back();
    const bool isLetter = last >= 'A' && last <= 'Z', isDigit = last >= '0' && last <= '9';
    // For an empty name, the size minus 1 wraps around and `substr` returns an empty string;
    // `last` is then neither letter nor digit, so the result is null. "Digit7" gives Key('7'),
    // while "F7" fails because its kind is "F".
    const std::string_view kind = name.substr(0, name.size() - 1);
    return (isLetter && kind == "Key") || (isDigit && kind == "Digit") ? std::optional(Key(last)) : std::nullopt;
}

const std::vector<Touch>& Input::Touches() { return Now().touches; }
const std::optional<Touch>& Input::TheMouse() { return Now().mouse; }
std::string Input::TakeTyped() { return std::exchange(Now().typed, {}); }
Vec2 Input::Pointer() { return told_.value_or(Now().pointer); }
bool Input::ButtonWentDown() { return Now().button.wentDown; }
bool Input::ButtonHeld() { return Now().button.held; }
bool Input::WentDown(Key key) { return Read(Now().keys, int(key)).wentDown; }
bool Input::Held(Key key) { return Read(Now().keys, int(key)).held; }
bool Input::WentUp(Key key) { return Read(Now().keys, int(key)).wentUp; }

std::vector<Input::KeyChange> Input::KeyChanges() {
    std::vector<KeyChange> changes;
    for (const auto& [id, key] : Now().keys) {
        const TouchPhase up = key.wasCancelled ? TouchPhase::Canceled : TouchPhase::Ended;
        if (key.wentDown || key.wentUp) changes.push_back({Key(id), key.wentDown ? TouchPhase::Began : up});
    }
    return changes;
}

double Input::Idle() { return lastUse_ ? Clock::RealTime() - *lastUse_ : std::numeric_limits<double>::infinity(); }

void Input::FeedTouch(int finger, TouchPhase phase, Vec2 position) {
    lastUse_ = Clock::RealTime();
    Now().waiting.push_back({Source::Finger, finger, phase, position});
}
void Input::FeedPointer(Vec2 position) {
    // Leaves `lastUse_` alone: a hovering mouse doesn't count as use.
    Now().waiting.push_back({Source::Pointer, 0, TouchPhase::Moved, position});
}
void Input::FeedKey(Key key, TouchPhase phase, std::string letter) {
    lastUse_ = Clock::RealTime();
    Now().waiting.push_back({Source::Key, int(key), phase, Vec2(), std::move(letter)});
}
void Input::FeedText(std::string_view text) {
    lastUse_ = Clock::RealTime();
    Now().waiting.push_back({Source::Text, 0, TouchPhase::Began, Vec2(), std::string(text)});
}

bool Input::IsWaiting() { return !Now().waiting.empty(); }

void Input::NextFrame() {
    Snapshot& now = Now();
    now.typed.clear();
    const auto rest = [](Touch& touch) {
        touch.phase = TouchPhase::Stationary;
        touch.movement = Vec2();
    };
    std::erase_if(now.touches, [](const Touch& touch) { return IsOver(touch.phase); });
    for (Touch& touch : now.touches) rest(touch);
    if (now.mouse) rest(*now.mouse);
    now.button.wentDown = false;
    for (auto& [id, key] : now.keys) key.wentDown = key.wentUp = false;

    // When an event has to wait, all later events of the same finger or key wait behind it. Text waits behind
    // everything, and everything behind text: a tap or a key may decide which field gets it.
    std::set<std::pair<Source, int>> held;
    std::vector<Event> later;
    bool holdsText = false;
    for (const Event& event : std::exchange(now.waiting, {})) {
        const std::pair source{event.source, event.id};
        // Example: the Began of a tap, the text "a" and the tap's Ended are queued. Began is
        // applied and makes `MayChangeEntry` true, so the text waits, and `holdsText` makes Ended
        // wait behind it. In the next frame the touch is Stationary, so the text and then Ended go
        // through.
        const bool mustWait = event.text.empty() ? held.contains(source) : !later.empty() || MayChangeEntry();
        if (!holdsText && !mustWait && Apply(event)) continue;
        holdsText |= !event.text.empty();
        held.insert(source);
        later.push_back(event);
    }
    now.waiting = std::move(later);
    const bool holdsKey = std::ranges::any_of(now.keys, [](const auto& key) { return key.second.held; });
    if (!now.touches.empty() || holdsKey) lastUse_ = Clock::RealTime();
}

void Input::LetGo(int first, int last) {
    Snapshot& now = Now();
    const auto isOther = [&](int finger) { return finger < first || finger > last; };
    std::erase_if(now.waiting, [&](const Event& e) { return e.source == Source::Finger && !isOther(e.id); });
    // `FeedTouch` only appends to `waiting`, so `touches` doesn't change during the loop.
    // `ApplyTouch` replaces the empty position with the finger's last one.
    for (const Touch& touch : now.touches)
        if (!isOther(touch.finger)) FeedTouch(touch.finger, TouchPhase::Canceled, {});
}

void Input::LetGo() {
    Snapshot& now = Now();
    // Text from `FeedText` stays queued. Waiting key releases are dropped too, but each held key
    // gets a cancel below, so none stays down.
    std::erase_if(now.waiting, [](const Event& event) { return event.source != Source::Text; });
    LetGo(0, std::numeric_limits<int>::max());
    for (const auto& [id, key] : now.keys)
        if (key.held) FeedKey(Key(id), TouchPhase::Canceled);
}

void Input::Reset() {
    // Also drops the events that still wait, without reporting a cancel.
    Now() = {};
    lastUse_.reset();
}

}  // namespace engine
