#include "engine/objects/routine.h"

#include "engine/objects/frame.h"
#include "engine/objects/world.h"
#include "engine/services/log.h"

namespace engine {

void RoutineTask::Release() {
    while (!stack.empty()) {
        Routine::Handle handle = stack.back();
        stack.pop_back();
        handle.destroy();
    }
    step = nullptr;
    wait.until = nullptr;
}

namespace {

void End(RoutineTask& task) {
    task.stopped = true;
    World::Unlink(task);
    if (!task.stepping) task.Release();  // while it runs it can't be destroyed: `Step` ends it afterwards
}

bool MayGoOn(const RoutineTask& task) {
    if (task.stopped || !task.host || !task.host->object()->Active()) return false;
    for (Routine::Handle handle : task.stack)
        if (handle.promise().owner.IsSet() && !handle.promise().owner) return false;
    return true;
}

void Suspend(RoutineTask& task, Wait wait) {
    task.wait = std::move(wait);
    task.due = Clock::Now() + std::max(0.0, task.wait.seconds);
    task.frame = Clock::FrameNumber();
}

// Runs the routine up to its next wait. Returns false when it has ended.
bool StepCoroutine(RoutineTask& task) {
    while (MayGoOn(task)) {  // an inner routine may have destroyed the component of the outer one
        Routine::Handle handle = task.stack.back();
        handle.resume();
        auto& promise = handle.promise();
        if (task.stopped) {
            if (promise.error) std::rethrow_exception(promise.error);
            return false;
        }
        if (!handle.done()) {
            if (!promise.nested) {
                Suspend(task, std::move(promise.wait));
                return true;
            }
            task.stack.push_back(std::exchange(promise.nested, {}));
            continue;
        }
        std::exception_ptr error = promise.error;
        task.stack.pop_back();
        handle.destroy();
        if (task.stack.empty()) {
            if (error) std::rethrow_exception(error);
            return false;
        }
        task.stack.back().promise().nestedError = error;
    }
    return false;
}

void Step(RoutineTask& task) {
    task.stepping = true;
    bool goesOn = false;
    GuardOn(*task.host, "a routine", [&] {
        if (!task.step) {
            goesOn = StepCoroutine(task);
        } else if (auto wait = task.step()) {
            Suspend(task, std::move(*wait));
            goesOn = true;
        }
    });
    task.stepping = false;
    if (!goesOn || task.stopped) End(task);
}

}  // namespace

RoutineHandle World::Start(Component& host, std::shared_ptr<RoutineTask> task) {
    task->host = &host;
    if (!MayGoOn(*task)) {
        LogError(Format("a routine of {0} can't start: \"{1}\" is inactive or its component is destroyed",
                        ShortTypeName(typeid(host)), host.object()->name));
        End(*task);
        return RoutineHandle(task);
    }
    task->next = host.routines_;
    if (task->next) task->next->previous = task.get();
    host.routines_ = task.get();
    TheWorld().routines.push_back(task);
    Step(*task);
    return RoutineHandle(task);
}

RoutineHandle Component::Run(Routine routine) {
    auto task = std::make_shared<RoutineTask>();
    task->stack.push_back(routine.Release());
    return World::Start(*this, task);
}

RoutineHandle Component::Run(std::function<std::optional<Wait>()> step) {
    auto task = std::make_shared<RoutineTask>();
    task->step = std::move(step);
    return World::Start(*this, task);
}

RoutineHandle Component::Run(std::string_view method) {
    std::size_t before = TheWorld().routines.size();
    CallMethod(Value(this), method);
    auto& all = TheWorld().routines;
    return all.size() > before ? RoutineHandle(all[before]) : RoutineHandle();
}

void StartRoutine(Component& on, Routine routine) { on.Run(std::move(routine)); }

void Component::StopRoutines() {
    std::vector<std::shared_ptr<RoutineTask>> own;
    for (RoutineTask* task = routines_; task; task = task->next) own.push_back(task->shared_from_this());
    for (auto task = own.rbegin(); task != own.rend(); ++task) End(**task);  // in the order in which they started
}

void World::Unlink(RoutineTask& task) {
    if (task.next) task.next->previous = task.previous;
    if (task.previous)
        task.previous->next = task.next;
    else if (Component* host = task.host.Get(); host && host->routines_ == &task)
        host->routines_ = task.next;
    task.previous = task.next = nullptr;
}

bool RoutineHandle::Running() const { return task_ && !task_->stopped; }
void RoutineHandle::Stop() {
    if (task_) End(*task_);
}

void World::StopRoutines(const SceneObject& object) {
    // Backwards: destroying what a routine holds may remove components, and a forward loop would then skip others.
    for (std::size_t i = object.components_.size(); i-- > 0;)
        if (i < object.components_.size()) object.components_[i]->StopRoutines();
}

void World::RunRoutines(bool endOfFrame) {
    World& world = TheWorld();
    std::size_t count = world.routines.size();  // leaves out routines that start meanwhile
    for (std::size_t i = 0; i < count; ++i) {
        std::shared_ptr<RoutineTask> task = world.routines[i];
        if (task->stopped || task->stepping) continue;
        if (!MayGoOn(*task)) {
            End(*task);
            continue;
        }
        if ((task->wait.kind == Wait::Kind::EndOfFrame) != endOfFrame) continue;
        bool due = false;
        switch (task->wait.kind) {
            case Wait::Kind::EndOfFrame:
                due = true;
                break;
            case Wait::Kind::NextFrame:
                due = task->frame < Clock::FrameNumber();
                break;
            case Wait::Kind::Seconds:
                due = task->frame < Clock::FrameNumber() && Clock::Delta() > 0 && task->due <= Clock::Now();
                break;
            case Wait::Kind::Until:
                if (task->frame == Clock::FrameNumber()) break;
                if (!GuardOn(*task->host, "a routine's condition", [&] { due = task->wait.until(); })) End(*task);
                break;
        }
        if (due && MayGoOn(*task)) Step(*task);
    }
    std::erase_if(world.routines, [](auto& task) { return task->stopped && !task->stepping; });
}

}  // namespace engine
