// Effects and sounds of the local player's actor, and its revival.
#include "actor/actor_object_mgr.h"
#include "actor/kinds/player_object.h"
#include "actor/player_data.h"
#include "actor/player_hp.h"
#include "assets/pools/effect_pools.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "cutscene/plot_ani_mgr.h"
#include "engine/interface/panel_layer.h"
#include "engine/objects/frame.h"
#include "engine/show/audio.h"
#include "features/growth/ride_data.h"
#include "navigation/maps/map_mgr.h"
#include "script/config/config_data_mgr.h"
#include "sound/sound_mgr.h"
#include "ui/panels/panel_mgr.h"

namespace {

constexpr int kRunOnFoot = 200005, kLevelUp = 900007;  // ids of sounds

enum RunSound : std::uint8_t { kSilent = 0, kMount = 1, kFootPause = 2, kFoot = 3 };

void Loop(engine::AudioSource* source, bool on) {
    if (source) source->loop = on;
}

}  // namespace

// ---- revival

void CPlayerObject::OnResetHP() { CActorObject::Recover(true); }

void CPlayerObject::OnRecover(EventArg event) {
    if (event->intParameter == m_nEntity) DoRevive();
}

void CPlayerObject::DoRevive() {
    if (CActorObject::RequestChangeState(NewState(AS_STAND, 1))) CActorObject::Recover(true);
}

void CPlayerObject::ForceToRevive() {
    CActorObject::ForceToRevive();
    GetUp();
    if (mHealth) mHealth->OnCreateHPBar(0);
}

void CPlayerObject::ChangePKStatus(int) {
    if (mHealth) mHealth->OnPKModeStatus();
}

// ---- effects

void CPlayerObject::OnLevelUp() {
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->Instantiate("Effect/skill/buff/fx_buff_shengji");
    if (!effect) return;
    engine::Attach(effect->node(), node());
    SoundMgr::PlayUISound(kLevelUp, effect);
    effect->GetOrAdd<VRN_EffectDestroyPool>()->Init(GetPosition(), 1.5f);
}

void CPlayerObject::OnSceneloaded() {
    if (MapMgr::Instance()->IsSwtichMap) Call<&CPlayerObject::ShowEnterEfx>(0.1);
}

void CPlayerObject::ShowEnterEfx() {
    const bool lands = PlotAniMgr::Instance()->CurID() == 0 &&  // the jump would disturb a cutscene
                       CActorObject::RequestChangeState(NewState(AS_SWITCH_SCENE)) &&
                       curActorState() == AS_SWITCH_SCENE;
    // Code that waits for the end of the arrival needs this event, even when the jump can't be played.
    if (!lands) Fire(GE_SWITCH_STATE_END, 0);
}

void CPlayerObject::ShowEquipChange() {
    if (!mVisiable) return;
    if (equipEffect) engine::Destroy(equipEffect.Get());  // several pieces at once glow like one
    equipEffect = CommonTools::AddSubChild(node(), EqupChangeEffect);
}

// ---- a finished quest

void CPlayerObject::OnTaskFinish(EventArg event) {
    constexpr int kFinished = 6;
    if (!event || event->intParameter != kFinished) return;
    if (!finishTaskEffectObj) {
        finishTaskEffectObj = CoreEntry::gGameObjPoolMgr()->Instantiate("Effect/ui/uf_wanchengrenwu");
        if (!finishTaskEffectObj) return;
        if (PanelBase* panel = MainPanelMgr::Instance()->GetPanel("UIMain")) {
            finishTaskEffectObj->node()->SetParent(panel->node());
            engine::TakePanelLayer(*finishTaskEffectObj);
            finishTaskEffectObj->node()->SetLocalPosition({0, 200, 0});
            finishTaskEffectObj->node()->SetLocalScale(engine::Vec3(1));
        }
    }
    finishTaskEffectObj->SetActive(true);
    Call<&CPlayerObject::HideTaskEffect>(1.5);
}

void CPlayerObject::HideTaskEffect() {
    if (finishTaskEffectObj) finishTaskEffectObj->SetActive(false);
}

// ---- riding

void CPlayerObject::StartRide() {
    auto& ride = PlayerData::Instance()->RideData();
    if (ride.RideState != 0) return;
    CActorObject* actor = CoreEntry::gActorMgr()->GetPlayerActorByServerID(PlayerData::Instance()->RoleID);
    if (auto* player = dynamic_cast<CPlayerObject*>(actor)) player->FuckHorse(ride.RideID);
    ride.RideState = 1;
}

// ---- sounds

void CPlayerObject::CheckRunSound() {
    const double now = engine::Clock::Now();
    if (now - lastCheckTime <= 0.2) return;
    lastCheckTime = now;
    const ACTOR_STATE state = curActorState();
    if (state != AS_RUN && state != AS_RUN_ATTACK) return;
    if (IsRiding()) {
        if (RunType == kMount && mLastRideID == mCurRideSkin) return;
        RunType = kMount;
        StopSound();  // a mount without a sound of its own is silent
        PlaySound(RideClip());
        Loop(m_audioSource.Get(), true);
    } else if (RunType != kFootPause) {
        RunType = kFootPause;
        Loop(m_audioSource.Get(), false);
        StopSound();
    } else {
        RunType = kFoot;
        PlaySound(RunClip());
        Loop(m_audioSource.Get(), true);
    }
}

void CPlayerObject::CheckMountSound() {
    constexpr float kAgainAfter = 30;
    const float now = float(engine::Clock::Now());
    if (!IsRiding() || now - mRideTime <= kAgainAfter) return;
    mRideTime = now;
    SoundMgr::PlayUISound(mCurRideSound, mMount.Get());
}

void CPlayerObject::OnExitState(ACTOR_STATE state) {
    const auto isRun = [](ACTOR_STATE s) { return s == AS_RUN || s == AS_RUN_ATTACK; };
    if (!isRun(state) || !isRun(curActorState())) return;
    RunType = kSilent;
    Loop(m_audioSource.Get(), false);
    StopSound();
}

const std::string& CPlayerObject::RideClip() {
    if (mLastRideID != mCurRideSkin) {
        mLastRideID = mCurRideSkin;
        mRideClip.clear();
    }
    if (!mRideClip.empty()) return mRideClip;
    auto& rides = ConfigDataMgr::Instance()->Ride();
    LuaTable row = rides.GetRideConfig(mCurRideSkin);
    if (!row) row = rides.GetRideSkinConfig(mCurRideSkin);
    if (row) mRideClip = SoundMgr::GetAudioPath(row.GetOr<int>("run_sound"));
    return mRideClip;
}

const std::string& CPlayerObject::RunClip() {
    if (mRunClip.empty()) mRunClip = SoundMgr::GetAudioPath(kRunOnFoot);
    return mRunClip;
}
