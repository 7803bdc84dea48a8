#pragma once
#include <deque>
#include <memory>
#include <unordered_map>
#include <vector>

#include "core/event_parameter.h"
#include "engine/objects/object.h"

enum GameEvent : int;  // core/game_event.h

// The game event bus, `CoreEntry::gEventMgr()`. An event reaches all its listeners at once, in the order in which
// they were added:
//
//     CoreEntry::gEventMgr()->AddListener(GE_UI_OPEN, EventMgr::Of(this, &Guide::OnPanel));
//     Fire(GE_UI_OPEN, "Bag");
//
// A listener may add and remove listeners and fire events; it must not keep its parameter.
class EventMgr : public engine::Component {
public:
    using EventFunction = engine::Delegate<void(GameEvent, EventArg)>;  // native or a script's

    // A method as a listener. It takes what it needs: nothing, `EventArg`, `GameEvent, EventArg`, or the record
    // that the event carries, as `const MsgData_sX&` or, to keep it, `const std::shared_ptr<MsgData_sX>&`.
    template <class T, class F, class M>
    static EventFunction Of(T* object, F M::*method) {
        return EventFunction::Through<Call>(object, method);
    }

    // Does nothing when the listener is there already. Scene-bound listeners go with `GE_BEFORE_LOADSCENE`, which
    // only the scripts fire; managers that live for the whole run listen without the flag.
    void AddListener(GameEvent ge, const EventFunction& ef, bool removeOnLoadScene = false);
    void RemoveListener(GameEvent ge, const EventFunction& ef);

    // Main thread. A listener whose object is gone is dropped. Any other error ends the delivery and reaches the
    // scripts, which call this; native code fires events with `Fire`.
    void TriggerEvent(GameEvent ge, EventParameterPtr parameter = nullptr) { Deliver(ge, std::move(parameter)); }
    // An error is a line in the log: the other listeners are still called, and who fires the event goes on.
    void Fire(GameEvent ge, EventParameterPtr parameter);
    // Any thread: the event is delivered in the next frame in which the bus is enabled.
    static void TriggerEventThread(GameEvent ge, EventParameterPtr parameter = nullptr);

    void OnLoadSceneRecycle();  // drops the scene-bound listeners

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

    // The listeners of one event in their order. A delivery reaches those who listened when it began: who comes or
    // goes meanwhile is marked with the list's count of changes, and the gone ones are swept when no delivery
    // walks.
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
        using Places = std::unordered_multimap<std::size_t, EventNode*>;  // by hash, without the gone ones
        Places::iterator Find(const EventFunction& function);
        void Sweep();

        std::deque<EventNode> nodes_;  // their addresses stay
        Places places_;
        std::uint64_t changes_ = 0;
        int walks_ = 0;
    };

    using OnError = void(GameEvent);  // called while the error is handled
    void Deliver(GameEvent ge, EventParameterPtr parameter, OnError* onError = nullptr);
    void DeliverQueue();

    int depth_ = 0;                                                  // deliveries inside each other
    bool isEndless_ = false;                                         // all but the outermost end
    std::unordered_map<int, EventList> eventMap;                     // entries stay, and so do their addresses
    std::deque<std::pair<GameEvent, EventParameterPtr>> eventQueue;  // of other threads, in their order
};

// Listeners that end before the run does. They end with `Clear` and with their owner; the same one twice counts
// once:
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

// Fires an event on the game's bus: with nothing, or a parameter that stands ready. What its listeners do wrong is
// told by the log, and never ends what the caller is about.
void Fire(GameEvent ge, EventParameterPtr parameter = nullptr);

// With one value (a number, a text, a record), or with what a function sets:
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
