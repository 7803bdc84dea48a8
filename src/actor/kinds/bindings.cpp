// Registers the kinds of actors. A model's template may already contain one of these components.
#include "actor/kinds/monster_object.h"
#include "actor/kinds/npc_object.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/kinds/player_object.h"
#include "actor/kinds/robot_player.h"
#include "core/heard.h"
#include "engine/objects/class.h"
#include "messages/scene.h"

void CPlayerObject::Describe(engine::Class<CPlayerObject>& c) {
    c.Name("CPlayerObject").Base<CActorObject>();
    using P = CPlayerObject;
    c.Field("SkillBindsDict", &P::m_skillBindsDict).Field("LoadIndex", &P::m_loadIndex);
    MEMBERS(c, Field, m_bWuDi, m_EditTest, m_bUseAI, m_CancelPlayerTargetDis, m_CancelMonsterTargetDis,
            m_SkillSelectDis, AUTO_PLAYER_TIME, m_auto_player_time);
    MEMBERS(c, StaticField, EqupChangeEffect);
    MEMBERS(c, Property, PlayerAgent, RideClip, RunClip);
    MEMBERS(c, Method, setMainPlayer, InitAutoMove, setAutoMove, PlayerMoveToDir, PlayerStopMove, ShowMoveArrow,
            HideMoveArrow, InitPlayerPVPAgent, NeedAIMode, OnAccelerator, setAudioListenerEnabled,
            UpdateSelectTarget, FindTarget, AutoCancelTarget, ReBindSkill, RebindSkillButton, StartRide,
            ShowEquipChange, ShowEnterEfx, HideTaskEffect, PlayerRunSound);
    c.Method("CheckSkillTarget", static_cast<CActorObject* (P::*)()>(&P::CheckSkillTarget));
    c.Method(  // returns the actor and its distance
        "GetNearestActor",
        [](P& player, const std::vector<engine::Ref<CActorObject>>& actors, float dis, bool direct, int mid) {
            CActorObject* nearest = player.GetNearestActor(actors, dis, direct, mid);
            return std::tuple(nearest, dis);
        });
    c.Method("OnLevelUp", &Heard<&P::OnLevelUp>)
        .Method("OnChangeGrphicQuality", &Heard<&P::OnChangeGrphicQuality>)
        .Method("OnSceneloaded", &Heard<&P::OnSceneloaded>)
        .Method("OnTaskFinish", &Heard<&P::OnTaskFinish>);
    MEMBERS(c, Static, IsInDungeon);
}

void CMonsterObject::Describe(engine::Class<CMonsterObject>& c) {
    c.Name("CMonsterObject").Base<CActorObject>();
    MEMBERS(c, Template, IsVip, StandTimeWhenBehitAsVip, m_IsUpperAndBasePart);
    MEMBERS(c, Property, MonsterConfig, ColliderType);
    MEMBERS(c, Method, InitAttr, IsBoss);
}

void CNpcObject::Describe(engine::Class<CNpcObject>& c) {
    c.Name("CNpcObject").Base<CActorObject>();
    using N = CNpcObject;
    c.Field("LoadIndex", &N::m_loadIndex);
    MEMBERS(c, Property, NPCType, PlayerAgent);
    MEMBERS(c, Method, setAutoMove, InitAutoMove, UpdateSelectTarget, AutoCancelTarget, NeedAIMode);
    c.Method("GetSelTarget", static_cast<CActorObject* (N::*)(int)>(&N::GetSelTarget))
        .Method("AutoSelTarget", static_cast<CActorObject* (N::*)(int)>(&N::AutoSelTarget));
}

void CPetObject::Describe(engine::Class<CPetObject>& c) {
    c.Name("CPetObject").Base<CActorObject>();
    using P = CPetObject;
    c.Field("PetConfig", &P::m_PetConfig)
        .Field("Starlevel", &P::m_starlevel)
        .Field("MasterServerID", &P::m_MasterServerID);
    c.Property("VRN_PetAgent", &P::PetAgent);
    c.Method("SetMaster", static_cast<void (P::*)(const CActorObject*)>(&P::SetMaster))
        .Method("SetMaster", static_cast<void (P::*)(std::int64_t)>(&P::SetMaster));
    MEMBERS(c, Method, InitSpeed, InitPetAgent, NeedAIMode);
}

void VRN_COtherPlayer::Describe(engine::Class<VRN_COtherPlayer>& c) {
    c.Name("VRN_COtherPlayer").Base<CActorObject>();
    using P = VRN_COtherPlayer;
    c.Field("SkillBindsDict", &P::m_skillBindsDict).Field("LoadIndex", &P::m_loadIndex);
    MEMBERS(c, Property, PKStatus, IsShowSkill);
    MEMBERS(c, Method, InitAttr, InitPlayerPVPAgent, ShowModel, HideModel, HideModelEffect, ShowSkill, HideSkill,
            NeedAIMode, OnAccelerator, AutoCancelTarget);
    c.Method("OnChangeGrphicQuality", &Heard<&P::OnChangeGrphicQuality>);
}

void VRN_CRobotPlayer::Describe(engine::Class<VRN_CRobotPlayer>& c) {
    c.Name("VRN_CRobotPlayer").Base<CActorObject>();
}

void RegisterActorKinds(engine::Registry& registry) {
    registry.Add<CPlayerObject>();
    registry.Add<CMonsterObject>();
    registry.Add<CNpcObject>();
    registry.Add<CPetObject>();
    registry.Add<VRN_COtherPlayer>();
    registry.Add<VRN_CRobotPlayer>();
}
