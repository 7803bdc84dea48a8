#include "actor/actor_ref.h"

#include "actor/actor_object.h"

ActorRef::ActorRef(CActorObject* actor) : actor_(actor), entity_(actor ? actor->m_nEntity : 0) {}

CActorObject* ActorRef::Get() const {
    CActorObject* actor = actor_.Get();
    return actor && actor->m_nEntity == entity_ && entity_ != CEntity::kGone ? actor : nullptr;
}

CActorObject* ActorRef::operator->() const {
    if (CActorObject* actor = Get()) return actor;
    throw engine::NullReference("the actor no longer exists");
}

using Plain = engine::Convert<CActorObject*>;
void engine::Convert<ActorRef>::To(Value& out, const ActorRef& v) { Plain::To(out, v.Get()); }
ActorRef engine::Convert<ActorRef>::From(const Value& v) { return Plain::From(v); }
engine::Fit engine::Convert<ActorRef>::Match(const Value& v) { return Plain::Match(v); }
std::string engine::Convert<ActorRef>::Name() { return Plain::Name(); }
