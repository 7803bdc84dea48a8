/*
 * Leads an actor along the points that the path finder returns. `Begin` splits them into the
 * current destination and the points after it; each call of `Walk` then uses up a distance, takes
 * new points through `NextPoint` and writes the position through `Place`. They share
 * `currentDestination` and `pointList`, so `Begin` has to succeed before `Walk` has anywhere to
 * go.
 */
#include "navigation/paths/path_walk.h"

#include "actor/actor_object.h"
#include "actor/base_tool.h"
#include "core/log_mgr.h"
#include "engine/services/text.h"
#include "navigation/paths/path_finder.h"

bool PathWalk::Begin(engine::Vec3 destination) {
    const engine::Vec3 position = node()->position();
    const std::vector<engine::Vec3> path =
        pathFinder ? pathFinder->FindPath(position, destination) : std::vector<engine::Vec3>();
    // Also empty without a path finder. Past this test the path has a first point, which `front()`
    // and `begin() + 1` below need.
    if (path.empty()) {
        LogMgr::DebugLog("目标点{0}不可达，寻路失败",
                         engine::Format("({0}, {1}, {2})", destination.x, destination.y, destination.z));
        return false;
    }
    goal = destination;
    way = {position};
    way.insert(way.end(), path.begin(), path.end());
    pointList.assign(path.begin() + 1, path.end());
    currentDestination = path.front();
    FaceTo(currentDestination);
    return true;
}

void PathWalk::Stop() {
    VRN_IMoveBase::Stop();
    pointList.clear();
}

bool PathWalk::NextPoint() {
    if (pointList.empty()) {
        Stop();
        return false;
    }
    currentDestination = pointList.front();
    pointList.pop_front();
    FaceTo(currentDestination);
    BeginLeg();
    return true;
}

void PathWalk::Place(engine::Vec3 position) {
    // The height of the given point is dropped: the search for ground starts at the actor's
    // present height.
    position.y = node()->position().y;
    position.y = VRN_BaseTool::GroundToWalkOn(position).value_or(position.y);
    node()->SetPosition(position);
}

void PathWalk::Walk(float step) {
    // A walk that continues after a transformation may find the actor standing: make it run.
    const ACTOR_STATE state = actorObj ? actorObj->curActorState() : AS_NONE;
    if (state == AS_STAND || state == AS_STAND_ATTACK) actorObj->RequestChangeState(AS_RUN);

    if (XZDistanceSqr(currentDestination, node()->position()) < kArrived && !NextPoint()) return;
    engine::Vec3 from = node()->position();
    // Carries the rest of a step round corners. With a step of 5 and 2 left to the point, the next
    // round measures 3 from that point, though the node itself hasn't moved yet.
    for (;;) {
        const float left = XZDistance(from, currentDestination);
        if (step <= left) return Place(from + Direction(currentDestination - from) * step);
        if (pointList.empty()) {
            Place(currentDestination);
            // An actor that runs to a target gets a new destination before the next step, so it mustn't stop.
            if (!actorObj || !(actorObj->m_bRunToAttack || actorObj->m_bRunToCollect)) Stop();
            return;
        }
        from = currentDestination;
        step -= left;
        if (!NextPoint()) return;
    }
}

bool VRN_LocalPlayerMove::MovePosition(engine::Vec3 destination) {
    if (!Begin(destination)) return false;
    SetStatus(MoveStatus::Running);
    return true;
}
