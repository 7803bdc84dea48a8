// The kinds of actors: models may carry them already.
#include "actor/monster_object.h"
#include "actor/npc_object.h"
#include "actor/other_player.h"
#include "actor/pet_object.h"
#include "actor/player_object.h"
#include "actor/robot_player.h"
#include "engine/objects/class.h"

void CPlayerObject::Describe(engine::Class<CPlayerObject>& c) {
    // Only what a kind adds or describes anew is listed; the rest comes with the base
    // CActorObject.
    c.Name("CPlayerObject").Base<CActorObject>();
    MEMBERS(c, Field, m_skillBindsDict, m_bWuDi, m_bUseAI, m_auto_player_time);
    MEMBERS(c, StaticField, EqupChangeEffect);
    // `DoRevive` is also described for CActorObject; this entry belongs to the player class.
    MEMBERS(c, Method, PlayerMoveToDir, PlayerStopMove, ShowMoveArrow, HideMoveArrow, UpdateSelectTarget,
            FindTarget, AutoCancelTarget, ReBindSkill, RebindSkillButton, DoRevive, StartRide, ShowEquipChange,
            ShowEnterEfx, HideTaskEffect);
    MEMBERS(c, Static, IsInDungeon);
    // CActorObject describes a `NavGate` as well. Here the functions are looked up in
    // CPlayerObject first, so a version that the player class declares itself is the one used.
    c.Property("NavGate", &CPlayerObject::NavGate, &CPlayerObject::SetNavGate);
}

void CMonsterObject::Describe(engine::Class<CMonsterObject>& c) {
    c.Name("CMonsterObject").Base<CActorObject>();
    MEMBERS(c, Template, IsVip, StandTimeWhenBehitAsVip, m_IsUpperAndBasePart);
    MEMBERS(c, Property, MonsterConfig);
    MEMBERS(c, Method, IsBoss);
}

void CNpcObject::Describe(engine::Class<CNpcObject>& c) {
    c.Name("CNpcObject").Base<CActorObject>();
    MEMBERS(c, Property, NPCType);
}

void CPetObject::Describe(engine::Class<CPetObject>& c) {
    c.Name("CPetObject").Base<CActorObject>();
    MEMBERS(c, Field, m_MasterServerID, m_PetConfig, m_starlevel);
}

void VRN_COtherPlayer::Describe(engine::Class<VRN_COtherPlayer>& c) {
    c.Name("VRN_COtherPlayer").Base<CActorObject>();
    MEMBERS(c, Property, PKStatus);
    MEMBERS(c, Method, ShowModel, HideModel, ShowSkill, HideSkill, IsShowSkill);
}

void VRN_CRobotPlayer::Describe(engine::Class<VRN_CRobotPlayer>& c) {
    // A robot adds no members, so scripts handle it entirely through those of CActorObject.
    c.Name("VRN_CRobotPlayer").Base<CActorObject>();
}

// RegisterActor calls this after it has added CActorObject, the base of each kind here. A new kind
// needs its own Describe and a line in this list.
void RegisterActorKinds(engine::Registry& registry) {
    registry.Add<CPlayerObject>();
    registry.Add<CMonsterObject>();
    registry.Add<CNpcObject>();
    registry.Add<CPetObject>();
    registry.Add<VRN_COtherPlayer>();
    registry.Add<VRN_CRobotPlayer>();
}
