#include "core/event_mgr.h"

#include "core/core_entry.h"
#include "engine/objects/post.h"
#include "lua/lua_handle.h"

std::vector<EventMgr::EventNode>& EventMgr::Change(EventList& list) {
    if (!list)
        list = std::make_shared<std::vector<EventNode>>();
    else if (list.use_count() > 1)
        list = std::make_shared<std::vector<EventNode>>(*list);
    return *list;
}

void EventMgr::AddListener(GameEvent ge, const EventFunction& ef, bool removeOnLoadScene) {
    EventList& list = eventMap[ge];
    if (list && std::ranges::find(*list, ef, &EventNode::function) != list->end()) return;
    Change(list).push_back({ef, removeOnLoadScene});
}

void EventMgr::RemoveListener(GameEvent ge, const EventFunction& ef) {
    auto found = eventMap.find(ge);
    if (found == eventMap.end()) return;
    auto node = std::ranges::find(*found->second, ef, &EventNode::function);
    if (node == found->second->end()) return;
    auto index = node - found->second->begin();
    auto& nodes = Change(found->second);
    nodes.erase(nodes.begin() + index);
}

void EventMgr::TriggerEvent(GameEvent ge, EventParameterPtr parameter) {
    struct Recycle {  // also when a listener throws
        EventParameterPtr& parameter;
        ~Recycle() {
            if (parameter && parameter->autoRecycle) EventParameter::Cache(std::move(parameter));
        }
    };
    {
        Recycle recycle{parameter};
        auto found = eventMap.find(ge);
        if (found == eventMap.end()) return;
        const EventList list = found->second;
        for (const EventNode& node : *list) {
            if (!node.function) continue;
            if (!node.function.Alive()) {
                RemoveListener(ge, node.function);
                continue;
            }
            try {
                node.function(ge, parameter.get());
            } catch (const ScriptError& error) {
                // A script function doesn't name the object it serves: that it is gone shows by its use.
                if (!node.function.Script() || !error.destroyedObject) throw;
                RemoveListener(ge, node.function);
            }
        }
    }
    if (ge == GE_BEFORE_LOADSCENE) OnLoadSceneRecycle();
}

void EventMgr::TriggerEventThread(GameEvent ge, EventParameterPtr parameter) {
    engine::Post([ge, parameter = std::move(parameter)]() mutable {
        EventMgr& bus = *CoreEntry::gEventMgr();
        bus.eventQueue.emplace_back(ge, std::move(parameter));
        bus.DeliverQueue();
    });
}

void EventMgr::OnTick() { DeliverQueue(); }

void EventMgr::DeliverQueue() {
    while (!eventQueue.empty() && ActiveAndEnabled()) {
        auto [ge, parameter] = std::move(eventQueue.front());
        eventQueue.pop_front();
        TriggerEvent(ge, std::move(parameter));
    }
}

void EventMgr::OnLoadSceneRecycle() {
    for (auto& [ge, list] : eventMap)
        if (std::ranges::any_of(*list, &EventNode::removeOnLoadScene))
            std::erase_if(Change(list), &EventNode::removeOnLoadScene);
}

void Listeners::On(GameEvent ge, const EventMgr::EventFunction& listener) {
    EventMgr* bus = CoreEntry::gEventMgr().Get();
    if (bus_.Get() != bus) {
        held_.clear();
        bus_ = bus;
    }
    if (std::ranges::find(held_, std::pair(ge, listener)) != held_.end()) return;
    bus->AddListener(ge, listener);
    held_.emplace_back(ge, listener);
}

void Listeners::Clear() {
    auto held = std::exchange(held_, {});
    EventMgr* bus = bus_.Get();
    if (!bus) return;
    for (const auto& [ge, listener] : held) bus->RemoveListener(ge, listener);
}

void Fire(GameEvent ge, EventParameterPtr parameter) {
    CoreEntry::gEventMgr()->TriggerEvent(ge, std::move(parameter));
}
