#include "features/growth/tranform_mgr.h"

#include "actor/kinds/other_player.h"
#include "actor/player_data.h"
#include "actor/role_data.h"
#include "actor/states/actor_state.h"
#include "assets/pools/effect_pools.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "core/game_event.h"
#include "engine/interface/panel_layer.h"
#include "engine/objects/frame.h"
#include "features/growth/ride_data.h"
#include "handlers/front.h"
#include "messages/appearance.h"
#include "messages/scene.h"
#include "navigation/agents/player_agent.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/movers/move_base.h"
#include "navigation/paths/auto_path_find_mgr.h"
#include "script/config/config_data_mgr.h"
#include "sound/sound_mgr.h"
#include "ui/panels/panel_mgr.h"
#include "view/camera/camera_follow.h"
#include "view/camera/camera_mgr.h"
#include "world/actor_loader.h"
#include "world/actor_msg_mgr.h"
#include "world/preload_pool.h"

namespace {

constexpr const char* kScreenEffect = "Effect/ui/uf_huanlingheti";
constexpr const char* kPlayerEffect = "Effect/skill/Fit/fx_huanlinght";
constexpr const char* kLastingEffect = "Effect/ui/uf_huanlingheti_PM";
constexpr int kMorphSound = 900034;
constexpr int kIdleModels = 20;  // the most idle models that the pool keeps

LuaTable RowOf(int change) { return ConfigDataMgr::Instance()->Actor().GetChangeConfig(change); }

bool IsOwn(std::int64_t serverID) { return serverID == RoleData::Instance()->serverID; }

engine::SceneObject* ShowEffect(const char* path, engine::Vec3 position, float seconds) {
    engine::SceneObject* effect = CoreEntry::gGameObjPoolMgr()->Instantiate(path);
    if (effect) effect->GetOrAdd<VRN_EffectDestroyPool>()->Init(position, seconds);
    return effect;
}

}  // namespace

void TranformMgr::OnBegin() {
    events_.On(GE_BEGIN_LOADSCENE, this, &TranformMgr::OnSceneBeforeLoading);
    events_.On(GE_AFTER_LOADSCENE, this, &TranformMgr::OnSceneLoaded);
    events_.On(GE_CLEANUP_USER_DATA, this, &TranformMgr::OnCleanupUserData);
}

void TranformMgr::OnSceneBeforeLoading() {
    bSceneLoaded = false;
    // Other players enter the next map with new records.
    std::erase_if(changes, [](const auto& change) { return !IsOwn(change.first); });
}

void TranformMgr::OnCleanupUserData() {
    CancelCalls<&TranformMgr::EndOverdue>();
    if (lasting_) lasting_->DestoryObject();
    isMorphing = false;
    changes.clear();
}

void TranformMgr::OnSceneLoaded() {
    bSceneLoaded = true;
    // The morph may have ended during the load, after the player was created in the other shape.
    CPlayerObject* player = MainPlayer();
    if (player && !isMorphing && morphModelID && player->m_resID == morphModelID) EndOwn(*player);
    if (isMorphing) GetOff();  // the morph began during the load
}

// ---- queries

bool TranformMgr::IsInMorph(std::int64_t serverID) const {
    return IsOwn(serverID) ? isMorphing : changes.contains(serverID);
}

void TranformMgr::SetInMorph(std::int64_t serverID, int changeID) {
    if (changeID)
        changes[serverID] = changeID;
    else
        changes.erase(serverID);
}

float TranformMgr::GetMorphWeaponScale(std::int64_t serverID) const {
    const auto change = changes.find(serverID);
    return change == changes.end() ? 1 : RowOf(change->second).GetOr<float>("scale_hb", 1);
}

// ---- begin and end

void TranformMgr::OnChangeBegin(const std::shared_ptr<MsgData_sChangeBegin>& begin) {
    if (IsOwn(begin->ID)) {
        mMorphTime = begin->ChangeTime;
        endTime = engine::Clock::RealTime() + mMorphTime * 0.001;
        CancelCalls<&TranformMgr::EndOverdue>();
    }
    DoMorphingStart(begin->ID, int(begin->ChangeID));
}

void TranformMgr::OnChangeEnd(const std::shared_ptr<MsgData_sChangeEnd>& end) { DoMorphingFinish(end->ID); }

void TranformMgr::DoMorphingStart(std::int64_t serverID, int changeID) {
    const LuaTable row = RowOf(changeID);
    if (!row) return;
    SetInMorph(serverID, changeID);
    if (!IsOwn(serverID))
        ChangeOther(serverID, changeID);
    else if (isMorphing)
        return;
    else
        BeginOwn(row);
    Fire(GE_SC_CHANGE_BEGIN, [&](EventParameter& p) {
        p.longParameter = serverID;
        p.intParameter = changeID;
    });
}

void TranformMgr::DoMorphingFinish(std::int64_t serverID) {
    const bool wasInMorph = IsInMorph(serverID);
    SetInMorph(serverID, 0);
    if (!IsOwn(serverID)) {
        ChangeOther(serverID, 0);
    } else if (std::exchange(isMorphing, false)) {
        if (lasting_) lasting_->DestoryObject();  // the morph may end early
        if (CPlayerObject* player = bSceneLoaded ? MainPlayer() : nullptr) EndOwn(*player);
    }
    if (wasInMorph) Fire(GE_SC_CHANGE_END, serverID);
}

// ---- the local player

void TranformMgr::OnLoginResumed() {
    if (isMorphing) RestartCall<&TranformMgr::EndOverdue>(std::max(endTime - engine::Clock::RealTime(), 0.0));
}

void TranformMgr::EndOverdue() { DoMorphingFinish(RoleData::Instance()->serverID); }

void TranformMgr::GetOff() const {
    if (PlayerData::Instance()->RideData().RideState == 1) Ask<MsgData_cChangeRideState>(0);
}

void TranformMgr::BeginOwn(const LuaTable& change) {
    isMorphing = true;
    morphModelID = change.GetOr<int>("model_id");
    morphModelScale = change.GetOr<float>("scale", 1);
    CPlayerObject* old = MainPlayer();
    if (!old) return;
    GetOff();
    CPlayerObject& player = ChangeBody(*old, morphModelID, morphModelScale);
    ShowEffects(player);
    if (!player.AutoPathFind()) player.RequestChangeState(NewState(AS_FIT));  // this pose would end the walk
    SoundMgr::PlayUISound(kMorphSound);
}

void TranformMgr::EndOwn(CPlayerObject& old) {
    ChangeBody(old, ActorLoader::ClothesOf(PlayerData::Instance()->BaseAttr), 1);
}

// Replaces the player's actor by an actor with another model. It keeps the place, buffs, target and automatic
// play, and continues an automatic walk, also to a plant that it then gathers.
CPlayerObject& TranformMgr::ChangeBody(CPlayerObject& old, int modelID, float scale) {
    const AutoPathFindMgr::ChangeOfBody inAnotherBody(*CoreEntry::gAutoPathFindMgr());
    const auto way = old.AutoPathFind() ? old.GetRestPathPos() : std::vector<engine::Vec3>();
    const bool isWalking = old.m_move && old.m_move->Status() == MoveStatus::Running;
    const IActorState* toPlant = old.m_bRunToCollect ? old.GetActorState(AS_RUN_TO_COLLECT) : nullptr;
    const StateRequest gathers = toPlant ? toPlant->CurParam : nullptr;
    const engine::Component* agent = old.PlayerAgent();
    const bool isDriven = agent && agent->enabled();
    CoreEntry::gActorMgr()->RemoveActor(&old);
    engine::SceneObject* body = CoreEntry::gSceneLoader()->LoadPlayer(modelID);
    body->node()->SetLocalScale(engine::Vec3(scale));

    CPlayerObject& player = *MainPlayer();
    player.m_bAutoMove = old.m_bAutoMove;
    player.TakeOver(old);
    if (CameraFollow* follow = VRN_CameraMgr::Follow()) follow->jumpToTarget(body->node());
    if (isDriven) player.object()->GetOrAdd<PlayerAgent>()->SetEnabled(true);
    player.ReBindSkill();
    player.RebindSkillButton();
    MapMgr::Instance()->OnBodyChanged();
    if (gathers && gathers->EntityObj)
        player.RequestChangeState(gathers);
    else if (!way.empty())
        player.MoveToPos(way.back(), true);
    else if (isWalking)
        player.m_move->Stop();  // tells the server, which would walk the player on
    return player;
}

void TranformMgr::ShowEffects(const CPlayerObject& player) {
    const engine::Vec3 here = node()->position();
    engine::SceneObject* screen = ShowEffect(kScreenEffect, here, 2);
    if (PanelBase* panel = screen ? MainPanelMgr::Instance()->GetPanel("UIMain") : nullptr) {
        engine::Attach(screen->node(), panel->node());
        engine::TakePanelLayer(*screen);
    }
    ShowEffect(kPlayerEffect, player.GetPosition(), 2);
    lasting_ = PlayEffectAt(kLastingEffect, here, float(mMorphTime) * 0.001f);
}

// ---- other players

void TranformMgr::ChangeOther(std::int64_t serverID, int changeID) {
    // Change the record even when the player has no actor yet: the actor will be created from it.
    const auto record = std::dynamic_pointer_cast<MsgData_sSceneObjectEnterHuman>(
        CoreEntry::gSceneObjMgr()->GetEntityData(serverID));
    if (!record) return;
    if (std::exchange(record->ChangeID, changeID) == 0 && changeID == 0) return;
    if (changeID) record->Ride = 0;

    auto* old = dynamic_cast<VRN_COtherPlayer*>(CoreEntry::gActorMgr()->GetPlayerActorByServerID(serverID));
    if (old && (changeID || bSceneLoaded)) CoreEntry::gSceneObjMgr()->ChangeBody(*old);
}

// ---- pools

void TranformMgr::PreLoad() {
    for (const char* effect : {kScreenEffect, kPlayerEffect})
        if (engine::SceneObject* made = CoreEntry::gGameObjPoolMgr()->Instantiate(effect))
            CoreEntry::gGameObjPoolMgr()->Destroy(made);
    engine::Guard("preloading the model of the morph", [&] {
        if (const int model = RowOf(mAngleIdFunc.Or(0)).GetOr<int>("model_id"); model > 0)
            CoreEntry::gObjPoolMgr()->PushToPool(model, kIdleModels, false);
    });
}
