#include "hud/player_hp.h"
#include "engine/log.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void VRN_PlayerHP::OnCreateHPBar(int bossNormalHP) { NOT_BUILT(); }

void VRN_PlayerHP::OnHPChange() { NOT_BUILT(); }

void VRN_PlayerHP::OnResetHP() { NOT_BUILT(); }

void VRN_PlayerHP::OnNodeChange(engine::SceneObject* go, const std::string& node) { NOT_BUILT(); }

void VRN_PlayerHP::OnRemoveHPBar(bool force) { NOT_BUILT(); }

void VRN_PlayerHP::OnPKModeStatus() { NOT_BUILT(); }

void VRN_PlayerHP::OnPetLevelChange() { NOT_BUILT(); }

void VRN_PlayerHP::OnHeroTitleChange(int titleId) { NOT_BUILT(); }

void VRN_PlayerHP::OnChangeFaction(int camp) { NOT_BUILT(); }

void VRN_PlayerHP::OnChangeBelong(int nBelongType, std::int64_t nBelongID) { NOT_BUILT(); }

void VRN_PlayerHP::OnDead() { NOT_BUILT(); }

void VRN_PlayerHP::Update(float elapsed) { NOT_BUILT(); }
