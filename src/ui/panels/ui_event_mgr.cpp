/*
 * Keeps the handlers of named events and five argument slots in one Bus for the whole program. A
 * sender fills slots with SetArg and calls SendEvent, which runs the handlers in the order they
 * were registered; they fetch the data with GetArg. The slots are shared by all events, so a
 * handler that sends another event can overwrite what later handlers read.
 */
#include "ui/panels/ui_event_mgr.h"

#include <algorithm>

#include "engine/objects/frame.h"
#include "engine/objects/single.h"

namespace {
struct Bus : engine::Single<Bus> {
    std::map<std::string, std::vector<VRN_UIEventMgr::UIOnEvent>> handlers;
    std::array<std::optional<engine::Value>, 5> slots;
    std::string event;
};
}  // namespace

void VRN_UIEventMgr::SetArg(UIEventParam slot, engine::Value value) {
    // A slot outside 0 to 4 makes at() throw std::out_of_range.
    Bus::Instance()->slots.at(std::size_t(slot)) = std::move(value);
}
engine::Value VRN_UIEventMgr::GetArg(UIEventParam slot) {
    return Bus::Instance()->slots.at(std::size_t(slot)).value_or(engine::Value(std::string("null")));
}
const std::string& VRN_UIEventMgr::sEvent() { return Bus::Instance()->event; }

void VRN_UIEventMgr::RegisterEvent(const std::string& name, const UIOnEvent& handler) {
    auto& list = Bus::Instance()->handlers[name];
    // A handler registered twice is stored once, so it runs once for each event and a single
    // UnRegisterEvent removes it.
    if (std::ranges::find(list, handler) == list.end()) list.push_back(handler);
}

void VRN_UIEventMgr::UnRegisterEvent(const std::string& name, const UIOnEvent& handler) {
    auto& handlers = Bus::Instance()->handlers;
    const auto found = handlers.find(name);
    if (found == handlers.end()) return;
    std::erase(found->second, handler);
    if (found->second.empty()) handlers.erase(found);
}

// Handlers may change the list meanwhile: a handler that is added is called, too. After a handler that removes
// itself, the next one is skipped.
void VRN_UIEventMgr::SendEvent(const std::string& name) {
    Bus& bus = *Bus::Instance();
    for (std::size_t i = 0;; ++i) {
        // Looked up anew in each round, because a handler may unregister the last entry and so
        // erase the list itself; a reference kept from the round before would dangle.
        const auto found = bus.handlers.find(name);
        if (found == bus.handlers.end() || i >= found->second.size()) return;
        // Written before each handler, since the previous one may have sent another event and
        // changed the name.
        bus.event = name;
        // A copy, so the handler can remove itself from the list while it runs.
        const UIOnEvent handler = found->second[i];
        engine::Guard("the event " + name, [&] { handler(); });
    }
}
