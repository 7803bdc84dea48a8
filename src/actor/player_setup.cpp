/*
 * The functions here invoke NOT_BUILT() and, where a result is due, return the default of its
 * type: false, zero or null. They neither read their arguments nor call each other, so no call
 * prepares anything for a later one.
 */
#include "actor/player_object.h"
#include "engine/log.h"
#include "engine/physics.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CPlayerObject::Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
                         bool isNpc, bool isSimple) {
    NOT_BUILT();
}

void CPlayerObject::OnActivate() { NOT_BUILT(); }

void CPlayerObject::OnBegin() { NOT_BUILT(); }

void CPlayerObject::OnTick() { NOT_BUILT(); }

void CPlayerObject::OnRemove() { NOT_BUILT(); }

void CPlayerObject::setMainPlayer(bool isMainPlayer) { NOT_BUILT(); }

void CPlayerObject::InitAutoMove() { NOT_BUILT(); }

void CPlayerObject::setAutoMove() { NOT_BUILT(); }

void CPlayerObject::NavigateTo(engine::Vec3 pos) { NOT_BUILT(); }

void CPlayerObject::SetNavGate(bool value) { NOT_BUILT(); }

// The empty braces mean false for a bool, whatever the position and `bChangeState` are.
auto CPlayerObject::MoveToPos(engine::Vec3 pos, bool bChangeState) -> bool {
    NOT_BUILT();
    return {};
}

auto CPlayerObject::PlayerMoveToDir(engine::Vec3 dir) -> bool {
    NOT_BUILT();
    return {};
}

void CPlayerObject::PlayerStopMove() { NOT_BUILT(); }

void CPlayerObject::ShowMoveArrow(engine::Vec3 pos) { NOT_BUILT(); }

void CPlayerObject::HideMoveArrow() { NOT_BUILT(); }

// The result is 0 here, so it must not be used as a divisor.
auto CPlayerObject::GetColliderRadius() -> float {
    NOT_BUILT();
    return {};
}

// Returns null, which callers must test for before they use the component.
auto CPlayerObject::PlayerAgent() -> engine::Component* {
    NOT_BUILT();
    return {};
}

void CPlayerObject::InitPlayerPVPAgent() { NOT_BUILT(); }

auto CPlayerObject::IsInDungeon() -> bool {
    NOT_BUILT();
    return {};
}

auto CPlayerObject::OnAccelerator() -> bool {
    NOT_BUILT();
    return {};
}
