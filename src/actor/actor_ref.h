#pragma once
#include "engine/objects/ref.h"
#include "engine/objects/value.h"

class CActorObject;

// A reference to an actor that may be kept for long. Models are pooled: once this actor has gone back to its pool,
// the reference is null, even if the model shows another actor by then.
class ActorRef {
public:
    ActorRef() = default;
    ActorRef(std::nullptr_t) {}
    ActorRef(CActorObject* actor);

    CActorObject* Get() const;
    CActorObject* operator->() const;  // throws when the actor is gone
    explicit operator bool() const { return Get() != nullptr; }
    bool operator==(const CActorObject* actor) const { return Get() == actor; }
    bool operator==(const ActorRef& other) const { return Get() == other.Get(); }

private:
    engine::Ref<CActorObject> actor_;
    int entity_ = 0;  // the actor's client id when the reference was made
};

template <>
struct engine::Convert<ActorRef> {
    static void To(Value& out, const ActorRef& v);
    static ActorRef From(const Value& v);
    static Fit Match(const Value& v);
    static std::string Name();
};
