/*
 * Hands out event parameters and clears them for reuse. The `Get` overloads that take a value fill
 * one field of an empty parameter. On the main thread that parameter comes from a shared pool,
 * `Cache` returns it there, and `Reset` wipes it on recycling. `EventArg` calls the two throwing
 * functions when a listener reads something that the event doesn't carry.
 */
#include "core/event_parameter.h"

#include <stdexcept>
#include <thread>

#include "engine/services/text.h"
#include "messages/record.h"

namespace {
// Set during static initialization, so it holds the id of the thread that runs it.
const std::thread::id mainThread = std::this_thread::get_id();
}

VRN_RecyclePool<EventParameter>& EventParameter::Pool() {
    static VRN_RecyclePool<EventParameter> pool(20);
    return pool;
}

EventParameterPtr EventParameter::Get() {
    // Keeps `Get` on other threads away from the pool.
    if (std::this_thread::get_id() != mainThread) return std::make_shared<EventParameter>();
    return Pool().Get();
}
EventParameterPtr EventParameter::Get(std::shared_ptr<MsgData> msg) {
    auto ep = Get();
    ep->msgParameter = std::move(msg);
    return ep;
}
EventParameterPtr EventParameter::Get(int intparam) {
    auto ep = Get();
    ep->intParameter = intparam;
    return ep;
}
EventParameterPtr EventParameter::Get(float floatparam) {
    auto ep = Get();
    ep->floatParameter = floatparam;
    return ep;
}
EventParameterPtr EventParameter::Get(std::int64_t longParam) {
    auto ep = Get();
    ep->longParameter = longParam;
    return ep;
}
EventParameterPtr EventParameter::Get(std::string_view param) {
    auto ep = Get();
    ep->stringParameter = param;
    return ep;
}

void EventParameter::Cache(EventParameterPtr ep) { Pool().Cache(std::move(ep)); }

void EventArg::ThrowEmpty() { throw std::invalid_argument("the event carries no parameter"); }
void EventArg::ThrowWrongRecord(const std::type_info& wanted, const std::shared_ptr<MsgData>& got) {
    const MsgData* record = got.get();
    // `typeid` of the dereferenced pointer names the record's real class, but would throw for
    // null, hence the check.
    throw std::invalid_argument(engine::Format("the event carries {0}, but its listener needs {1}",
                                               record ? engine::ShortTypeName(typeid(*record)) : "no record",
                                               engine::ShortTypeName(wanted)));
}

// A new field must be cleared here too, or its old value would reach listeners of a later event.
void EventParameter::Reset() {
    intParameter = intParameter1 = intParameter2 = 0;
    longParameter = longParameter1 = longParameter2 = 0;
    stringParameter.clear();  // keeps the allocated memory for the next use
    floatParameter = 0;
    goParameter = goParameter1 = nullptr;
    msgParameter = nullptr;
    objParameter = objParameter1 = objParameter2 = {};
    autoRecycle = true;
}
