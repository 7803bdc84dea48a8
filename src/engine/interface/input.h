#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/services/math.h"

namespace engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };
inline bool IsOver(TouchPhase phase) { return phase == TouchPhase::Ended || phase == TouchPhase::Canceled; }

struct Touch {
    int finger = 0;
    TouchPhase phase = TouchPhase::Began;
    Vec2 position;  // pixels from the lower left
    Vec2 movement;  // since the last frame, also when the finger lifts in this one
};

// Letters and digits have the number of their character: Key('B').
enum class Key {
    Escape,  // also the back key of phones
    Delete,
    Home,
    End,
    PageUp,
    PageDown,
    Up,
    Down,
    Left,
    Right,
    Space,
    Enter,
    Keypad0,
    Keypad1,
    Keypad2,
    Keypad3,
    Keypad4,
    Keypad5,
    Keypad6,
    Keypad7,
    Keypad8,
    Keypad9,
    KeypadMultiply,
    KeypadMinus,
    Other,  // has no name here, and can only type
    A = 'A',
    D = 'D',
    S = 'S',
    W = 'W',
    Z = 'Z',
};

// Returns the key with the name that browsers give it, such as "KeyW" or "Digit1". It names the place on the
// keyboard: on a French one, "KeyW" is the key with the letter Z.
std::optional<Key> KeyNamed(std::string_view name);

// Touches, mouse and keys. All getters return the same values for the whole frame. Events that are fed take effect
// in the next frame, or later when they would hide an earlier event: a finger that is pressed and lifted at once
// is down for one frame. Main thread only.
struct Input {
    static const std::vector<Touch>& Touches();  // has a finger twice if it has lifted and is down again
    // Null until the mouse has moved. It only hovers: with its left button down, it counts as a finger, too.
    static const std::optional<Touch>& TheMouse();
    // Returns the position of the mouse or of the first finger, which also presses the button. While the events of
    // a pointer are sent to the interface, it is the position of that pointer.
    static Vec2 Pointer();
    static bool ButtonWentDown();
    static bool ButtonHeld();
    static bool WentDown(Key key);
    static bool Held(Key key);
    static bool WentUp(Key key);
    struct KeyChange {
        Key key;
        TouchPhase phase;  // Began, Ended or Canceled
    };
    static std::vector<KeyChange> KeyChanges();  // of this frame
    // Returns the text that was typed in this frame, to the first caller only: when a field ends and another one
    // begins, the text isn't for both. '\b' deletes a character, '\f' the whole text, '\v' whatever was typed
    // since the entry began or since the last '\r', which follows each letter of a key. '\n' ends the entry.
    static std::string TakeTyped();

    // Seconds since somebody last used a finger or a key; infinite before the first time. 0 while a finger rests
    // on the screen or a key is held.
    static double Idle();

    static void FeedTouch(int finger, TouchPhase phase, Vec2 position);  // phase: Began, Moved, Ended or Canceled
    static void FeedPointer(Vec2 position);
    // phase: Began, Ended or Canceled. A page learns late that a field is open, so it also tells what the key
    // would type: with an open field, the key does that instead.
    static void FeedKey(Key key, TouchPhase phase, std::string letter = {});
    static void FeedKey(Key key, bool down) { FeedKey(key, down ? TouchPhase::Began : TouchPhase::Ended); }
    static void FeedText(std::string_view text);

    static bool IsWaiting();  // whether an event hasn't taken effect yet

    static void NextFrame();  // called by the frame
    // Cancels all touches and keys. Called when the client is paused: from then on, nobody reports that a finger
    // lifts.
    static void LetGo();
    static void LetGo(int first, int last);  // only the touches of the fingers from `first` to `last`
    // Sets the result of `Pointer` while the events of a pointer are sent; an empty value ends that.
    static void PointAt(std::optional<Vec2> finger) { told_ = finger; }
    static void Reset();

private:
    static inline std::optional<Vec2> told_;
    static inline std::optional<double> lastUse_;
};

}  // namespace engine
