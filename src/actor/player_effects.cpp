/*
 * The functions here consist of NOT_BUILT(); the two that name clips then return an empty text.
 */
#include "actor/player_object.h"
#include "engine/log.h"
#include "engine/physics.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CPlayerObject::DoRevive() { NOT_BUILT(); }

void CPlayerObject::ForceToRevive() { NOT_BUILT(); }

void CPlayerObject::ChangePKStatus(int value) { NOT_BUILT(); }

void CPlayerObject::OnExitState(ACTOR_STATE state) { NOT_BUILT(); }

void CPlayerObject::StartRide() { NOT_BUILT(); }

void CPlayerObject::ShowEquipChange() { NOT_BUILT(); }

void CPlayerObject::ShowEnterEfx() { NOT_BUILT(); }

void CPlayerObject::HideTaskEffect() { NOT_BUILT(); }

// The result is a reference, so the text must outlive the call. The static variable does; a
// temporary made from empty braces would leave the caller with a dangling reference.
auto CPlayerObject::RideClip() -> const std::string& {
    NOT_BUILT();
    static const std::string none;
    return none;
}

auto CPlayerObject::RunClip() -> const std::string& {
    NOT_BUILT();
    static const std::string none;
    return none;
}

void CPlayerObject::CheckRunSound() { NOT_BUILT(); }

void CPlayerObject::CheckMountSound() { NOT_BUILT(); }

void CPlayerObject::CheckIdleTimer() { NOT_BUILT(); }
