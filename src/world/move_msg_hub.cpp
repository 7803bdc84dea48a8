/*
 * Converts the server's walks, stops and turns and passes them to the handler registered for the
 * actor's id. Walks and stops are wrapped as functions: `Deliver` runs them at once if the handler
 * is free, or may keep the latest one until `Update` finds it free. Placements act on the actor
 * directly, but wait in the same map while the actor is held or not created. `Update` therefore
 * has to be called regularly, or waiting moves stay undelivered.
 */
#include "world/move_msg_hub.h"

#include <cmath>
#include <utility>

#include "actor/actor_object.h"
#include "actor/actor_object_mgr.h"
#include "combat/air_motion.h"
#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "messages/scene.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/movers/move_base.h"
#include "world/actor_msg_mgr.h"
#include "world/things/portal_object.h"

namespace {

// The server's second coordinate becomes the client's z; the height is dropped.
engine::Vec2 ToClient(int x, int z) {
    const engine::Vec3 position = CommonTools::ServerPosToClient(x, z);
    return {position.x, position.z};
}

}  // namespace

void VRN_MoveMsgHub::Init() {
    events_.On(GE_OTHER_MOVE_TO, this, &VRN_MoveMsgHub::OnDispatchMoveTo);
    events_.On(GE_OTHER_CHANGE_DIR, this, &VRN_MoveMsgHub::OnDispatchChangeDir);
    events_.On(GE_OTHER_MOVE_STOP, this, &VRN_MoveMsgHub::OnDispatchMoveStop);
    events_.On(GE_MONSTER_MOVE_TO, this, &VRN_MoveMsgHub::OnDispatchMonsterMoveTo);
    events_.On(GE_CHANGE_POS, this, &VRN_MoveMsgHub::OnDispatchMonsterChangePos);
}

IMoveHandler* VRN_MoveMsgHub::HandlerOf(std::int64_t id) const {
    const auto found = mMoveHandlerDict.find(id);
    return found == mMoveHandlerDict.end() ? nullptr : found->second.Get();
}

// An entry whose reference has become empty counts as no handler, so it is replaced.
void VRN_MoveMsgHub::AddMoveHandler(std::int64_t id, engine::Ref<IMoveHandler> handler) {
    if (!HandlerOf(id)) mMoveHandlerDict[id] = handler;
}

void VRN_MoveMsgHub::RemoveHandler(std::int64_t id, const IMoveHandler* handler) {
    // The comparison keeps a mover that is removed late from erasing its successor.
    if (HandlerOf(id) == handler) mMoveHandlerDict.erase(id);
}

// Not every server repeats the player's place. One that arrives more than 5 seconds later is a new place.
void VRN_MoveMsgHub::OnLoginResumed() { repeatsUntil_ = engine::Clock::Now() + 5; }

void VRN_MoveMsgHub::Hold(std::int64_t id) {
    if (HandlerOf(id)) held_.insert(id);
}

void VRN_MoveMsgHub::Deliver(std::int64_t id, const Move& move, bool mayWait) {
    // A newer move replaces the waiting one even if it can't wait itself. Otherwise `Update` would
    // run the old move after the new one.
    waiting_.erase(id);
    if (IMoveHandler* handler = FreeHandlerOf(id)) return move(*handler);
    if (mayWait) waiting_[id] = move;
}

namespace {
// A player who comes into view gets a mover some frames later, but may be walking already.
bool ComesIntoView(std::int64_t player) { return CoreEntry::gSceneObjMgr()->GetEntityData(player) != nullptr; }

// Puts a player who has just got an actor where its walk has led it meanwhile. `from` is where the whole walk
// began, and the actor is created where the player came into view, which may be halfway.
void PutOnWay(std::int64_t id, engine::Vec2 from, engine::Vec2 to, double seconds) {
    CActorObject* player = CoreEntry::gActorMgr()->GetActorByServerID(id);
    if (!player) return;
    const engine::Vec2 here{player->GetPosition().x, player->GetPosition().z};
    // If the detour through `here` adds less than 1 unit, the actor stands on the route and the
    // walk is counted from there. From (0, 0) to (10, 0) with the actor at (4, 0), 4 + 6 < 11, so
    // 6 units remain.
    if (glm::distance(from, here) + glm::distance(here, to) < glm::distance(from, to) + 1) from = here;
    const float way = glm::distance(from, to), gone = player->GetSpeed() * float(seconds);
    // At speed 2, 1.5 seconds cover 3 of those 6 units, which puts the actor at (7, 0). A walk of
    // no length goes straight to `to`, so there is no division by zero.
    const engine::Vec2 at = gone < way ? glm::mix(from, to, gone / way) : to;
    player->SetPosition(at.x, at.y);
}
}  // namespace

void VRN_MoveMsgHub::OnDispatchMoveTo(const MsgData_sOtherMoveTo& move) {
    const engine::Vec2 from = ToClient(move.SrcX, move.SrcY), to = ToClient(move.DestX, move.DestY);
    const std::int64_t id = move.RoleID;
    // Noted on arrival of the message: an actor that exists by then needs no catching up, even if
    // the walk has to wait.
    const bool hasActor = CoreEntry::gActorMgr()->GetActorByServerID(id) != nullptr;
    // Captures copies, since it may run long after the message is gone. `begins` is the time of
    // receipt.
    const auto start = [=, begins = engine::Clock::Now()](IMoveHandler& mover) {
        if (!hasActor) PutOnWay(id, from, to, engine::Clock::Now() - begins);
        mover.OnMoveTo(from, to);
    };
    // Only the first walk may have begun before the player came into view.
    if (waiting_.contains(id)) CoreEntry::gSceneObjMgr()->UpdateActorPos(id, move.SrcX, move.SrcY, 0);
    // Must come after the check of `waiting_`, because `Deliver` erases or replaces that entry.
    Deliver(id, start, ComesIntoView(id));
}

void VRN_MoveMsgHub::OnDispatchChangeDir(const MsgData_sOtherChangeDir& turn) {
    const auto dir = float(turn.Dir);
    constexpr float kMost = 1e6f;  // radians; a float this large no longer holds a direction
    // Written as a negation so that NaN, which fails every comparison, is rejected too.
    if (!(std::abs(dir) < kMost)) return;
    if (IMoveHandler* handler = FreeHandlerOf(turn.GUID)) return handler->OnChangeDir(dir);
    // Turns don't wait. Without a free handler, one marked `mySelf` goes straight to the actor and
    // others are dropped.
    if (turn.mySelf != 1) return;
    if (CActorObject* actor = CoreEntry::gActorMgr()->GetActorByServerID(turn.GUID)) actor->OnChangeDir(dir);
}

void VRN_MoveMsgHub::OnDispatchMoveStop(const MsgData_sOtherMoveStop& stop) {
    const engine::Vec2 at = ToClient(stop.StopX, stop.StopY);
    const float dir = float(stop.Dir) * CommonTools::scaleRatio;
    const auto end = [=](IMoveHandler& mover) { mover.OnMoveStop(at, dir); };
    Deliver(stop.RoleID, end, ComesIntoView(stop.RoleID));
    // Takes the server's unconverted values, and runs whether the stop was delivered, kept or
    // dropped.
    CoreEntry::gSceneObjMgr()->UpdateActorPos(stop.RoleID, stop.StopX, stop.StopY, stop.Dir);
}

// May wait for any id, without the check that `ComesIntoView` makes for walks and stops.
void VRN_MoveMsgHub::OnDispatchMonsterMoveTo(const MsgData_sMonsterMoveTo& move) {
    const engine::Vec2 to = ToClient(move.DestX, move.DestY);
    Deliver(
        move.RoleID, [=](IMoveHandler& mover) { mover.OnMonsterMoveTo(to); }, true);
}

void VRN_MoveMsgHub::PlaceLater(const MsgData_sChangePos& place) {
    if (!held_.contains(place.RoleID) && !ComesIntoView(place.RoleID)) return;
    // Keeps a copy of the message and replays it in full once the handler is free; the handler
    // itself isn't used. It replaces any older waiting move.
    waiting_[place.RoleID] = [this, place](IMoveHandler&) { OnDispatchMonsterChangePos(place); };
}

void VRN_MoveMsgHub::OnDispatchMonsterChangePos(const MsgData_sChangePos& place) {
    // Read and cleared together, ahead of the early returns, so one request marks at most one
    // placement as a flight.
    const bool isFlight = std::exchange(bFly, false);
    MapMgr::Instance()->OnPlace(place.RoleID, {place.PosX, place.PosY});
    CActorObject* actor = CoreEntry::gActorMgr()->GetActorByServerID(place.RoleID);
    if (held_.contains(place.RoleID) || !actor) return PlaceLater(place);
    // Unlike in the walk messages, the coordinates are used without `ToClient`.
    const engine::Vec2 to{place.PosX, place.PosY};
    if (!std::isfinite(to.x) || !std::isfinite(to.y)) return;
    waiting_.erase(place.RoleID);  // an older move
    const engine::Vec3 from = actor->GetPosition();
    // The order of the tests matters: other actors must not use up the time window. After a login
    // resumed at 100, the local player's placement at 103 is a repetition, and a second one at 104
    // is not.
    const bool isRepeated = actor->IsMainPlayer() && engine::Clock::Now() < std::exchange(repeatsUntil_, 0);
    const PlaceChange why = isFlight     ? PlaceChange::Flight
                            : isRepeated ? PlaceChange::Repetition
                                         : PlaceChange::Other;
    EndPulls(*actor);
    actor->SetPosition(to.x, to.y);  // first: the local player reports it
    // If the mover walks on from the new place, the walk must not be ended below, and no arrival
    // is reported.
    if (actor->m_move && actor->m_move->WalkOn(from, why)) return;
    actor->StopMove(false);
    VRN_IMoveBase::EndWalk(*actor->object());  // `StopMove` doesn't stop an NPC that a clip has sent somewhere
    if (actor->IsMainPlayer() && why != PlaceChange::Repetition) VRN_CPortalObject::OnArrival(from);
}

void VRN_MoveMsgHub::Update() {
    if (mMoveHandlerDict.empty() || waiting_.empty()) return;
    // Due moves are collected first and run afterwards, because a move may itself change
    // `waiting_`, for example through `PlaceLater`. The handler is looked up again, since an
    // earlier move may have removed it.
    std::vector<std::pair<std::int64_t, Move>> due;
    std::erase_if(waiting_, [&](const auto& move) {
        if (!FreeHandlerOf(move.first)) return false;
        due.push_back(move);
        return true;
    });
    for (const auto& [id, move] : due)
        if (IMoveHandler* handler = HandlerOf(id)) move(*handler);
}
