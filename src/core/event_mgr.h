#pragma once
#include <deque>
#include <memory>
#include <unordered_map>
#include <vector>

#include "core/event_parameter.h"
#include "engine/objects/object.h"

enum GameEvent : int;  // core/game_event.h

// The event bus, `CoreEntry::gEventMgr()`. A listener may add and remove listeners and fire events. It must not
// keep the event's parameter.
class EventMgr : public engine::Component {
public:
    using EventFunction = engine::Delegate<void(GameEvent, EventArg)>;  // a native function or one of a script

    // Makes a listener of a method. Its parameters may be: none; `EventArg`; `GameEvent, EventArg`; or the record
    // that the event carries, as `const MsgData_sX&` or, to keep it, `const std::shared_ptr<MsgData_sX>&`.
    template <class T, class F, class M>
    static EventFunction Of(T* object, F M::*method) {
        return EventFunction::Through<Call>(object, method);
    }

    // Does nothing when the listener is already registered. With `removeOnLoadScene`, `GE_BEFORE_LOADSCENE`
    // removes it. Only scripts fire that event. Managers that live for the whole run register without the flag.
    void AddListener(GameEvent ge, const EventFunction& ef, bool removeOnLoadScene = false);
    void RemoveListener(GameEvent ge, const EventFunction& ef);

    // For scripts. Main thread only. Removes listeners whose object is destroyed. Any other error of a listener
    // ends the delivery and reaches the calling script. Native code fires events with `Fire`.
    void TriggerEvent(GameEvent ge, EventParameterPtr parameter = nullptr) { Deliver(ge, std::move(parameter)); }
    // Logs the errors of listeners: the other listeners are still called, and the caller continues.
    void Fire(GameEvent ge, EventParameterPtr parameter);
    // For any thread. Delivers the event on the main thread, in the next frame in which the bus is enabled.
    static void TriggerEventThread(GameEvent ge, EventParameterPtr parameter = nullptr);

    void OnLoadSceneRecycle();  // removes the listeners that were added with `removeOnLoadScene`

    void OnTick() override;

    static void Describe(engine::Class<EventMgr>& c);

private:
    struct Call {
        template <class M>
        void operator()(M& object, void (M::*method)(), GameEvent, EventArg) const {
            (object.*method)();
        }
        template <class M>
        void operator()(M& object, void (M::*method)(EventArg), GameEvent, EventArg arg) const {
            (object.*method)(arg);
        }
        template <class M>
        void operator()(M& object, void (M::*method)(GameEvent, EventArg), GameEvent ge, EventArg arg) const {
            (object.*method)(ge, arg);
        }
        template <class M, class Record>
        void operator()(M& object, void (M::*method)(const Record&), GameEvent, EventArg arg) const {
            (object.*method)(*arg.Msg<Record>());
        }
        template <class M, class Record>
        void operator()(M& object, void (M::*method)(const std::shared_ptr<Record>&), GameEvent,
                        EventArg arg) const {
            (object.*method)(arg.Msg<Record>());
        }
    };

    // The listeners of one event, in their order. A delivery calls the listeners that were registered when it
    // began. Those added or removed meanwhile are marked with the list's count of changes, and removed nodes are
    // deleted when no delivery is running.
    class EventList {
    public:
        struct EventNode {
            EventFunction function;
            bool removeOnLoadScene;
            std::uint64_t added;
            std::uint64_t removed = kNever;
        };
        void Add(const EventFunction& function, bool removeOnLoadScene);
        void Remove(const EventFunction& function);
        void RemoveSceneBound();
        template <class F>
        void Walk(F&& reach);

    private:
        static constexpr std::uint64_t kNever = ~std::uint64_t{0};
        using Places = std::unordered_multimap<std::size_t, EventNode*>;  // by hash, without removed listeners
        Places::iterator Find(const EventFunction& function);
        void Sweep();

        std::deque<EventNode> nodes_;  // a deque, because its elements keep their addresses
        Places places_;
        std::uint64_t changes_ = 0;
        int walks_ = 0;
    };

    using OnError = void(GameEvent);  // called inside the catch block
    void Deliver(GameEvent ge, EventParameterPtr parameter, OnError* onError = nullptr);
    void DeliverQueue();

    int depth_ = 0;                               // nested deliveries
    bool isEndless_ = false;                      // events fire each other endlessly: all nested deliveries stop
    std::unordered_map<int, EventList> eventMap;  // entries are never erased, so their addresses stay valid
    std::deque<std::pair<GameEvent, EventParameterPtr>> eventQueue;  // events from other threads, oldest first
};

// Listeners that must be removed before the client ends. `Clear` and the destructor remove them. Adding the same
// listener twice has no effect:
//
//     void HPBar::OnActivate()   { events_.On(GE_ACTOR_REMOVE, this, &HPBar::OnRemoved); }
//     void HPBar::OnDeactivate() { events_.Clear(); }
class Listeners {
public:
    Listeners() = default;
    Listeners(const Listeners&) = delete;
    Listeners& operator=(const Listeners&) = delete;
    ~Listeners() { Clear(); }

    template <class T, class F, class M>
    void On(GameEvent ge, T* object, F M::*method) {
        On(ge, EventMgr::Of(object, method));
    }
    void On(GameEvent ge, const EventMgr::EventFunction& listener);
    void Clear();

private:
    engine::Ref<EventMgr> bus_;
    std::vector<std::pair<GameEvent, EventMgr::EventFunction>> held_;
};

// Fires an event without a parameter or with an existing one. Errors of its listeners are logged and don't reach
// the caller.
void Fire(GameEvent ge, EventParameterPtr parameter = nullptr);

// Fires an event with one value (a number, a text, a record), or with a parameter that a function fills:
//
//     Fire(GE_PLAYER_DEATH, [&](EventParameter& p) { p.intParameter = id, p.goParameter = object(); });
template <class T>
requires(!std::is_convertible_v<T, EventParameterPtr>) void Fire(GameEvent ge, const T& value) {
    if constexpr (std::is_invocable_v<const T&, EventParameter&>) {
        EventParameterPtr parameter = EventParameter::Get();
        value(*parameter);
        Fire(ge, std::move(parameter));
    } else {
        Fire(ge, EventParameter::Get(value));
    }
}
