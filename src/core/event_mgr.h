#pragma once
#include <memory>
#include <unordered_map>
#include <vector>

#include "core/event_parameter.h"
#include "core/game_event.h"
#include "engine/object.h"

// The game event bus, `CoreEntry::gEventMgr()`. An event reaches all its listeners at once, in the order in which
// they were added:
//
//     CoreEntry::gEventMgr()->AddListener(GE_UI_OPEN, {this, &Guide::OnPanel});
//     CoreEntry::gEventMgr()->TriggerEvent(GE_UI_OPEN, EventParameter::Get("Bag"));
//
// A listener may add and remove listeners and fire events; it must not keep its parameter.
class EventMgr : public engine::Component {
public:
    using EventFunction = engine::Delegate<void(GameEvent, EventParameter*)>;  // native or a script's

    // Does nothing when the listener is there already. Scene-bound listeners go with `GE_BEFORE_LOADSCENE`, which
    // only the scripts fire; managers that live for the whole run listen without the flag.
    void AddListener(GameEvent ge, const EventFunction& ef, bool removeOnLoadScene = false);
    void RemoveListener(GameEvent ge, const EventFunction& ef);

    // Main thread. A listener whose object is gone is dropped; any other error ends the delivery and reaches the
    // caller.
    void TriggerEvent(GameEvent ge, EventParameterPtr parameter = nullptr);
    // Any thread: the event is delivered in the next frame in which the bus is enabled.
    static void TriggerEventThread(GameEvent ge, EventParameterPtr parameter = nullptr);

    void OnLoadSceneRecycle();  // drops the scene-bound listeners

    static void Describe(engine::Class<EventMgr>& c);

private:
    struct EventNode {
        EventFunction function;
        bool removeOnLoadScene;
    };
    // A delivery holds the list it walks; who changes a list meanwhile changes a copy.
    using EventList = std::shared_ptr<std::vector<EventNode>>;
    static std::vector<EventNode>& Change(EventList& list);

    std::unordered_map<int, EventList> eventMap;
};
