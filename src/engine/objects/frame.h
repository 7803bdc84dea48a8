#pragma once
#include <cstdint>
#include <functional>
#include <string_view>

// The frame: clocks, phases in their fixed order, quitting, and the boundary at which errors end.
namespace engine {

struct Clock {
    static double Now();    // game time, scaled; constant within a frame
    static double Delta();  // scaled
    static double UnscaledDelta();
    static double RealTime();        // since start, unscaled; moves inside a frame
    static std::int64_t UtcTicks();  // wall clock in 100 ns since year 1
    static std::uint64_t FrameNumber();
    static float Scale();
    static void SetScale(float scale);  // 0 or more
    static constexpr double kFixedStep = 0.02;

    // Tests replace the two real clocks with ones that they move.
    static void SetSources(std::function<double()> realTime, std::function<std::int64_t()> utcTicks);
};

// Runs one frame of `dt` unscaled seconds:
//  1 posted work, finished web requests, lines of the log
//  2 input, and what it means to the elements of the interface
//  3 `OnBegin` of all that is due
//  4 fixed steps, then touches of colliders
//  5 `OnTick`
//  6 delayed calls
//  7 routines, but for those that wait for the end of the frame
//  8 `OnAnimate`: all that moves by itself (clips, agents, tweens, timelines)
//  9 `OnLateTick`
// 10 the interface takes its places, then the cameras draw
// 11 routines that wait for the end of the frame
// 12 what was given to `Destroy` goes; a requested scene comes
void Frame(double dt);
// Frames in real time at the device's target rate until `Quit`.
void RunFrames();
void SetFrameRate(double framesPerSecond);  // 0 or less: the default of 30

void Quit();  // the frame in progress is the last one
bool Quitting();
bool HasQuit();
void SetPaused(bool paused);  // OnPause on all awake components; no frames between, but for what is posted

// Removes all objects, scenes, calls and routines without a trace: between tests and after quitting.
void ResetWorld();

// Runs `fn`; an exception ends there and becomes one log line that names the place.
bool GuardCall(std::string_view place, void (*call)(void*), void* fn);
template <class F>
bool Guard(std::string_view place, F&& fn) {
    return GuardCall(
        place, [](void* f) { (*static_cast<std::remove_reference_t<F>*>(f))(); }, &fn);
}

}  // namespace engine
