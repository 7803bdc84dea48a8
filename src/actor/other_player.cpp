/*
 * All functions here return nothing and have NOT_BUILT() as their whole body. Parameters are named
 * but not read, which the ignored warning allows.
 */
#include "actor/other_player.h"
#include "engine/log.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

// Unlike the Init of VRN_CRobotPlayer, this one calls no CActorObject::Init and adds no states,
// movement or behavior.
void VRN_COtherPlayer::Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
                            bool isNpc, bool isSimple) {
    NOT_BUILT();
}

void VRN_COtherPlayer::OnActivate() { NOT_BUILT(); }

void VRN_COtherPlayer::OnRemove() { NOT_BUILT(); }

void VRN_COtherPlayer::ForceToRevive() { NOT_BUILT(); }

void VRN_COtherPlayer::RecycleObj() { NOT_BUILT(); }

void VRN_COtherPlayer::ChangePKStatus(int value) { NOT_BUILT(); }

// The message is taken by reference and nothing of it is kept here.
void VRN_COtherPlayer::InitAttr(const MsgData_sSceneObjectEnterHuman& es) { NOT_BUILT(); }

void VRN_COtherPlayer::InitPlayerPVPAgent() { NOT_BUILT(); }

void VRN_COtherPlayer::ShowModel() { NOT_BUILT(); }

void VRN_COtherPlayer::HideModel() { NOT_BUILT(); }

void VRN_COtherPlayer::HideModelEffect() { NOT_BUILT(); }

void VRN_COtherPlayer::DoRevive() { NOT_BUILT(); }

void VRN_COtherPlayer::SetNavGate(bool value) { NOT_BUILT(); }

void VRN_COtherPlayer::AutoCancelTarget() { NOT_BUILT(); }
