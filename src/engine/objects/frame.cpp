#include "engine/objects/frame.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <thread>

#include "engine/interface/canvas.h"
#include "engine/interface/input.h"
#include "engine/interface/pointer_events.h"
#include "engine/interface/widgets.h"
#include "engine/objects/post.h"
#include "engine/objects/world.h"
#include "engine/physics/nav_mesh.h"
#include "engine/screen/screen.h"
#include "engine/services/date_time.h"
#include "engine/services/log.h"
#include "engine/services/prefs.h"
#include "engine/services/web.h"
#include "engine/services/worker.h"
#include "engine/show/camera.h"
#include "engine/show/tween.h"

namespace engine {
namespace {

struct Time {
    double now = 0, delta = 0, unscaled = 0, fixedDone = 0;
    double saves = 0;  // real time at which the preferences are saved next
    float scale = 1;
    std::uint64_t frame = 0;
    bool quitting = false, hasQuit = false, paused = false;
    std::function<double()> realTime;
    std::function<std::int64_t()> utcTicks;
};
Time& TheTime() {
    static Time& time = *new Time;
    return time;
}

double SteadySeconds() {
    timespec now{};
    ::clock_gettime(CLOCK_BOOTTIME, &now);  // counts the time that the device sleeps, too
    const double seconds = double(now.tv_sec) + double(now.tv_nsec) * 1e-9;
    static const double start = seconds;
    return seconds - start;
}

std::int64_t SystemTicks() {
    using namespace std::chrono;
    using Ticks = duration<std::int64_t, std::ratio<1, 10'000'000>>;
    constexpr std::int64_t kYear1970 = 621355968000000000;  // in 100 ns since the year 1
    return kYear1970 + duration_cast<Ticks>(system_clock::now().time_since_epoch()).count();
}

// Reads the device's clock only once. When it is set later, countdowns must not jump.
std::int64_t SteadyTicks() {
    const auto passed = [] { return std::int64_t(SteadySeconds() * 1e7); };
    static const std::int64_t start = SystemTicks() - passed();
    return start + passed();
}

}  // namespace

World& TheWorld() {
    static std::unique_ptr<World>& world = *new std::unique_ptr<World>(std::make_unique<World>());
    if (!world) world = std::make_unique<World>();
    return *world;
}

double Clock::Now() { return TheTime().now; }
double Clock::Delta() { return TheTime().delta; }
double Clock::UnscaledDelta() { return TheTime().unscaled; }
double Clock::RealTime() { return TheTime().realTime ? TheTime().realTime() : SteadySeconds(); }
std::int64_t Clock::UtcTicks() { return TheTime().utcTicks ? TheTime().utcTicks() : SteadyTicks(); }
std::int64_t DeviceTicks() { return TheTime().utcTicks ? TheTime().utcTicks() : SystemTicks(); }
std::uint64_t Clock::FrameNumber() { return TheTime().frame; }
float Clock::Scale() { return TheTime().scale; }
void Clock::SetScale(float scale) {
    constexpr float kFastest = 100;  // limits the number of fixed steps in one frame
    TheTime().scale = scale > 0 ? std::min(scale, kFastest) : 0;
}
void Clock::SetSources(std::function<double()> realTime, std::function<std::int64_t()> utcTicks) {
    TheTime().realTime = std::move(realTime);
    TheTime().utcTicks = std::move(utcTicks);
}

namespace {
void LogCaught(const std::string& place) {
    try {
        throw;
    } catch (const TracedError& error) {
        WriteLog(LogKind::Exception, error.what(), place + "\n" + error.trace);
    } catch (const std::exception& error) {
        WriteLog(LogKind::Exception, error.what(), place);
    } catch (...) {
        WriteLog(LogKind::Exception, "an unknown error", place);
    }
}
}  // namespace

bool GuardCall(std::string_view place, void (*call)(void*), void* fn) {
    try {
        call(fn);
        return true;
    } catch (...) {
        LogCaught(Format("in {0}", place));
        return false;
    }
}

bool GuardOn(const Component& component, const char* callback, void (*call)(void*), void* fn) {
    // Builds the text for the log only after an error: this runs for every callback.
    try {
        call(fn);
        return true;
    } catch (...) {
        LogCaught(Format("in {0} of {1} on \"{2}\"", callback, ShortTypeName(typeid(component)),
                         component.object()->name));
        return false;
    }
}

// ---- the phases ------------------------------------------------------------------------------------------

void World::RunBegin() {
    auto& queue = TheWorld().beginQueue;
    std::vector<Ref<Component>> later;
    for (std::size_t i = 0; i < queue.size(); ++i) {  // by index, because callbacks add to the queue
        Component* c = queue[i].Get();
        if (!c) continue;
        // This frame destroys the component, its object or a parent, so the component doesn't begin. It stays
        // queued, because its object may still be moved out of that parent.
        if (IsRemoving(*c)) {
            later.push_back(c);
            continue;
        }
        c->beginQueued_ = false;
        if (!c->activated_ || c->begun_) continue;
        c->begun_ = true;
        if (c->type_->takesPart[kBegin]) GuardOn(*c, "OnBegin", [&] { c->OnBegin(); });
    }
    queue.assign(later.begin(), later.end());
}

void World::RunTicks(Phase phase) {
    TickList& list = TheWorld().ticks[phase];
    if (!list.arrived.empty()) {
        auto before = [](const Ticker& a, const Ticker& b) { return a.order < b.order; };
        auto middle = std::ptrdiff_t(list.items.size());
        list.items.insert(list.items.end(), list.arrived.begin(), list.arrived.end());
        list.arrived.clear();
        std::stable_sort(list.items.begin() + middle, list.items.end(), before);
        std::inplace_merge(list.items.begin(), list.items.begin() + middle, list.items.end(), before);
    }
    constexpr const char* kNames[] = {"OnBegin", "OnFixed", "OnTick", "OnAnimate", "OnLateTick"};
    // Callbacks can't change this list: new components wait in `arrived`, and destroyed ones stay until their
    // memory is freed.
    for (const Ticker& ticker : list.items) {
        Component& c = *ticker.component;
        if (!c.activated_ || !c.begun_) continue;
        GuardOn(c, kNames[phase], [&] {
            if (phase == kTick)
                c.OnTick();
            else if (phase == kLateTick)
                c.OnLateTick();
            else if (phase == kAnimate)
                c.OnAnimate();
            else
                c.OnFixed();
        });
    }
}

void World::RunCalls() {
    World& world = TheWorld();
    if (Clock::Delta() <= 0) return;  // game time is stopped
    world.dueCalls.clear();
    for (std::size_t i = 0; i < world.calls.size(); ++i) {
        const PendingCall& call = world.calls[i];
        if (call.serial && call.due <= Clock::Now() && call.frame < Clock::FrameNumber())
            world.dueCalls.emplace_back(int(i), call.serial);
    }
    std::sort(world.dueCalls.begin(), world.dueCalls.end(), [&](auto& a, auto& b) {
        double dueA = world.calls[std::size_t(a.first)].due, dueB = world.calls[std::size_t(b.first)].due;
        return dueA != dueB ? dueA < dueB : a.second < b.second;
    });
    for (std::size_t i = 0; i < world.dueCalls.size(); ++i) {
        auto [index, serial] = world.dueCalls[i];
        PendingCall& entry = world.calls[std::size_t(index)];
        if (entry.serial != serial) continue;  // cancelled by an earlier call
        PendingCall call = entry;
        Component& c = *call.owner;
        if (call.period < 0) {
            DropCall(index);
        } else {
            entry.due += call.period;
        }
        GuardOn(c, "a delayed call", [&] {
            if (call.call)
                call.call(c);
            else
                CallRow(call.row->owner->fromObject(&c), *call.row, nullptr, 0);
        });
    }
}

void World::EachAwake(const std::function<void(Component&)>& fn) {
    std::vector<Ref<Component>> all;
    for (Scene* scene : {TheWorld().active.get(), TheWorld().persistent.get()})
        for (SceneObject* root : scene->roots)
            root->node_->EachBelow([&](Node& n) {
                for (auto& c : n.owner_->components_)
                    if (c->woken_) all.push_back(c.get());
            });
    for (auto& c : all)
        if (c) fn(*c);
}

void World::RunQuit() {
    EachAwake([](Component& c) { GuardOn(c, "OnQuit", [&] { c.OnQuit(); }); });
    World& world = TheWorld();
    // Repeats this for objects that callbacks create meanwhile, but not for ever.
    for (int pass = 0; pass < 8 && !(world.active->roots.empty() && world.persistent->roots.empty()); ++pass) {
        Remove(world.active->Roots());
        Remove(world.persistent->Roots());
    }
    Free();
    Worker::JoinAll();
}

void World::Pause(bool paused) {
    EachAwake([&](Component& c) { GuardOn(c, "OnPause", [&] { c.OnPause(paused); }); });
}

void Frame(double dt) {
    Time& time = TheTime();
    if (time.hasQuit) return;
    if (time.paused) RunPosted();  // a posted action may end the pause
    if (time.paused && !time.quitting) return;
    ++time.frame;
    time.unscaled = dt;
    time.delta = dt * double(time.scale);
    time.now += time.delta;

    RunPosted();
    PollWebRequests();
    DeliverLog();
    Input::NextFrame();
    CanvasTree::Fit();
    SendPointerEvents();
    InputField::TakeTyped();
    World::RunBegin();
    while (time.delta > 0 && time.fixedDone + Clock::kFixedStep <= time.now) {
        time.fixedDone += Clock::kFixedStep;
        World::RunTicks(kFixed);
    }
    if (time.delta > 0) World::RunTouches();
    World::RunTicks(kTick);
    World::RunCalls();
    World::RunRoutines(false);
    NavMesh::Grow();
    World::RunTicks(kAnimate);
    AdvanceTweens();
    World::RunTicks(kLateTick);
    CanvasTree::Fit();
    Camera::RenderAll();
    Screen::ShowFrame();
    World::RunRoutines(true);
    World::RunDestructions();
    World::ReplaceScene();
    constexpr double kSaveEvery = 0.5;
    if (const double now = Clock::RealTime(); now >= time.saves) {
        time.saves = now + kSaveEvery;
        Prefs::Save();  // often, because the client may be killed at any time
    }
    if (time.quitting) {
        World::RunQuit();
        time.hasQuit = true;
        Prefs::Flush();
        DeliverLog();
    }
}

namespace {
double targetRate = 30;
}
void SetFrameRate(double framesPerSecond) { targetRate = framesPerSecond > 0 ? framesPerSecond : 30; }

void RunFrames() {
    using Steady = std::chrono::steady_clock;
    auto last = Steady::now();
    while (!HasQuit()) {
        auto started = Steady::now();
        // Limits the step after a stall: everything then slows down for a moment instead of jumping ahead.
        Frame(std::min(std::chrono::duration<double>(started - last).count(), 0.33));
        last = started;
        std::this_thread::sleep_until(
            started + std::chrono::duration_cast<Steady::duration>(std::chrono::duration<double>(1 / targetRate)));
    }
}

void Quit() { TheTime().quitting = true; }
bool Quitting() { return TheTime().quitting; }
bool HasQuit() { return TheTime().hasQuit; }
void SetPaused(bool paused) {
    if (paused == TheTime().paused) return;
    TheTime().paused = paused;
    World::Pause(paused);
    if (!paused) return;
    Input::LetGo();
    Prefs::Flush();  // the system may kill a paused client without notice
}

void ResetWorld() {
    if (!TheTime().hasQuit) {
        TheTime().quitting = true;
        World::RunQuit();
    }
    DropPosted();
    Input::Reset();
    ResetPointers();
    World& world = TheWorld();
    world.~World();
    new (&world) World;
    auto realTime = std::move(TheTime().realTime);
    auto utcTicks = std::move(TheTime().utcTicks);
    TheTime() = Time{};
    TheTime().realTime = std::move(realTime);
    TheTime().utcTicks = std::move(utcTicks);
}

World::~World() {
    Free();
    for (auto* scene : {active.get(), persistent.get()})
        for (SceneObject* root : scene->Roots()) delete root;
}

// ---- delayed calls ---------------------------------------------------------------------------------------

void Component::Schedule(std::string_view name, MethodCall call, double seconds, double period) {
    World::Schedule(*this, name, call, nullptr, seconds, period);
}

void World::Schedule(Component& c, std::string_view name, Component::MethodCall call, const Row* row,
                     double seconds, double period) {
    World& world = TheWorld();
    if (c.dead_) return;
    int index = int(world.calls.size());
    if (!world.freeCalls.empty()) {
        index = world.freeCalls.back();
        world.freeCalls.pop_back();
    } else {
        world.calls.emplace_back();
    }
    double due = Clock::Now() + std::max(0.0, seconds);
    world.calls[std::size_t(index)] = {
        &c, name, call, row, due, period, Clock::FrameNumber(), ++world.callSerial, -1, c.firstCall_};
    if (c.firstCall_ >= 0) world.calls[std::size_t(c.firstCall_)].previous = index;
    c.firstCall_ = index;
}

void World::DropCall(int index) {
    World& world = TheWorld();
    PendingCall& call = world.calls[std::size_t(index)];
    (call.previous < 0 ? call.owner->firstCall_ : world.calls[std::size_t(call.previous)].next) = call.next;
    if (call.next >= 0) world.calls[std::size_t(call.next)].previous = call.previous;
    call.serial = 0;
    world.freeCalls.push_back(index);
}

namespace {
const Row* MethodRow(const Component& c, std::string_view method) {
    if (const ClassData* data = Classes().ClassOf(c))
        for (const Row* row : data->All(method))
            if (row->kind == RowKind::Method && row->signature->count == int(row->defaults.size())) return row;
    LogError(Format("{0} has no method {1} to call later", ShortTypeName(typeid(c)), method));
    return nullptr;
}
}  // namespace

void Component::Call(std::string_view method, double seconds) {
    if (const Row* row = MethodRow(*this, method)) World::Schedule(*this, row->name, nullptr, row, seconds, -1);
}
void Component::CallEvery(std::string_view method, double first, double period) {
    if (const Row* row = MethodRow(*this, method)) World::Schedule(*this, row->name, nullptr, row, first, period);
}

void World::Cancel(Component& c, const std::string_view* name) {
    for (int i = c.firstCall_, next = -1; i >= 0; i = next) {
        const PendingCall& call = TheWorld().calls[std::size_t(i)];
        next = call.next;
        if (!name || call.name == *name) DropCall(i);
    }
}

void Component::CancelCalls(std::string_view method) { World::Cancel(*this, &method); }
void Component::CancelCalls() { World::Cancel(*this, nullptr); }
bool Component::IsCallPending(std::string_view method) const {
    auto& calls = TheWorld().calls;
    for (int i = firstCall_; i >= 0; i = calls[std::size_t(i)].next)
        if (calls[std::size_t(i)].name == method) return true;
    return false;
}

}  // namespace engine
