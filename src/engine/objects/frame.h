#pragma once
#include <cstdint>
#include <functional>
#include <string_view>

// The main loop: clocks, the phases of a frame, quitting, and `Guard`, which catches and logs exceptions.
namespace engine {

struct Clock {
    static double Now();    // game time in seconds, scaled; constant within a frame
    static double Delta();  // seconds of game time since the last frame
    static double UnscaledDelta();
    static double RealTime();        // seconds since the start, unscaled; goes on within a frame
    static std::int64_t UtcTicks();  // in 100 ns since year 1; goes on evenly when the device's clock is set
    static std::uint64_t FrameNumber();
    static float Scale();
    static void SetScale(float scale);  // limited to 0 to 100
    static constexpr double kFixedStep = 0.02;

    // Tests replace the two real clocks with clocks that they control.
    static void SetSources(std::function<double()> realTime, std::function<std::int64_t()> utcTicks);
};

// Runs one frame of `dt` unscaled seconds:
//  1 posted actions, results of web requests, log lines for the listener
//  2 input and pointer events of the interface
//  3 `OnBegin` of new components
//  4 fixed steps, then touches of colliders
//  5 `OnTick`
//  6 delayed calls
//  7 routines, except those that wait for the end of the frame
//  8 `OnAnimate`: everything that moves by itself (clips, agents, tweens, timelines)
//  9 `OnLateTick`
// 10 layout of the interface, then the cameras draw
// 11 routines that wait for the end of the frame
// 12 destroys what was given to `Destroy`, then switches to a requested scene
void Frame(double dt);
// Runs frames in real time, at the rate of `SetFrameRate`, until `Quit`.
void RunFrames();
void SetFrameRate(double framesPerSecond);  // 0 or less: the default of 30

void Quit();  // the current frame is the last one
bool Quitting();
bool HasQuit();
// Calls `OnPause` on all awake components. While paused, frames only run posted actions. A pause ends all touches.
void SetPaused(bool paused);

// For tests and tools: ends everything as at quit, then removes all objects, scenes, calls and routines.
void ResetWorld();

// Runs `fn`. An exception is caught and logged with `place`; the result is false then.
bool GuardCall(std::string_view place, void (*call)(void*), void* fn);
template <class F>
bool Guard(std::string_view place, F&& fn) {
    return GuardCall(
        place, [](void* f) { (*static_cast<std::remove_reference_t<F>*>(f))(); }, &fn);
}

}  // namespace engine
