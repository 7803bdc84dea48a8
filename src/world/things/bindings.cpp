// Registers the things in a map that aren't actors, and the actors' state classes that scripts need.
#include "actor/actor_object.h"
#include "actor/states/actor_state.h"
#include "actor/states/states_death.h"
#include "core/heard.h"
#include "engine/objects/class.h"
#include "engine/show/renderer.h"
#include "world/things/broken_object.h"
#include "world/things/collection_object.h"
#include "world/things/door_object.h"
#include "world/things/elevator.h"
#include "world/things/portal_object.h"
#include "world/things/status_object.h"
#include "world/things/trap_camp.h"

using engine::Vec3;

// Fields, properties and methods go under the names they have in C++, so renaming a member here
// also renames it for scripts. The same holds for the other MEMBERS lists below.
void IActorState::Describe(engine::Class<IActorState>& c) {
    c.Name("IActorState").Base<engine::Component>();
    MEMBERS(c, Field, m_state, m_actor, CurParam);
    MEMBERS(c, Property, IsNonControl);
    MEMBERS(c, Method, FrameUpdate, OnExit, CanMove, OnMove, CanShowSelf, CanChangeState, IsEndure, IsDeathEnd,
            Reset);
    // Scripts pass just the actor. The state id and the parameter come from the state's own
    // m_state and CurParam, so a script that wants other values has to set those two fields before
    // the call. The call goes through Enter rather than straight to OnEnter.
    c.Method("OnEnter",
             [](IActorState& state, CActorObject& actor) { state.Enter(state.m_state, actor, state.CurParam); });
}

void DeathState::Describe(engine::Class<DeathState>& c) {
    c.Name("DeathState").Base<IActorState>().TemplatesOnly();
    MEMBERS(c, Method, TimeScaleEnd);
}

void CDoorObject::Describe(engine::Class<CDoorObject>& c) {
    c.Name("CDoorObject").Base<engine::Component>();
    MEMBERS(c, Property, ConfigID, State, DoorType, Anlge, Size);
    MEMBERS(c, Method, Init, isInRange, OnEnter, OnConditon, Open, Close, OnAction, Recycle);
}

// The manager is reached through the static property Instance, and the methods below are then
// called on what it returns.
void DoorObjectMgr::Describe(engine::Class<DoorObjectMgr>& c) {
    using M = DoorObjectMgr;
    c.Name("DoorObjectMgr").StaticProperty("Instance", &M::Instance);
    MEMBERS(c, Method, Init, LoadDoors, GetDoor, RefreshSceneGrid);
    // RotateAround needs no manager, so the lambda takes one and ignores it. That lets scripts
    // call it on the instance like the other methods.
    c.Method("RotateAround",
             [](M&, Vec3 point, Vec3 center, float angle) { return RotateAround(point, center, angle); });
    // These handlers take an event, so they are registered through Heard instead of in the MEMBERS
    // list. They are the same five that DoorObjectMgr::Init subscribes.
    c.Method("OnDoorTrigger", &Heard<&M::OnDoorTrigger>)
        .Method("OnDoorTriggerChange", &Heard<&M::OnDoorTriggerChange>)
        .Method("OnDoorTriggerState", &Heard<&M::OnDoorTriggerState>)
        .Method("OnDoorCondition", &Heard<&M::OnDoorCondition>)
        .Method("OnDoorDestroy", &Heard<&M::OnDoorDestroy>);
}

// Lists the four values that are set in the scene and no methods: breaking and removing the prop
// stay with the C++ code.
void CBrokenObject::Describe(engine::Class<CBrokenObject>& c) {
    c.Name("CBrokenObject").Base<engine::Component>().TemplatesOnly();
    MEMBERS(c, Template, m_staticMesh, m_skinMesh, m_Mass, m_displayTime);
}

void VRN_CElevatorObject::Describe(engine::Class<VRN_CElevatorObject>& c) {
    c.Name("VRN_CElevatorObject").Base<engine::Component>().TemplatesOnly();
    MEMBERS(c, Template, m_fTime, m_fRadius, m_fStartDelayTime, m_bLoop, m_fLoopStopTime, m_iUp, m_ElevatorXCurve,
            m_ElevatorYCurve, m_ElevatorZCurve, m_efxTemplate, m_SoundPath);
    MEMBERS(c, Method, Open, Close, Open_the_eleavtor_door);
}

void StatusObject::Describe(engine::Class<StatusObject>& c) {
    c.Name("StatusObject").Base<engine::Component>();
    // Written out by hand because the name for scripts, ConfigID, differs from the member's name,
    // m_ConfigID.
    c.Field("ConfigID", &StatusObject::m_ConfigID);
    MEMBERS(c, Property, MdodelGo);
    MEMBERS(c, Method, Init, ShowModel);
}

void VRN_CCollectionObject::Describe(engine::Class<VRN_CCollectionObject>& c) {
    c.Name("VRN_CCollectionObject").Base<CEntity>();
    MEMBERS(c, Field, m_OwnType, m_OwnID);
    MEMBERS(c, Property, Name);
    MEMBERS(c, Method, CheckBelong, CanCollect, SelectTarget);
}

void VRN_CPortalObject::Describe(engine::Class<VRN_CPortalObject>& c) {
    c.Name("VRN_CPortalObject").Base<CEntity>();
    MEMBERS(c, Property, PortalCfg, EffectObj);
}

void VRN_CTrapObject::Describe(engine::Class<VRN_CTrapObject>& c) { c.Name("VRN_CTrapObject").Base<CEntity>(); }

void VRN_CCampObject::Describe(engine::Class<VRN_CCampObject>& c) {
    c.Name("VRN_CCampObject").Base<CEntity>();
    MEMBERS(c, Property, CampObjType, CampEffect);
}

// Each class described above needs its Add here as well; a new Describe without one isn't
// registered by this function. IActorState is added before DeathState, which names it as its base.
void RegisterThings(engine::Registry& registry) {
    registry.Add<IActorState>();
    registry.Add<DeathState>();
    // The names are paired with their values by hand here, while the door enums below give theirs
    // through NAMED, which takes the enum and its bare enumerators.
    registry.Enum<PLAYER_AUTO_STATE>("PLAYER_AUTO_STATE", {{"M_PLAYER_AUTO_TASK", M_PLAYER_AUTO_TASK},
                                                           {"M_PLAYER_AUTO_GUAJI", M_PLAYER_AUTO_GUAJI}});
    registry.Enum<DoorState>("DoorState", {NAMED(DoorState, Close, Open)});
    registry.Enum<DoorTrigType>("DoorTrigType", {NAMED(DoorTrigType, Enter, Condition, MIX)});
    registry.Enum<DoorActionType>("DoorActionType", {NAMED(DoorActionType, Destroy, Repeate)});
    registry.Add<CDoorObject>();
    registry.Add<DoorObjectMgr>();
    registry.Add<CBrokenObject>();
    registry.Add<VRN_CElevatorObject>();
    registry.Add<StatusObject>();
    registry.Add<VRN_CCollectionObject>();
    registry.Add<VRN_CPortalObject>();
    registry.Add<VRN_CTrapObject>();
    registry.Add<VRN_CCampObject>();
}
