#pragma once
// The engine's internal state. Only .cpp files of src/engine, and their tests, include this header.
#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/class.h"
#include "engine/objects/object.h"
#include "engine/objects/routine.h"
#include "engine/objects/scene.h"

namespace engine {

class NavMesh;

struct Scene {
    std::string name;
    // A deque, because thousands of roots may be removed in one frame, mostly the oldest or the newest.
    std::deque<SceneObject*> roots;
    std::vector<SceneObject*> Roots() const { return {roots.begin(), roots.end()}; }
    bool building = false;             // its objects wake together once all of them are built
    bool leaving = false;              // being replaced: searches skip it
    std::shared_ptr<NavMesh> navMesh;  // created for the first navigation agent or search
};

struct RoutineTask : std::enable_shared_from_this<RoutineTask> {
    Ref<Component> host;
    std::vector<Routine::Handle> stack;  // the routine and those that it awaits, innermost last
    std::function<std::optional<Wait>()> step;
    Wait wait;
    RoutineTask *previous = nullptr, *next = nullptr;  // neighbours in the component's list of running routines
    double due = 0;
    std::uint64_t frame = 0;  // in which the wait began
    bool stepping = false, stopped = false;

    void Release();  // destroys the coroutines with all that they hold
    ~RoutineTask() { Release(); }
};

struct World {
    // scenes
    std::unique_ptr<Scene> active = std::make_unique<Scene>();
    std::unique_ptr<Scene> persistent = std::make_unique<Scene>();
    int nextId = 1;

    // phases
    struct Ticker {
        Component* component;
        int order;
    };
    struct TickList {
        std::vector<Ticker> items;    // sorted by order, then age
        std::vector<Ticker> arrived;  // new components; moved to `items` before the next run
        bool hasDead = false;
    };
    TickList ticks[kPhaseCount];
    std::vector<Ref<Component>> beginQueue;

    // delayed calls
    struct PendingCall {
        Component* owner;  // always valid: a component's calls are removed with it
        std::string_view name;
        Component::MethodCall call;
        const Row* row;
        double due, period;  // a period below 0 means a single call
        std::uint64_t frame, serial;
        int previous = -1, next = -1;  // neighbours in the component's list of calls
    };
    std::vector<PendingCall> calls;  // a call with serial 0 is free for reuse
    std::vector<int> freeCalls;
    std::vector<std::pair<int, std::uint64_t>> dueCalls;
    std::uint64_t callSerial = 0;

    std::vector<std::shared_ptr<RoutineTask>> routines;

    // destruction
    struct Doomed {
        Ref<Object> target;
        double due;
    };
    std::vector<Doomed> doomed;
    std::vector<SceneObject*> deadObjects;
    std::vector<std::unique_ptr<Component>> deadComponents;

    // scene requests
    std::function<void()> requestedBuild;
    std::string requestedName;
    std::shared_ptr<SceneLoad> load;
    std::function<void()> loadBuild;
    std::uint64_t loadFrame = 0;

    ~World();

    static void Link(SceneObject& object, Node* parent, Scene* scene);
    static void Unlink(Node& node);
    static bool ShouldBeActive(const SceneObject& object);
    static void Refresh(const std::vector<SceneObject*>& roots);
    static void Refresh(SceneObject& object) { Refresh(std::vector<SceneObject*>{&object}); }
    static void Sync(Component& component);
    static void Wake(Component& component);
    static void Deactivate(Component& component);
    static void Rescue(SceneObject& object);  // keeps an object that has left a dying parent
    static void Remove(const std::vector<SceneObject*>& roots);
    static void RunLastCallbacks(const std::vector<Ref<SceneObject>>& roots);
    static void Bury(SceneObject& object);  // destroys it after its last callbacks
    static void Strip(SceneObject& object);
    static void Renew(SceneObject& object, const SceneObject& model);
    static void Remove(Component& component);
    static void Kill(Component& component);
    static void MarkRemoving(SceneObject& object) { object.removing_ = true; }
    static void MarkRemoving(Component& component) { component.removing_ = true; }
    static bool IsRemoving(const Component& component);  // it is destroyed at the end of this frame
    static void SetOwnFlag(SceneObject& object, bool active);
    static void Adopt(SceneObject& object, Node* parent, Scene* scene);
    static void AddTickers(Node& root);
    static void Free();  // frees the memory of destroyed objects and components

    static SceneObject* Copy(const SceneObject& source, Node* parent, Remap& map);
    static void CopyInto(SceneObject& copy, const SceneObject& source, Remap& map);
    static SceneObject* NewBare(std::string name, std::unique_ptr<Node> node);
    // Calls the method on the object's components that have it. Returns their number.
    static int Send(SceneObject& object, std::string_view method, std::initializer_list<Value> args,
                    const Component* except = nullptr);
    static void CopyValues(const SceneObject& source, Remap& map);
    static void DeleteTree(SceneObject& root);

    static void RunBegin();
    static void RunTicks(Phase phase);
    static void RunTouches();
    static void RunCalls();
    static void Schedule(Component& component, std::string_view name, Component::MethodCall call, const Row* row,
                         double seconds, double period);
    static void Cancel(Component& component, const std::string_view* name);
    static void DropCall(int index);
    static void Unlink(RoutineTask& task);
    static RoutineHandle Start(Component& host, std::shared_ptr<RoutineTask> task);
    static void RunRoutines(bool endOfFrame);
    static void StopRoutines(const SceneObject& object);
    static void RunDestructions();
    static void ReplaceScene();
    static void RunQuit();
    static void Pause(bool paused);
    static void EachAwake(const std::function<void(Component&)>& fn);
    // Visit active objects in the order of searches, until `fn` returns false. `fn` must not change the tree.
    static void EachObject(const std::function<bool(SceneObject&)>& fn);
    static void EachComponent(const std::function<bool(Component&)>& fn);
};

World& TheWorld();

bool GuardOn(const Component& component, const char* callback, void (*call)(void*), void* fn);
template <class F>
bool GuardOn(const Component& component, const char* callback, F&& fn) {
    return GuardOn(
        component, callback, [](void* f) { (*static_cast<std::remove_reference_t<F>*>(f))(); }, &fn);
}

}  // namespace engine
