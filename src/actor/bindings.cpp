/*
 * Makes entities and actors usable from scripts by listing, for each class, the script name and
 * the C++ member behind it. RegisterActor is the entry point: it calls the attribute, kind and
 * tool registration functions and adds the enumerations and base classes itself. The description
 * of CActorObject is built up on one engine::Class object that passes through its Describe, then
 * DescribeActorTopics, then DescribeLooks. Script names are plain text, so the compiler checks the
 * member but not the scripts that use the name.
 */
#include "actor/actor_object.h"
#include "actor/animation_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/player_object.h"
#include "actor/numbers.h"
#include "actor/player_hp.h"
#include "actor/states/actor_state.h"
#include "combat/combat_records.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "engine/objects/class.h"
#include "engine/physics/physics.h"
#include "engine/show/audio.h"
#include "engine/show/material.h"
#include "view/effects/entity_shadow.h"

// These functions are declared here and not in a header, so a changed signature in one place shows
// up only when the program is linked.
void RegisterAttributes(engine::Registry& registry);
void RegisterActorKinds(engine::Registry& registry);
void RegisterActorTools(engine::Registry& registry);
void DescribeActorTopics(engine::Class<CActorObject>& c);
void DescribeLooks(engine::Class<CActorObject>& c);

void CEntity::Describe(engine::Class<CEntity>& c) {
    c.Name("CEntity").Base<engine::Component>();
    // `entityid` and `EntityID` are two names for the same field; only the second is marked as
    // read-only.
    c.Field("resid", &CEntity::m_resID)
        .Field("ConfigID", &CEntity::m_ConfigID)
        .Field("entityid", &CEntity::m_nEntity)
        .Field("EntityID", &CEntity::m_nEntity, engine::kRead)
        .Field("ServerID", &CEntity::serverID)
        .Field("mActorType", &CEntity::m_ActorType)
        .Field("enterAction", &CEntity::m_strEnterAction)
        .Field("IsSimple", &CEntity::m_IsSimple, engine::kRead)
        .Property("thisSceneObject", &CEntity::object);
    // The casts choose between the overloads: two floats place the entity at the height of the
    // ground, a vector is taken as it is.
    c.Method("SetPosition", static_cast<void (CEntity::*)(float, float)>(&CEntity::SetPosition))
        .Method("SetPosition", static_cast<void (CEntity::*)(engine::Vec3)>(&CEntity::SetPosition))
        .Method("GetBlobShadow", [](CEntity& entity) { return entity.m_blodShadow; });
    MEMBERS(c, Method, GetPosition, HideBlobShadow, ShowBlobShadow, StealthSelf, SetMaterialShader,
            SetMaterialColor);
    // A pointer to a method carries no default arguments, so the defaults of `isNpc` and
    // `isSimple` are repeated here. Change them together with the declaration. Init is virtual, so
    // a script call reaches the override of the actual class.
    c.Method("Init", &CEntity::Init, {false, false});
    MEMBERS(c, Method, UnInit, Recover, NavigateTo, GetSelTarget, DoDamage, GetBoxColliderSize, GetCollider,
            GetColliderRadius, SetSpeed, HideSelf, ShowSelf, ForceToRevive, ForceToRebirth, RecycleObj);
}

void CActorObject::Describe(engine::Class<CActorObject>& c) {
    using A = CActorObject;
    c.Name("CActorObject").Base<CEntity>().Constant("MinChangeInterval", A::MinChangeInterval);
    // Assignments from scripts go through the setters and not straight into a number.
    c.Property("curHp", &A::curHp, &A::SetCurHp).Property("maxHp", &A::maxHp, &A::SetMaxHp);
    c.Property("mBaseAttr", &A::mBaseAttr, &A::SetBaseAttr);
    // Members that have other names in scripts.
#define FIELD(name, member) c.Field(#name, &A::member);
    // The first argument becomes the script name, so FIELD(Faction, mFaction) gives "Faction".
    // Correcting a spelling here changes what scripts must write.
    FIELD(curCastSkillID, m_curCastSkillID)
    FIELD(hitActorObject, m_hitActorObject)
    FIELD(BelongType, mBelongType)
    FIELD(BelongID, mBelongID)
    FIELD(Faction, mFaction)
    FIELD(TeamType, m_TeamType)
    FIELD(IsUpperAndBasePart, isUpperAndBasePart)
    FIELD(UpperPart, upperPart)
    FIELD(BasePart, basePart)
    FIELD(IgnoredGravityMotion, m_IgnoredGravityMotion)
    FIELD(FootPrint, m_FootPrint)
#undef FIELD
    MEMBERS(c, Field, CanBeControlledByInputFromNormalAttack, SkillCDScale, NormalAttackSpeedScale);
#define READ_ONLY(name, member) c.Field(#name, &A::member, engine::kRead);
    READ_ONLY(Health, mHealth)
    READ_ONLY(AudioSource1, m_audioSource)
    READ_ONLY(AudioSourceBody, m_audioSourceBody)
    READ_ONLY(curBeHitSkillID, m_curBeHitSkillID)
    READ_ONLY(IsRecoverHealth, m_isRecoverHealth)
    READ_ONLY(NormaAttackNum, normaAttackNum)
    READ_ONLY(ModelConfig, m_ModelConfig)
    READ_ONLY(damageBebitParam, m_behitParam)
    READ_ONLY(dizzyParam, m_dizzyParam)
    READ_ONLY(limitParam, m_limitParam)
    READ_ONLY(sheepParam, m_SheepParam)
    READ_ONLY(fearParam, m_FearParam)
    READ_ONLY(BodyType, m_bodyType)
    READ_ONLY(InInFight, m_IsInFight)
    READ_ONLY(IsInAttack, m_IsInAttack)
#undef READ_ONLY
    MEMBERS(c, Property, bHitTurn);
    c.Property("NavGate", &A::NavGate, &A::SetNavGate);
    // A write replaces the counter instead of counting: true stores 0 and false stores 1, so one
    // true turns a counter of 3 into 0.
    c.Property("CanBeControlledByInput", &A::CanBeControlledByInput,
               [](A& actor, bool value) { actor.CanNotBeControlledByInputCounter = value ? 0 : 1; });
    c.Property("gEventMgr", [](A&) { return CoreEntry::gEventMgr(); })
        .Property("behitState", [](A& actor) { return actor.GetActorState(AS_BEHIT); })
        .Property("mActorBase", [](A& actor) { return &actor; });

    MEMBERS(c, Method, IsInQiJue, SetQiJue, IsMainPlayer, RecoverCollider, GetChildTransform, GetChestSocket,
            GetCenterSocket, CheckNormalAttackNum, GetBehaviorDeltaTime, OnPostInit, SelectTarget, AutoSelTarget,
            SetTarget, OnSelectTarget, IsCanAttack, GetDeathDuration, GetSpeed, DoRevive);
    // Fixed answers for calls that need no work here.
    c.Method("InitRigidbody", [](A&) {})
        .Method("IsActorEndure", [](A&) { return false; })
        .Method("IsUseServerDeath", [](A&) { return false; });
    DescribeActorTopics(c);
    DescribeLooks(c);
}

void RegisterActor(engine::Registry& registry) {
    RegisterAttributes(registry);
    // TYPE makes the text and the value from one word, so they can't differ. A new actor type
    // needs its own entry.
    registry.Enum<ActorType>(
        "ActorType",
        {
#define TYPE(name) {#name, name}
            TYPE(AT_NONE), TYPE(AT_LOCAL_PLAYER), TYPE(AT_MONSTER), TYPE(AT_BOSS), TYPE(AT_NPC),
            TYPE(AT_PVP_PLAYER), TYPE(AT_TRAP), TYPE(AT_BROKED), TYPE(AT_NON_ATTACK), TYPE(AT_AVATAR),
            TYPE(AT_REMOTE_PLAYER), TYPE(AT_SCENE_BUFF), TYPE(AT_MECHANICS), TYPE(AT_PET), TYPE(AT_ROBOT)
#undef TYPE
        });
// The include uses NUMBERS, so the definition must come first. Its text becomes part of this
// function's body.
#define NUMBERS "actor/numbers.def"
#include "core/describe_numbers.inc"
    // Base classes go in before the classes that name them as their base.
    registry.Add<CEntity>();
    registry.Add<CActorObject>();
    registry.Add<VRN_AnimationMgr>();
    RegisterActorKinds(registry);
    RegisterActorTools(registry);
}
