#pragma once
#include "engine/objects/ref.h"
#include "engine/objects/value.h"

class CActorObject;

// A reference to an actor over time. Models are pooled: once this one has gone back to its pool, the reference
// reads as none, whatever the model shows next.
class ActorRef {
public:
    ActorRef() = default;
    ActorRef(std::nullptr_t) {}
    ActorRef(CActorObject* actor);

    CActorObject* Get() const;
    CActorObject* operator->() const;  // throws when there is none
    explicit operator bool() const { return Get() != nullptr; }
    bool operator==(const CActorObject* actor) const { return Get() == actor; }
    bool operator==(const ActorRef& other) const { return Get() == other.Get(); }

private:
    engine::Ref<CActorObject> actor_;
    int entity_ = 0;  // the actor's client entity id when it was referred to
};

template <>
struct engine::Convert<ActorRef> {
    static void To(Value& out, const ActorRef& v);
    static ActorRef From(const Value& v);
    static Fit Match(const Value& v);
    static std::string Name();
};
