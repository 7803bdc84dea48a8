#include "navigation/movers/main_player_move.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "actor/player_data.h"
#include "engine/objects/frame.h"
#include "handlers/net_logic_game.h"
#include "navigation/paths/path_finder.h"
#include "world/things/door_object.h"

namespace {

constexpr float kRadians = 3.1415927f / 180;
constexpr float kSameDirection = 0.9848077f;  // the cosine of 10 degrees
constexpr float kSlideSpeed = 0.2f;
constexpr float kLost = 10;    // farther than this from its goal, the player was moved by something else
constexpr float kArrival = 4;  // a walk may end this far from its goal, for example at the edge of a portal
constexpr float kSamePlace = 5;
constexpr float kProgress = 0.1f;
// Two corrections to the same place are ordinary: the server may send the second before it gets the next report.
constexpr int kMostCorrections = 2;

int ServerUnits(float value) { return engine::TruncToInt(value * 1000); }
double Lag() { return engine::Clock::RealTime() - engine::Clock::Now(); }

}  // namespace

bool VRN_MainPlayerMove::IsOwnPlayer() const { return actorObj && actorObj->IsMainPlayer(); }
float VRN_MainPlayerMove::GetSpeed() { return PlayerData::Instance()->BaseAttr.Speed(); }

void VRN_MainPlayerMove::FaceTo(engine::SceneObject* target) {
    if (target) FaceTo(target->node()->position());
}

// ---- reports to the server

void VRN_MainPlayerMove::SendMoveTo(engine::Vec3 to) {
    lastSendMoveTime = engine::Clock::Now();
    lag = Lag();
    const engine::Vec3 from = node()->position();
    if (IsOwnPlayer())
        NetLogicGame::Instance()->SendReqMoveTo(ServerUnits(from.x), ServerUnits(from.z), ServerUnits(to.x),
                                                ServerUnits(to.z));
}

void VRN_MainPlayerMove::SendDirection2Server(const engine::Quat& rotation) {
    if (IsOwnPlayer()) NetLogicGame::Instance()->SendReqChangeDir(double(engine::ToEuler(rotation).y * kRadians));
}

void VRN_MainPlayerMove::SendMoveStop() {
    const engine::Vec3 at = node()->position();
    if (IsOwnPlayer())
        NetLogicGame::Instance()->SendReqMoveStop(ServerUnits(at.x), ServerUnits(at.z),
                                                  ServerUnits(node()->eulerAngles().y * kRadians));
}

void VRN_MainPlayerMove::Stop() {
    PathWalk::Stop();
    SendMoveStop();
}

// The server must not walk the player on while the game stands still.
void VRN_MainPlayerMove::OnPause(bool paused) {
    if (status == MoveStatus::Running) paused ? SendMoveStop() : SendMoveTo(currentDestination);
}

// ---- along a path

bool VRN_MainPlayerMove::MovePosition(engine::Vec3 destination) {
    isSlide = false;
    corrections = 0;
    nearest = std::numeric_limits<float>::max();
    if (actorObj) actorObj->SetAutoPathFind(false);
    if (!Begin(destination)) return false;
    moveDirection = engine::Vec3(0);
    lastPosition = node()->position();
    isCarried = false;
    SendMoveTo(currentDestination);
    SetStatus(MoveStatus::Running);
    if (actorObj) actorObj->SetAutoPathFind(true);
    return true;
}

void VRN_MainPlayerMove::UpdateImpl(float deltaTime) {
    if (IsOwnPlayer()) {
        const engine::Vec3 from = node()->position();
        const bool isSteered = moveDirection != engine::Vec3(0);
        DoorObjectMgr::Instance()->OnPlayerWalks(from, isSteered ? moveDirection : currentDestination - from);
    }
    // After a knock-back, for example, a wall may stand between the player and the next point of its path.
    const bool wasMoved = XZDistanceSqr(lastPosition, node()->position()) > kArrived;
    const bool landed = std::exchange(isCarried, wasMoved) && !wasMoved;
    if (landed && actorObj && actorObj->AutoPathFind() && Begin(goal)) SendMoveTo(currentDestination);
    Walk(GetSpeed() * (isSlide ? kSlideSpeed : 1) * deltaTime);
    lastPosition = node()->position();
    // A long frame moves the game by less than its real time, but the server has walked the player on meanwhile.
    if (actorObj && actorObj->AutoPathFind() && Lag() - lag > SyncPeriod) SendMoveTo(currentDestination);
}

// The server gets a new report in any case: its message may have crossed with an older one, and each side would
// then adopt the other's place.
bool VRN_MainPlayerMove::WalkOn(engine::Vec3 from, PlaceChange why) {
    if (!actorObj || actorObj->IsDeath()) return false;
    const bool findsPath = actorObj->AutoPathFind();  // or an order waits until the player can carry it out
    if (status == MoveStatus::Stopped) {
        SendMoveStop();
        if (!findsPath && why == PlaceChange::Repetition && HadArrived(from))
            return actorObj->MoveToPos(goal, true);
        return findsPath && !IsSentElsewhere(from, why);
    }
    if (!findsPath || IsSentElsewhere(from, why) || !Begin(goal) || IsHeldBack(why)) return false;
    SendMoveTo(currentDestination);
    return true;
}

bool VRN_MainPlayerMove::IsOnWay() const {
    const engine::Vec3 here = node()->position();
    const auto isBetween = [&](engine::Vec3 a, engine::Vec3 b) {
        return XZDistance(a, here) + XZDistance(here, b) < XZDistance(a, b) + 1;
    };
    return std::ranges::adjacent_find(way, isBetween) != way.end();
}

// A fast player may be far away from where the server has it, but both are on the way.
bool VRN_MainPlayerMove::IsSentElsewhere(engine::Vec3 from, PlaceChange why) const {
    constexpr float kCorrection = 30;
    return why == PlaceChange::Flight ||
           (why == PlaceChange::Other && XZDistance(from, node()->position()) > kCorrection && !IsOnWay());
}

// True when the last walk has ended at its goal, but the server still has the player on the way: the connection
// was lost, and the client hadn't noticed it yet. Anywhere else, the server has sent the player there.
bool VRN_MainPlayerMove::HadArrived(engine::Vec3 from) const {
    return moveDirection == engine::Vec3(0) && XZDistance(from, goal) < kArrival &&
           XZDistance(from, node()->position()) > 1 && IsOnWay();
}

// True when the server puts the player back again and again to about the same place. At a door that is closed only
// for the server, both would go on for ever. On an open way, each correction finds the player a bit nearer to its
// goal.
bool VRN_MainPlayerMove::IsHeldBack(PlaceChange why) {
    float left = 0;
    for (std::size_t i = 1; i < way.size(); ++i) left += XZDistance(way[i - 1], way[i]);
    if (left < nearest - kProgress || left > nearest + kSamePlace) nearest = left, corrections = 0;
    const engine::Vec3 here = node()->position();
    // After a stall, several messages with the same place arrive together.
    const bool isNew = XZDistanceSqr(here, std::exchange(lastPosition, here)) > kArrived;
    // In a tunnel, the connection may be lost again and again before the server gets a report.
    if (isNew && why != PlaceChange::Repetition) ++corrections;
    return corrections > kMostCorrections;
}

std::vector<engine::Vec3> VRN_MainPlayerMove::GetRestPath() {
    std::vector<engine::Vec3> rest(pointList.begin(), pointList.end());
    if (status == MoveStatus::Running) rest.insert(rest.begin(), currentDestination);
    return rest;
}

// ---- with the joystick

engine::Vec3 VRN_MainPlayerMove::LookAhead() {
    const engine::Vec3 position = node()->position();
    const WalkReach reach =
        pathFinder->LineSegmentDetection(position, position + moveDirection * GetSpeed() * SyncPeriod * 2.0f);
    if (reach.isSlide) isSlide = true;
    return reach.point;
}

void VRN_MainPlayerMove::MoveDirection(engine::Vec3 direction) {
    if (actorObj) actorObj->SetAutoPathFind(false);
    if (glm::dot(direction, direction) < 0.001f || !pathFinder) return;
    pointList.clear();
    status = MoveStatus::Running;  // no state request: the actor is running already
    isSlide = false;
    const auto grounded = [&](engine::Vec3 point) {
        point.y = pathFinder->GetTerrainHeight(point.x, point.z);
        return point;
    };
    const float left = XZDistance(currentDestination, node()->position());
    // A dash, for example, has moved the player: the old goal may now be behind.
    const bool wasMoved = left <= kLost && XZDistanceSqr(lastPosition, node()->position()) > kArrived;
    if (wasMoved || glm::dot(moveDirection, direction) < kSameDirection) {
        moveDirection = direction;
        currentDestination = grounded(LookAhead());
        FaceTo(currentDestination);
        if (lastSendMoveTime < 0 || engine::Clock::Now() - lastSendMoveTime >= SyncPeriod)
            SendMoveTo(currentDestination);
        return;
    }
    const float renewal = GetSpeed() * SyncPeriod * 0.5f;  // a point that is nearer gives way to the next one
    if (left < renewal) {
        const engine::Vec3 next = LookAhead(), moved = currentDestination - next;
        if (glm::dot(moved, moved) > 0.001f) SendMoveTo(next);
        currentDestination = grounded(next);
    } else if (left > kLost) {
        currentDestination = grounded(node()->position());
        Stop();
    }
    // Beside a wall, the way ahead may end after a step. If the player turned for each of these steps, it would
    // twitch while it slides along the wall.
    if (isSlide || XZDistance(currentDestination, node()->position()) >= renewal) FaceTo(currentDestination);
}
