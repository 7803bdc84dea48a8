#include "core/event_mgr.h"

#include "core/core_entry.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/objects/post.h"
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "lua/lua_handle.h"

EventMgr::EventList::Places::iterator EventMgr::EventList::Find(const EventFunction& function) {
    auto [place, end] = places_.equal_range(function.Hash());
    while (place != end && !(place->second->function == function)) ++place;
    return place == end ? places_.end() : place;
}

void EventMgr::EventList::Add(const EventFunction& function, bool removeOnLoadScene) {
    if (Find(function) != places_.end()) return;
    EventNode& node = nodes_.emplace_back(EventNode{function, removeOnLoadScene, ++changes_});
    places_.emplace(function.Hash(), &node);
}

void EventMgr::EventList::Remove(const EventFunction& function) {
    const auto place = Find(function);
    if (place == places_.end()) return;
    EventNode& node = *place->second;
    places_.erase(place);
    node.removed = ++changes_;
    // Destroy the function last: its destructor may remove other listeners.
    const EventFunction ended = walks_ ? nullptr : std::exchange(node.function, nullptr);
    if (nodes_.size() > 2 * places_.size()) Sweep();
}

void EventMgr::EventList::RemoveSceneBound() {
    if (std::erase_if(places_, [](const auto& place) { return place.second->removeOnLoadScene; }) == 0) return;
    for (EventNode& node : nodes_)
        if (node.removeOnLoadScene && node.removed == kNever) node.removed = ++changes_;
    Sweep();
}

void EventMgr::EventList::Sweep() {
    if (walks_ || nodes_.size() == places_.size()) return;
    auto gone = std::exchange(nodes_, {});  // destroyed last: a destructor may remove other listeners
    places_.clear();
    for (EventNode& node : gone) {
        if (node.removed != kNever) continue;
        const std::size_t hash = node.function.Hash();
        places_.emplace(hash, &nodes_.emplace_back(std::move(node)));
    }
}

template <class F>
void EventMgr::EventList::Walk(F&& reach) {
    struct Walking {  // ends the walk also when a listener throws
        EventList& list;
        explicit Walking(EventList& walked) : list(walked) { ++list.walks_; }
        ~Walking() {
            --list.walks_;
            list.Sweep();
        }
    } walking(*this);
    const std::uint64_t now = changes_;
    for (std::size_t i = 0; i < nodes_.size() && nodes_[i].added <= now; ++i)
        if (nodes_[i].removed > now) reach(nodes_[i].function);
}

void EventMgr::AddListener(GameEvent ge, const EventFunction& ef, bool removeOnLoadScene) {
    eventMap[ge].Add(ef, removeOnLoadScene);
}

void EventMgr::RemoveListener(GameEvent ge, const EventFunction& ef) {
    if (auto found = eventMap.find(ge); found != eventMap.end()) found->second.Remove(ef);
}

namespace {

std::string NameOf(GameEvent ge) {
    constexpr const char* kNames[] = {
#define E(name) #name,
#include "core/game_event.def"
#undef E
    };
    return ge >= 0 && std::size_t(ge) < std::size(kNames) ? kNames[ge] : "event " + engine::ToText(int(ge));
}

// The parameters of the events that are being delivered, outermost first.
std::vector<const EventParameter*> carried;

// Recycles the parameter at the end of its delivery, also when a listener throws.
struct Delivery {
    EventParameterPtr parameter;
    explicit Delivery(EventParameterPtr carries) : parameter(std::move(carries)) {
        carried.push_back(parameter.get());
    }
    Delivery(const Delivery&) = delete;
    ~Delivery() {
        carried.pop_back();
        if (!parameter || !parameter->autoRecycle) return;
        // A listener may pass its parameter on with another event. The listeners after it still need it.
        if (std::ranges::find(carried, parameter.get()) != carried.end()) return;
        EventParameter::Cache(std::move(parameter));
    }
};

void LogListenersError(GameEvent ge) {
    const std::exception_ptr error = std::current_exception();
    engine::Guard("a listener of " + NameOf(ge), [&] { std::rethrow_exception(error); });
}

}  // namespace

void EventMgr::Fire(GameEvent ge, EventParameterPtr parameter) {
    Deliver(ge, std::move(parameter), &LogListenersError);
}

// Listeners may fire further events; three levels are normal. Without a limit, an event that fires itself would
// block the game for minutes: the stack overflows, and then each level continues with its next listener.
void EventMgr::Deliver(GameEvent ge, EventParameterPtr parameter, OnError* onError) {
    constexpr int kDeepest = 30;
    struct Level {  // leaves the level also when a listener throws
        EventMgr& bus;
        ~Level() { --bus.depth_; }
    } level{*this};
    if (++depth_ > kDeepest && !std::exchange(isEndless_, true))
        engine::LogError(NameOf(ge) + " fires itself endlessly, so the events that led to it are stopped");
    {
        const Delivery delivery(std::move(parameter));
        auto found = eventMap.find(ge);
        if (found == eventMap.end()) return;
        EventList& list = found->second;
        list.Walk([&](const EventFunction& function) {
            if (depth_ == 1) isEndless_ = false;  // the next listener of the outermost event runs normally
            if (!function || isEndless_) return;
            if (!function.Alive()) return list.Remove(function);
            try {
                function(ge, delivery.parameter.get());
            } catch (const ScriptError& error) {
                // A script function has no owner that could be checked beforehand. When it uses a destroyed
                // object, its owner is gone: remove the listener.
                if (function.Script() && error.destroyedObject) {
                    engine::LogWarning("A listener of " + NameOf(ge) +
                                       " is removed, because it used a destroyed object: " + error.what());
                    return list.Remove(function);
                }
                if (!onError) throw;
                onError(ge);
            } catch (...) {
                if (!onError) throw;
                onError(ge);
            }
        });
    }
    if (ge == GE_BEFORE_LOADSCENE) OnLoadSceneRecycle();
}

void EventMgr::TriggerEventThread(GameEvent ge, EventParameterPtr parameter) {
    engine::Post([ge, parameter = std::move(parameter)]() mutable {
        CoreEntry::gEventMgr()->eventQueue.emplace_back(ge, std::move(parameter));
    });
}

void EventMgr::OnTick() { DeliverQueue(); }

void EventMgr::DeliverQueue() {
    while (!eventQueue.empty() && ActiveAndEnabled()) {
        auto [ge, parameter] = std::move(eventQueue.front());
        eventQueue.pop_front();
        Fire(ge, std::move(parameter));
    }
}

void EventMgr::OnLoadSceneRecycle() {
    for (auto& [ge, list] : eventMap) list.RemoveSceneBound();
}

void Listeners::On(GameEvent ge, const EventMgr::EventFunction& listener) {
    bus_ = CoreEntry::gEventMgr();
    if (std::ranges::find(held_, std::pair(ge, listener)) != held_.end()) return;
    CoreEntry::gEventMgr()->AddListener(ge, listener);  // throws when the client has already shut down
    held_.emplace_back(ge, listener);
}

void Listeners::Clear() {
    auto held = std::exchange(held_, {});
    EventMgr* bus = bus_.Get();
    if (!bus) return;
    for (const auto& [ge, listener] : held) bus->RemoveListener(ge, listener);
}

void Fire(GameEvent ge, EventParameterPtr parameter) { CoreEntry::gEventMgr()->Fire(ge, std::move(parameter)); }
