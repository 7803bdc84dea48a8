/*
 * Describes the types of the HUD's bars, name plates and head icons to the engine. A `Describe`
 * gives the name of its type, in most cases a base, and the members to expose, grouped as
 * Template, Property, StaticProperty or Method. `RegisterHudBars` then adds the same types to the
 * registry that it is given. A type takes part through both steps, so a new one needs a
 * description and a line in that function.
 */
#include "actor/actor_object.h"
#include "engine/objects/class.h"
#include "hud/bars/boss_bar.h"
#include "hud/bars/hp_bar_manager.h"
#include "hud/bars/name_plates.h"
#include "hud/bars/npc_head_mgr.h"
#include "ui/animation/transform_animation.h"

void HPBarManager::Describe(engine::Class<HPBarManager>& c) {
    c.Name("HPBarManager");
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Property, IsHaveBossBar);
    MEMBERS(c, Method, GetCurObjBar);
}

void HPBar::Describe(engine::Class<HPBar>& c) {
    c.Name("HPBar").Base<engine::Component>();
    MEMBERS(c, Template, ValueImage, MoveImage, LordText, NameText, NameRT, MateNameText, PkLogo, ImageHeroTitle,
            BuffRT, BuffImages, FlagImage, DialogRT, DialogText, AniTime, AniBaseTime);
    MEMBERS(c, Method, ShowDialog);
}

void VRN_HPBarBoss::Describe(engine::Class<VRN_HPBarBoss>& c) {
    // HPBar is the base, so just the parts that a boss's bar adds are listed here.
    c.Name("VRN_HPBarBoss").Base<HPBar>();
    MEMBERS(c, Template, BarSprite, TopMoveImage, BackImage, LastText, HurtAni, IcoImage);
}

void BreakBar::Describe(engine::Class<BreakBar>& c) {
    c.Name("BreakBar").Base<engine::Component>().TemplatesOnly();
    MEMBERS(c, Template, Body, DamageImage, TimeText);
}

void VRN_CollectionInfo::Describe(engine::Class<VRN_CollectionInfo>& c) {
    c.Name("VRN_CollectionInfo").Base<engine::Component>();
    MEMBERS(c, Template, NameText);
    // The cast names the signature to bind, an object and a text. Without a cast, the address of
    // an overloaded method is ambiguous.
    c.Method("Init", static_cast<void (VRN_CollectionInfo::*)(engine::SceneObject*, const std::string&)>(
                         &VRN_CollectionInfo::Init));
}

void VRN_TalkTipPet::Describe(engine::Class<VRN_TalkTipPet>& c) {
    c.Name("VRN_TalkTipPet").Base<engine::Component>().TemplatesOnly();
    MEMBERS(c, Template, RootRT, ContentText);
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

// HPBar is added ahead of VRN_HPBarBoss, which names it as its base.
void RegisterHudBars(engine::Registry& registry) {
    registry.Add<HPBarManager>();
    registry.Add<HPBar>();
    registry.Add<VRN_HPBarBoss>();
    registry.Add<BreakBar>();
    registry.Add<VRN_CollectionInfo>();
    registry.Add<VRN_TalkTipPet>();
    registry.Add<VRN_NPCHeadIcon>();
    registry.Add<VRN_NPCHeadMgr>();
}
