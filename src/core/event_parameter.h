#pragma once
#include <string>

#include "core/recycle_pool.h"
#include "engine/objects/object.h"

struct MsgData;
class EventParameter;
using EventParameterPtr = std::shared_ptr<EventParameter>;

// The parameter of a game event. Take one with `Get`, set the fields that the listeners read, and fire the event:
// the bus returns the parameter to its pool after delivery. To fire the same parameter repeatedly, set
// `autoRecycle` to false and return it with `Cache` at the end.
class EventParameter final : public VRN_RecycleObject, public std::enable_shared_from_this<EventParameter> {
public:
    int intParameter = 0;
    int intParameter1 = 0;
    int intParameter2 = 0;
    std::int64_t longParameter = 0;
    std::int64_t longParameter1 = 0;
    std::int64_t longParameter2 = 0;
    std::string stringParameter;
    float floatParameter = 0;
    engine::Ref<engine::SceneObject> goParameter;
    engine::Ref<engine::SceneObject> goParameter1;
    std::shared_ptr<MsgData> msgParameter;
    engine::Value objParameter;
    engine::Value objParameter1;
    engine::Value objParameter2;
    bool autoRecycle = true;

    // Any thread may call `Get`. Only the main thread gets parameters from the pool.
    static EventParameterPtr Get();
    static EventParameterPtr Get(std::shared_ptr<MsgData> msg);
    static EventParameterPtr Get(int intparam);
    static EventParameterPtr Get(float floatparam);
    static EventParameterPtr Get(std::int64_t longParam);
    static EventParameterPtr Get(std::string_view param);
    static EventParameterPtr Get(const char* param) { return Get(std::string_view(param)); }
    static void Cache(EventParameterPtr ep);  // main thread only
    static VRN_RecyclePool<EventParameter>& Pool();

    // Returns the record as a `Record`, or null when the event carries none or one of another class.
    template <class Record>
    Record* Msg() const {
        return dynamic_cast<Record*>(msgParameter.get());
    }

    void Reset();
    void OnRecycle() override { Reset(); }

    static void Describe(engine::Class<EventParameter>& c);
};

// The argument of a listener. It is false when the event carries no parameter; reading it then throws.
class EventArg {
public:
    EventArg(EventParameter* parameter = nullptr) : parameter_(parameter) {}
    explicit operator bool() const { return parameter_ != nullptr; }
    EventParameter* operator->() const {
        if (!parameter_) ThrowEmpty();
        return parameter_;
    }
    EventParameter& operator*() const { return *operator->(); }

    // Returns the record that the event carries. Throws when there is none or it has another class.
    template <class Record>
    std::shared_ptr<Record> Msg() const {
        std::shared_ptr<MsgData> msg = parameter_ ? parameter_->msgParameter : nullptr;
        if (auto record = std::dynamic_pointer_cast<Record>(msg)) return record;
        ThrowWrongRecord(typeid(Record), msg);
    }

private:
    [[noreturn]] static void ThrowEmpty();
    [[noreturn]] static void ThrowWrongRecord(const std::type_info& wanted, const std::shared_ptr<MsgData>& got);
    EventParameter* parameter_;
};

// Listeners in scripts get the parameter itself, or nil.
template <>
struct engine::Convert<EventArg> : engine::Convert<EventParameterPtr> {
    static void To(Value& out, EventArg v) {
        if (v) Convert<EventParameterPtr>::To(out, v->shared_from_this());
    }
    static EventArg From(const Value& v) {  // valid as long as `v` exists
        return Convert<EventParameterPtr>::From(v).get();
    }
};
