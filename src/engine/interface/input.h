#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/services/math.h"

namespace engine {

enum class TouchPhase { Began, Moved, Stationary, Ended, Canceled };
struct Touch {
    int finger = 0;
    TouchPhase phase = TouchPhase::Began;
    Vec2 position;  // pixels from the lower left
    Vec2 movement;  // since the last frame
};

struct Mouse {
    bool isThere = false;  // it has been moved or pressed at least once
    Vec2 position{0}, movement{0};
    bool wentDown = false, wentUp = false;  // the left button
};

enum class Key {
    Escape,
    Delete,
    Home,
    End,
    PageUp,
    PageDown,  // Escape is also the back key of phones
    W,
    A,
    S,
    D,
    Z,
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
};

// What fingers, pointer and keys did. Reads answer for the whole frame alike. What is fed waits for the next
// frame, and longer when it would hide something: a finger that goes down and up at once is seen down for one
// frame. Main thread only.
struct Input {
    static const std::vector<Touch>& Touches();
    static const Mouse& TheMouse();
    // The mouse; also follows the first finger, which presses button 0. Who hears of a finger's press, drag or
    // click finds that finger here.
    static Vec2 Pointer();
    static bool ButtonWentDown(int button);
    static bool ButtonHeld(int button);
    static bool ButtonWentUp(int button);
    static bool WentDown(Key key);
    static bool Held(Key key);
    static bool WentUp(Key key);
    static const std::string& Typed();  // text of the keyboard; '\b' takes a character back, '\n' ends the entry

    static void FeedTouch(int finger, TouchPhase phase, Vec2 position);  // Began, Moved, Ended or Canceled
    static void FeedPointer(Vec2 position);
    static void FeedButton(int button, bool down);
    static void FeedKey(Key key, bool down);
    static void FeedText(std::string_view text);

    static void NextFrame();                                             // called by the frame
    static void PointAt(std::optional<Vec2> finger) { told_ = finger; }  // of whom the interface is being told
    static void Reset();

private:
    static inline std::optional<Vec2> told_;
};

}  // namespace engine
