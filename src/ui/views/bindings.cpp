/*
 * Describes the view components to the engine's class system. Each Describe sets the class's name
 * and base and sorts its members into groups, such as Template, Field, Static and Method;
 * RegisterViews then adds the classes to a registry. A new view needs both: its own Describe and
 * its line in RegisterViews. The names of members here are those of the C++ classes, odd spellings
 * included, so renaming a member means changing its entry too.
 */
#include "engine/interface/pointer_events.h"
#include "engine/objects/class.h"
#include "ui/views/magic_key_drag.h"
#include "ui/views/npc_camera_show.h"
#include "ui/views/other_player_model_show.h"
#include "ui/views/player_model_show_info.h"
#include "ui/views/ride_model_show.h"
#include "ui/views/role_ani_ctrl.h"
#include "ui/views/role_drag.h"
#include "ui/views/role_model_show.h"
#include "ui/views/secrect_treasure.h"

using engine::Class;

void MagicKeyDrag::Describe(Class<MagicKeyDrag>& c) {
    c.Name("MagicKeyDrag").Base<engine::Component>();
    // modelParentPath is an input that LoadParent reads to find its scene. The members in the
    // Field group below are different: the view itself fills them while it runs.
    MEMBERS(c, Template, modelParentPath);
    MEMBERS(c, Field, CameraObj, mCarmera, modelParent, mStandActionName, preCreatureDisplayId);
    // These two work on the cache of preloaded models, which belongs to no single view, so they
    // need no component.
    MEMBERS(c, Static, AddCache, RemoveCache);
    MEMBERS(c, Method, LoadParent, SetModel, SetModelDefault, SetModelEx, RemoveModel, SetCfgPosition,
            SetFixedCfgPosition, SetMagicKeyModelY, PlayAnimation, PlayAni, ShowSkillActionAnimation,
            ShowActionAnimation, SetWeapon, ShowWeapon, PlayWeaponAnimation, SetFootPrint, SetOutFootPrint,
            SetFootPrintModel, SetWing, SetWingModel, HideModelTran, FootprintTrailingAddPfx,
            FootprintTrailingAddPfx_new, AddPfx, SetNCAni, ShowSkill, ShowSkillEx, AddSkillEffect, OnDragEvent,
            OnDrag);
}

// ---- figures of players

void PlayerModelShowInfo::Describe(Class<PlayerModelShowInfo>& c) {
    c.Name("PlayerModelShowInfo").Base<engine::Component>();
    // Static fields belong to the class, not to a component. Other classes below list the same two
    // names, but each has its own pair.
    MEMBERS(c, StaticField, TemplatePath, CurModeShow);
    MEMBERS(c, Template, mCarmera, CameraT, ModelParent);
    // Most of this class is callable without a component; just ShowModel and ChangeWeapon, in the
    // Method group, need one.
    MEMBERS(c, Static, ShowPlayerModel, Refresh, SetCameraPosition, SetCameraRotation, SetWingVisible, HideModel,
            PlayAnimation, HangZhenFa, ShowSkill, ShowSkillEx, AddSkillEffect, Rotate, TryFashion, TryGod,
            CancelTryFashion);
    MEMBERS(c, Method, ShowModel, ChangeWeapon);
}

void PlayerModelDrag::Describe(Class<PlayerModelDrag>& c) {
    c.Name("PlayerModelDrag").Base<engine::Component>();
    MEMBERS(c, Template, IsOther);
    MEMBERS(c, Method, OnDragEvent, OnDrag);
}

void PlayerModelDragInfo::Describe(Class<PlayerModelDragInfo>& c) {
    c.Name("PlayerModelDragInfo").Base<engine::Component>();
    MEMBERS(c, Template, IsOther);
    MEMBERS(c, Method, OnDragEvent, OnDrag, DelaySetRaw);
    // Added by hand because the published name, OnEnable, differs from the C++ method, OnShown;
    // MEMBERS takes one name for both.
    c.Method("OnEnable", &PlayerModelDragInfo::OnShown);
}

void OtherPlayerModelShow::Describe(Class<OtherPlayerModelShow>& c) {
    c.Name("OtherPlayerModelShow").Base<engine::Component>();
    MEMBERS(c, StaticField, TemplatePath, CurModeShow);
    MEMBERS(c, Template, ModelParent);
    MEMBERS(c, Static, ShowOtherPlayerModel, HideModel, Rotate);
    MEMBERS(c, Method, ShowModel);
}

// ---- other models

void RideModelShow::Describe(Class<RideModelShow>& c) {
    c.Name("RideModelShow").Base<engine::Component>();
    MEMBERS(c, StaticField, TemplatePath, CurModeShow);
    MEMBERS(c, Template, ModelParent);
    // Here the camera is a Field, whereas PlayerModelShowInfo has its mCarmera in the Template
    // group.
    MEMBERS(c, Field, mCarmera, mCurID, mRide, bFinishReturn, mStandActionName, mIdleActionName, mEnterActionName);
    MEMBERS(c, Static, ShowRideModel, HideRideModel, Rotate, ShowEnterAnimation, ShowHorseActionAnimation);
    MEMBERS(c, Method, ShowModel, SetCfgPosition, GetHorseModel);
}

void RideModelDrag::Describe(Class<RideModelDrag>& c) {
    c.Name("RideModelDrag").Base<engine::Component>();
    MEMBERS(c, Method, OnDragEvent, OnDropEvent, DelaySetRaw);
    // As in PlayerModelDragInfo, OnShown is published as OnEnable and so can't go through MEMBERS.
    c.Method("OnEnable", &RideModelDrag::OnShown);
}

void NpcCameraShow::Describe(Class<NpcCameraShow>& c) {
    c.Name("NpcCameraShow").Base<engine::Component>();
    MEMBERS(c, StaticField, TemplatePath, CurModeShow);
    MEMBERS(c, Template, modelParent);
    MEMBERS(c, Static, ShowModel, DestroyNpcCamera);
    MEMBERS(c, Method, Show);
}

void SecrectTreasure::Describe(Class<SecrectTreasure>& c) {
    c.Name("SecrectTreasure").Base<engine::Component>();
    // The camera object and both lists are static, so all components of this class share them. In
    // MagicKeyDrag and RoleDrag, CameraObj belongs to the single component.
    MEMBERS(c, StaticField, CameraObj, modelParentList, RoleModelList);
    MEMBERS(c, Template, modelParentPath);
    MEMBERS(c, Field, modelParent, mStandActionName);
    // LoadParent is static here, in line with the shared camera object; in MagicKeyDrag and
    // RoleDrag it is a method of the component.
    MEMBERS(c, Static, LoadParent);
    MEMBERS(c, Method, SetModel, RemoveModel, SetMagicKeyModelY, ShowSkillActionAnimation, SetWeapon, ShowWeapon,
            SetWing, OnDragEvent);
}

// ---- roles, shown before the player enters the game

void RoleModelShow::Describe(Class<RoleModelShow>& c) {
    c.Name("RoleModelShow").Base<engine::Component>();
    MEMBERS(c, Template, Path, mModelDragUI, mAnimator, standy);
    MEMBERS(c, Method, SetModel, Do3DModleStandbyAni, OnDragEvent, OnClickEvent);
}

void RoleDrag::Describe(Class<RoleDrag>& c) {
    c.Name("RoleDrag").Base<engine::Component>();
    MEMBERS(c, Template, modelParentPath);
    MEMBERS(c, Field, CameraObj, modelParent);
    MEMBERS(c, Method, LoadParent, SetModel, findAction, OnDragEvent, OnClickEvent);
}

void RoleAniCtrl::Describe(Class<RoleAniCtrl>& c) {
    c.Name("RoleAniCtrl").Base<engine::Component>();
    MEMBERS(c, Template, mAnimationGo, mDefaultGo);
    // Instance is published as a property, unlike the static data of the other views, which are
    // plain static fields.
    MEMBERS(c, StaticProperty, Instance);
    MEMBERS(c, Method, ShowAnimation);
}

// Adds the classes in the same order as their Describe functions above, which makes a forgotten
// one easy to spot.
void RegisterViews(engine::Registry& registry) {
    registry.Add<MagicKeyDrag>();
    registry.Add<PlayerModelShowInfo>();
    registry.Add<PlayerModelDrag>();
    registry.Add<PlayerModelDragInfo>();
    registry.Add<OtherPlayerModelShow>();
    registry.Add<RideModelShow>();
    registry.Add<RideModelDrag>();
    registry.Add<NpcCameraShow>();
    registry.Add<SecrectTreasure>();
    registry.Add<RoleModelShow>();
    registry.Add<RoleDrag>();
    registry.Add<RoleAniCtrl>();
}
