/*
 * Adds the members for appearance, mounts and equipment to the description that
 * CActorObject::Describe has begun, as its last step. Scripts use the names exactly as they are
 * spelled here.
 */
#include "actor/actor_object.h"
#include "engine/objects/class.h"
#include "engine/show/camera.h"
#include "engine/show/renderer.h"
#include "engine/show/tween.h"
#include "view/effects/quality_parts.h"

// How an actor looks: whether it is seen, what it rides, wears and carries.
void DescribeLooks(engine::Class<CActorObject>& c) {
    c.Field("Visiable", &CActorObject::mVisiable).Field("IsRideAni", &CActorObject::isRideAni);
    MEMBERS(c, Property, IsRiding, IsWing);
    MEMBERS(c, Method, IsLocalPlayer, SetVisiable, SetInvisiable, ShowEffect, HideEffect, ShowHorse, HideHorse,
            ShowWing, HideWing, ShowMagic, HideMagic, HideBody, ShowBody);
    // After `RecycleObj` a script must not use the actor any more, because returning the model to
    // its pool destroys the component.
    MEMBERS(c, Method, SetToRecycle, SetToRecycleDelay, BeginRecycleSelf, EndRecycleSelf, DisableInWorld,
            EnableInWorld, DisableAttachingEffect, EnableAttachingEffect, RecycleObj, FallDown, DobehitedFly);
    MEMBERS(c, Method, FuckHorse, LoadMount, GetUpHorse, GetDownHorse, IsShowAnimation, DoRideAnimation,
            ResetRideAnimation, MountRun, SetShadow, ReqRideHorse);
    MEMBERS(c, Method, ChangeWeapon, PlayWeaponAction, ChangeWing, ChangeClothes);
    // These are static functions, so they work on their arguments and not on a particular actor.
    MEMBERS(c, Static, GetSkinnedMeshRenderer, SetBones, MeterialSet, GetMateialSetting, RecursiveFindChild);
    MEMBERS(c, Method, ChangeFaBao, ChangeLord, ChangeMinglun, ChangeZhenFa, FootPrintStye, LoadFootPrint,
            LoadFootPrintEffect, ChangeHeroTitle, ChangeFaction, ChangeMonsterBelong, ChangePKStatus, OnExitState);
}
