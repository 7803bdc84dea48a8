/*
 * Describes three helpers to scripts: the geometry functions, the manager that finds and removes
 * actors, and the health bar. RegisterActorTools adds them to the registry, as the last step of
 * RegisterActor. The lookups for a single kind of actor are generated by macros from the manager's
 * lists.
 */
#include "actor/actor_object_mgr.h"
#include "actor/base_tool.h"
#include "actor/kinds/player_object.h"
#include "actor/player_hp.h"
#include "engine/objects/class.h"

void VRN_BaseTool::Describe(engine::Class<VRN_BaseTool>& c) {
    using Me = VRN_BaseTool;
    c.Name("VRN_BaseTool").Base<engine::Component>();
    MEMBERS(c, StaticProperty, instance);
    // This one needs the instance, since it advances a counter kept there; the functions described
    // as Helper are static.
    MEMBERS(c, Method, GetIntQueueValue);
    MEMBERS(c, Helper, PointInFunXZ, IsPointInCircleXZ);
    // Both overloads take five arguments. They differ in the third and fourth, which are numbers
    // here (length and width) and corners in the other.
    c.Helper("IsPointInRectangleXZ",
             static_cast<bool (*)(Vec3, Vec3, float, float, Vec3)>(&Me::IsPointInRectangleXZ));
    c.Helper("IsPointInRectangleXZ",
             static_cast<bool (*)(Vec3, Vec3, Vec3, Vec3, Vec3)>(&Me::IsPointInRectangleXZ));
    // `OnGround`, `GroundToWalkOn` and `DeepCopy` aren't described, so they remain for C++
    // callers.
    MEMBERS(c, Helper, IsCircleInRectangleXZ, IsInTriangle, TriangleArea, GetDistanceInXZ, GetGroundPoint,
            IsGroundDown, IsAboveTheGround, GetMonsterHitPoint, GetActorRaycast, IsWallPoint, GetLineReachablePos,
            GetWallHitPoint, CanMoveToPos, FindChildTransform, SetPosition, SetLocalPosition, ResetTransform,
            CopyTransform, FormatColor, FromatColorComponent);
    // Whole numbers would fit either overload; the one for integers is listed first.
    c.Helper("CheckValid", static_cast<bool (*)(int, int, int)>(&Me::CheckValid));
    c.Helper("CheckValid", static_cast<bool (*)(float, float, float)>(&Me::CheckValid));
}

void ActorObjectMgr::Describe(engine::Class<ActorObjectMgr>& c) {
    using A = ActorObjectMgr;
    c.Name("ActorObjectMgr").Base<engine::Component>();
    MEMBERS(c, Field, MainPlayer);
    MEMBERS(c, Method, AddActorObj, GetActorByServerID, GetActorByEntityID, GetActorByConfigID, GetBoss,
            RemoveActor, RemoveActorByServerID, RemoveActorByEntityID, ClearActor);
    MEMBERS(c, Method, GetAllActors, GetAllPlayerActors, GetAllMonsterActors, GetAllNPCActors, GetAllPetActors,
            GetAllRobotActors);
    // Defines the functions for a single kind, such as `GetPetActorByServerID`.
#define BY_ID(call, Kind, What, IdType)   \
    c.Method(#call #Kind "ActorBy" #What, \
             [](A& actors, IdType id) { return A::call##By##What(actors.GetAll##Kind##Actors(), id); });
// KIND(Pet) defines GetPetActorByServerID, GetPetActorByEntityID and the two matching Remove
// functions. Each hands the result of GetAllPetActors and the id to the shared function, such as
// GetByServerID. The word must therefore match a GetAll…Actors method. Server ids have 64 bits,
// entity ids are ints.
#define KIND(Kind)                              \
    BY_ID(Get, Kind, ServerID, std::int64_t)    \
    BY_ID(Get, Kind, EntityID, int)             \
    BY_ID(Remove, Kind, ServerID, std::int64_t) \
    BY_ID(Remove, Kind, EntityID, int)
    KIND(Player)
    KIND(Monster)
    KIND(NPC)
    KIND(Pet)
    BY_ID(Get, Robot, EntityID, int)
#undef BY_ID
#undef KIND
    MEMBERS(c, Method, OnSwitchLineClear, AutoSelectTarget, AddBehitEffectTime, BehitEffectLimit);
    // Scripts may pass the arguments of the event along; they aren't needed.
    c.Method("OnClearnData", [](ActorObjectMgr& actors, engine::Value, engine::Value) { actors.ClearActor(); },
             {engine::Value(), engine::Value()});
}

void VRN_PlayerHP::Describe(engine::Class<VRN_PlayerHP>& c) {
    c.Name("VRN_PlayerHP");
    // Assigning an actor runs SetActor.
    c.Property("Actor", &VRN_PlayerHP::Actor, &VRN_PlayerHP::SetActor);
    MEMBERS(c, Property, ActorType, MaxHp, CurHp, HPProgress);
    MEMBERS(c, Method, Update, ShowHPBar, OnCreateHPBar, OnRemoveHPBar, OnDead, OnHPChange, OnResetHP,
            OnHPLevelChange, OnLordChange, OnPetLevelChange, OnNodeChange, OnPKModeStatus, OnHeroTitleChange,
            OnChangeFaction, OnChangeBelong);
}

void RegisterActorTools(engine::Registry& registry) {
    registry.Add<VRN_BaseTool>();
    registry.Add<ActorObjectMgr>();
    registry.Add<VRN_PlayerHP>();
}
