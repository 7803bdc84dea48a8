#include "actor/actor_object.h"
#include "engine/objects/class.h"
#include "hud/bars/npc_head_mgr.h"
#include "hud/bars/player_hp.h"
#include "hud/texts/fly_text_curve.h"

void VRN_PlayerHP::Describe(engine::Class<VRN_PlayerHP>& c) {
    c.Name("VRN_PlayerHP");
    MEMBERS(c, Property, Actor, ActorType, MaxHp, CurHp, HPProgress);
    MEMBERS(c, Method, Update, ShowHPBar, OnCreateHPBar, OnRemoveHPBar, OnDead, OnHPChange, OnResetHP,
            OnHPLevelChange, OnLordChange, OnPetLevelChange, OnNodeChange, OnPKModeStatus, OnHeroTitleChange,
            OnChangeFaction, OnChangeBelong);
}

void VRN_NPCHeadIcon::Describe(engine::Class<VRN_NPCHeadIcon>& c) {
    c.Name("VRN_NPCHeadIcon").Base<engine::Component>();
    MEMBERS(c, Template, wenhao, wenhao_gray);
    MEMBERS(c, Method, Set, RefreshShowState, Remove);
}

void VRN_NPCHeadMgr::Describe(engine::Class<VRN_NPCHeadMgr>& c) {
    c.Name("VRN_NPCHeadMgr").Base<engine::Component>();
    MEMBERS(c, Template, logoTemplate, grid);
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Method, OnModelEventUpdate, OnModelRemoveUpdate);
}

void RegisterHud(engine::Registry& registry) {
    registry.Add<VRN_PlayerHP>();
    registry.Add<VRN_NPCHeadIcon>();
    registry.Add<VRN_NPCHeadMgr>();
    auto flyTextCurve = registry.Begin<FlyTextCurve>("FlyTextCurve").Base<engine::Component>();
    MEMBERS(flyTextCurve, Method, GetAnimationPosX, GetAnimationPosY, GetAnimationScale, GetAnimationAlpha);
}
