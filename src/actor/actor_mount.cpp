// Riding, and the shadows of an actor's equipment.
#include "actor/actor_object.h"
#include "actor/animation_mgr.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "assets/pools/effect_pools.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "assets/resource_loader.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/log_mgr.h"
#include "engine/objects/frame.h"
#include "engine/services/text.h"
#include "engine/show/clip_player.h"
#include "engine/show/tween.h"
#include "features/growth/ride_data.h"
#include "features/growth/tranform_mgr.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/paths/cross_scene_path_finder.h"
#include "script/config/config_data_mgr.h"
#include "sound/sound_mgr.h"
#include "view/effects/entity_shadow.h"

using engine::Vec3;

namespace {

constexpr float kShadowSize = 4.8f;
constexpr float kRunUp = 20;  // distance that the mount runs before the rider gets on, and after getting off
constexpr int kDefaultMount = 11;

VRN_RideDataConfig& Rides() { return ConfigDataMgr::Instance()->Ride(); }

void PlayMount(const engine::Ref<engine::SceneObject>& mount, const char* clip) {
    if (auto* player = mount->Get<engine::ClipPlayer>()) player->Play(clip);
}

engine::SceneObject* NewMount(int skin, bool simple) {
    const auto make = [&](const std::string& path, int modelID) {
        engine::SceneObject* made = ResLoader::Make(simple ? CommonTools::AddPvpPostfix(path) : path);
        const LuaTable row = made ? ConfigDataMgr::Instance()->Common().GetModelConfig(modelID) : LuaTable();
        if (made) FindModelClips(*made, row, {StateParameter::ANI_NAME_STAND, StateParameter::ANI_NAME_RUN});
        return made;
    };
    if (engine::SceneObject* made = make(Rides().GetRideSkin(skin, false), Rides().GetModelID(skin))) return made;
    const int other = CommonTools::GetDefaultModelId(kDefaultMount, 0);
    const LuaTable row = ConfigDataMgr::Instance()->Common().GetModelConfig(other);
    return row ? make(row.GetOr<std::string>("skl"), other) : nullptr;
}

void ShowMountEffect(Vec3 position) {
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->Instantiate("Effect/zuoqi/Mount_vfx");
    if (effect) effect->GetOrAdd<VRN_EffectDestroyPool>()->Init(position, 2.5f);
}

}  // namespace

bool CActorObject::InPKShow() const {
    return serverID != PlayerData::Instance()->RoleID && MapMgr::Instance()->IsPKShow();
}

void CActorObject::FuckHorse(int skin) {
    if (MapMgr::Instance()->IsLoading) {
        rideRequest = skin;
        return;
    }
    rideRequest.reset();
    if (CoreEntry::gMorphMgr()->IsInMorph(serverID)) return;
    if (skin == 0) {
        // The server repeats this to players on foot, whose last mount must not appear again.
        if (!mOnHorse && mSelfBone && mSelfBone->Parent() == node()) return;
        GetDownHorse(true);
        if (mMount && IsShowAnimation(false)) DoRideAnimation(false);
        return;
    }
    if (IsDeath()) return;
    if (IsRiding()) {
        if (skin == mCurRideSkin) return;
        GetDownHorse(true);
    }
    mOnHorse = true;
    mRideTime = -INFINITY;  // a mount that is used again is heard at once, too: see `CheckMountSound`
    LoadMount(skin);
    if (!mMount || !mSelfBone) {
        mOnHorse = false;
        return;
    }
    EndRideAnimation();  // the mount may still be running away from the last ride, and would be hidden at the end
    if (IsLocalPlayer()) ShowMountEffect(GetPosition());
    if (IsShowAnimation(true)) {
        rideSkin = skin;
        DoRideAnimation(true);
    } else {
        GetUpHorse(skin);
    }
}

void CActorObject::RideAfterLoad() {
    const MapMgr& map = *MapMgr::Instance();
    if (!rideRequest || map.IsLoading) return;
    if (IsLocalPlayer() && map.IsSwtichMap) return;  // the player first jumps into the map, and mounts then
    FuckHorse(*rideRequest);
}

void CActorObject::LoadMount(int skin) {
    if (mMount && skin == mCurRideSkin) return;
    if (!mSelfBone) mSelfBone = node()->Child("DM_mount");
    DestroyMount();
    engine::SceneObject* mount = NewMount(skin, InPKShow());
    if (!mount) return;

    mCurRideSound = Rides().GetRideSound(skin);
    mRideTime = float(engine::Clock::Now());
    mCurRideSkin = skin;
    mMount = mount;
    engine::Attach(mMount->node(), node());
    mMountBack = mMount->node()->DeepFindChild("Horse_E_back");
    if (!mMountBack) {
        LogMgr::LogError("坐骑没有\"E_back\"节点，用根节点代替 skin:{0}", skin);
        mMountBack = mMount->node();
    }
    if (IsLocalPlayer()) CoreEntry::gAudioMgr()->PlayUISound(mCurRideSound, mMount.Get());
    SetShadow(mMount.Get(), Rides().GetModelID(skin), kShadowSize);
}

void CActorObject::DestroyMount() {
    if (!mMount) return;
    // The rider's skeleton may be attached to the mount. Take it back first, or it is destroyed with the mount.
    if (mSelfBone && mSelfBone->IsBelow(mMount->node())) engine::Attach(mSelfBone.Get(), node());
    engine::Destroy(mMount.Get());
    mMount = nullptr;
    mMountBack = nullptr;
    mCurRideSkin = -1;
}

bool CActorObject::IsShowAnimation(bool bUp) {
    const ACTOR_STATE state = curActorState();
    return IsLocalPlayer() && (state == AS_STAND || state == AS_STAND_ATTACK) &&
           GetActionLength(bUp ? StateParameter::ANI_NAME_MOUNT_UP : StateParameter::ANI_NAME_MOUNT_DOWN) >=
               0.001f;
}

void CActorObject::DoRideAnimation(bool bUp) {
    if (!mMount) return;
    isRideUp = bUp;
    isRideAni = true;
    const char* clip = bUp ? StateParameter::ANI_NAME_MOUNT_UP : StateParameter::ANI_NAME_MOUNT_DOWN;
    const float duration = GetActionLength(clip);
    if (bUp) mMount->node()->SetLocalPosition({0, 0, -kRunUp});
    rideTween = engine::TweenPosition::Begin(mMount.Get(), duration, {0, 0, bUp ? 0 : kRunUp});
    mMount->SetActive(mShowHorse && mVisiable);
    MountRun();
    PlayAction(clip);
    RestartCall<&CActorObject::ResetRideAnimation>(duration);
}

void CActorObject::EndRideAnimation() {
    CancelCalls<&CActorObject::ResetRideAnimation>();
    isRideAni = false;
    if (rideTween) engine::DestroyNow(rideTween.Get());
    rideTween = nullptr;
    if (mMount) mMount->node()->SetLocalPosition({0, 0, 0});
}

void CActorObject::ResetRideAnimation() {
    EndRideAnimation();
    if (isRideUp)
        GetUpHorse(rideSkin);
    else if (mMount)
        mMount->SetActive(false);
}

void CActorObject::GetUpHorse(int skin) {
    if (!mMount || !mSelfBone) return;
    const ACTOR_STATE state = curActorState();
    const bool runs = state == AS_RUN || state == AS_RUN_ATTACK;
    SetShadow(mMount.Get(), Rides().GetModelID(skin), kShadowSize);
    engine::Attach(mSelfBone.Get(), mMountBack.Get());
    if (mHealth) mHealth->OnNodeChange(object(), "Wing_E_top");
    mMount->SetActive(mShowHorse && mVisiable);
    PlayMount(mMount, runs ? StateParameter::ANI_NAME_RUN : StateParameter::ANI_NAME_STAND);
    PlayAction(runs ? StateParameter::ANI_NAME_MOUNT_RUN : StateParameter::ANI_NAME_MOUNT_STAND);
}

// Gets off the mount. During a clip of a cutscene the mount stays visible, because the clip may show a rider.
void CActorObject::GetDownHorse(bool ani) {
    const ACTOR_STATE state = curActorState();
    if (state == AS_STORY_PLAY_ANIM || state == AS_STORY_PLAY_ANIM_LOOP)
        mOnHorse = false;
    else
        Dismount(ani);
}

void CActorObject::Dismount(bool ani) {
    mOnHorse = false;
    if (!mMount) return;
    mMount->SetActive(false);
    SetShadow(mMount.Get(), Rides().GetModelID(mCurRideSkin), kShadowSize);
    // Clips on foot expect the skeleton directly below the model.
    if (mSelfBone) engine::Attach(mSelfBone.Get(), node());
    if (ani) PlayOnFootClip();
    if (mHealth) mHealth->OnNodeChange(object(), "E_top");
    EndRideAnimation();
}

void CActorObject::MountRun() {
    if (auto* player = mMount ? mMount->Get<engine::ClipPlayer>() : nullptr)
        player->CrossFade(StateParameter::ANI_NAME_RUN);
}

void CActorObject::SetShadow(engine::SceneObject* go, int modelID, float cameraSize) {
    VRN_CommonDataConfig& config = ConfigDataMgr::Instance()->Common();
    const LuaTable model = config.GetModelConfig(modelID);
    if (!model) return;

    auto takeSize = [&](int shadowModel) {
        LuaTable shadow = config.GetShadowConfig(shadowModel);
        if (!shadow) shadow = config.GetShadowConfig(0);
        cameraSize = shadow.GetOr<float>("size", cameraSize);
    };
    if (IsRiding()) takeSize(Rides().GetModelID(mCurRideSkin));
    if (CoreEntry::gMorphMgr()->IsMorphing()) takeSize(modelID);
    if (m_blodShadow) m_blodShadow->SetSize(cameraSize);

    const auto names = engine::Split(model.GetOr<std::string>("castShadow"), '#');
    CommonTools::SetLayer(go, engine::LayerOf(IsLocalPlayer() ? "mainplayer" : "player"),
                          {names.begin(), names.end()});
}

void CActorObject::ReqRideHorse() {
    if (!m_AutoPathFind) return;
    const auto& route = *VRN_CrossScenePathFinder::Instance();
    RideData& rides = PlayerData::Instance()->RideData();
    if (!rides.CheckMountDistance(route.TargetMapID(), route.TargetPosition())) return;
    if (!m_IsInFight) rides.SendChangeRideStateRequest(1);
    m_RideOnOutFight = m_IsInFight;  // ask again once the fight is over
}
