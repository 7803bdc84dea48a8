#include "actor/kinds/other_player.h"

#include "activities/arena/arena_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/base_attr.h"
#include "actor/kinds/pet_object.h"
#include "actor/player_hp.h"
#include "actor/states/states_attack.h"
#include "actor/states/states_behit.h"
#include "actor/states/states_control.h"
#include "actor/states/states_death.h"
#include "actor/states/states_short.h"
#include "actor/states/states_story.h"
#include "assets/pools/scene_object_pool_mgr.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "messages/scene.h"
#include "navigation/agents/actor_agent.h"
#include "navigation/movers/main_player_move.h"
#include "navigation/movers/server_player_move.h"

namespace {

// Returns the player's pet, or null.
CPetObject* PetOf(const VRN_COtherPlayer& player) {
    for (const auto& actor : CoreEntry::gActorMgr()->GetAllPetActors())
        if (auto* pet = dynamic_cast<CPetObject*>(actor.Get()); pet && pet->m_MasterServerID == player.serverID)
            return pet;
    return nullptr;
}

}  // namespace

void VRN_COtherPlayer::Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
                            bool isNpc, bool isSimple) {
    AddStates<RunState, StandState, DeathState, AttackState, BehitState, DizzyState, LimitState, StoneState,
              VRN_StandAttackState, VRN_RunAttackState, VRN_RunToAttackState, VRN_AimingState, VRN_FitState,
              VRN_CollectState, VRN_SheepState, VRN_FearState>();
    CActorObject::Init(resID, configID, entityID, strEnterAction, isNpc, isSimple);
    m_ActorType = isNpc ? AT_PVP_PLAYER : AT_REMOTE_PLAYER;
    CommonTools::SetTag(object(), "player");  // whatever its shape
    m_TeamType = 3;
    if (ArenaMgr::Instance()->IsArenaFight())
        m_move = VRN_IMoveBase::On<VRN_MainPlayerMove>(*object());
    else
        m_move = VRN_IMoveBase::On<ServerPlayerMove>(*object());
    m_move->DoInit(this);
    m_BaseAttr->SetSpeed(4);
    SetSpeed(m_BaseAttr->Speed());
    OnPostInit();
    mHealth->OnCreateHPBar(0);
}

void VRN_COtherPlayer::InitAttr(const MsgData_sSceneObjectEnterHuman& es) {
    Attr().InitOtherPlayerAttr(es);
    m_curHP = m_BaseAttr->CurHP();
    mPKStatus = es.PKStatus;
    mFaction = m_BaseAttr->Faction = es.Faction;
    m_BaseAttr->TransferLevel = BaseAttr::GetTransferLevel(es.TransferID);  // decides how its skills look
    if (mHealth) mHealth->OnResetHP();
}

void VRN_COtherPlayer::InitPlayerPVPAgent() {
    if (auto* agent = object()->Get<ActorAgent>()) {
        m_actorAI = agent;
        agent->SetEnabled(false);
    }
}

// ---- shown, or hidden behind a marker

void VRN_COtherPlayer::ReturnMarker() {
    if (m_HideEffect) CoreEntry::gGameObjPoolMgr()->Destroy(m_HideEffect.Get());
    m_HideEffect = nullptr;
}

void VRN_COtherPlayer::UpdateMarker() {
    if (m_HideEffect) m_HideEffect->SetActive(!m_bStealthState);
}

void VRN_COtherPlayer::ShowModel() {
    SetHidden(HiddenBy::DisplayLimit, false);
    ReturnMarker();
    CPetObject* pet = PetOf(*this);
    if (pet) pet->SetHidden(HiddenBy::DisplayLimit, false);
    if (!std::exchange(m_bodyOnly, false)) return;
    mShowEffect = mShowMagic = true;
    if (hiddenBy == 0) ShowParts();
    if (pet) pet->ShowSelf();
}

void VRN_COtherPlayer::HideModel() {
    SetHidden(HiddenBy::DisplayLimit, true);
    if (!m_HideEffect) {
        m_HideEffect = CoreEntry::gGameObjPoolMgr()->Instantiate("Effect/common/fx_select_lv");
        if (m_HideEffect) engine::Attach(m_HideEffect->node(), node());
    }
    UpdateMarker();
    if (CPetObject* pet = PetOf(*this)) pet->SetHidden(HiddenBy::DisplayLimit, true);
}

void VRN_COtherPlayer::HideModelEffect() {
    m_bodyOnly = true;
    HideEffect();
    HideMagic();
    ChangeZhenFa(0);
    FootPrintStye(0);
    if (CPetObject* pet = PetOf(*this)) pet->HideSelf();
    CommonTools::SetTagActive(object(), "effect", false);
}

// ---- revival and PK state

void VRN_COtherPlayer::ForceToRevive() {
    CActorObject::ForceToRevive();
    GetUp();
    if (mHealth) mHealth->OnCreateHPBar(0);
}

void VRN_COtherPlayer::ChangePKStatus(int value) {
    if (value == mPKStatus) return;
    mPKStatus = value;
    if (mHealth) mHealth->OnPKModeStatus();
}

void VRN_COtherPlayer::AutoCancelTarget() {
    CancelCalls<&VRN_COtherPlayer::AutoCancelTarget>();
    SetTarget(nullptr);
}
