#include "actor/actor_object.h"
#include "actor/animation_mgr.h"
#include "actor/base_attr.h"
#include "actor/player_object.h"
#include "engine/objects/class.h"

void RegisterAttributes(engine::Registry& registry);
void RegisterActorKinds(engine::Registry& registry);
void DescribeActorTopics(engine::Class<CActorObject>& c);
void DescribeLooks(engine::Class<CActorObject>& c);

void CEntity::Describe(engine::Class<CEntity>& c) {
    c.Name("CEntity").Base<engine::Component>();
    c.Field("resid", &CEntity::m_resID, engine::kScript).Field("ServerID", &CEntity::serverID, engine::kScript);
}

void CActorObject::Describe(engine::Class<CActorObject>& c) {
    c.Name("CActorObject").Base<CEntity>();
    c.Method("RequestChangeState",
             static_cast<bool (CActorObject::*)(const StateRequest&)>(&CActorObject::RequestChangeState));
    c.Property("curHp", &CActorObject::curHp, &CActorObject::SetCurHp);
    c.Property("maxHp", &CActorObject::maxHp, &CActorObject::SetMaxHp);
    c.Field("Faction", &CActorObject::mFaction);
    MEMBERS(c, Property, mBaseAttr);
    MEMBERS(c, Method, IsMainPlayer, IsDeath);
    DescribeActorTopics(c);
    DescribeLooks(c);
}

void RegisterActor(engine::Registry& registry) {
    RegisterAttributes(registry);
    registry.Add<CEntity>();
    registry.Add<CActorObject>();
    registry.Add<VRN_AnimationMgr>();
    RegisterActorKinds(registry);
}
