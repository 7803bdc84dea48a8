#pragma once
#include <deque>

#include "navigation/movers/move_base.h"

// Walks a path from point to point. Subclasses may act at the start of each leg but the first.
class PathWalk : public VRN_IMoveBase {
public:
    void Stop() override;

protected:
    // Returns false, and changes nothing, when there is no path.
    bool Begin(engine::Vec3 destination);
    // Moves one step, which may pass several points. Stops at the last one, unless the actor runs to a target.
    void Walk(float step);
    virtual void BeginLeg() {}  // called at each point but the last; `currentDestination` is the next one
    virtual engine::Vec3 Direction(engine::Vec3 way) const { return engine::Normalized(XZProjector(way)); }

    static constexpr float kArrived = 0.001f;  // a squared distance

    std::deque<engine::Vec3> pointList;  // the points after the current destination
    engine::Vec3 currentDestination{0};
    engine::Vec3 goal{0};           // the destination that `Begin` got last; the path may end beside it
    std::vector<engine::Vec3> way;  // where the last path began, and its points

private:
    bool NextPoint();
    void Place(engine::Vec3 position);  // on the ground; where there is none, the actor keeps its height
};

// Moves robots, summoned actors and pets that this client controls: nothing is sent to the server.
class VRN_LocalPlayerMove : public PathWalk {
public:
    bool MovePosition(engine::Vec3 destination) override;
    void UpdateImpl(float deltaTime) override { Walk(GetSpeed() * deltaTime); }

protected:
    // Slopes slow these actors down.
    engine::Vec3 Direction(engine::Vec3 way) const override { return engine::Normalized(way); }
};
