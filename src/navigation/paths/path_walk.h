#pragma once
#include <deque>

#include "navigation/movers/move_base.h"

// Walks a path point by point. What happens at the beginning of each leg is the kind's own.
class PathWalk : public VRN_IMoveBase {
public:
    void Stop() override;

protected:
    // False: there is no way; nothing has changed then.
    bool Begin(engine::Vec3 destination);
    // One step, which may pass several points; stops at the last one.
    void Walk(float step);
    virtual void BeginLeg() {}  // towards `currentDestination`
    virtual engine::Vec3 Direction(engine::Vec3 way) const { return engine::Normalized(XZProjector(way)); }
    engine::Vec3 OnGround(engine::Vec3 position) const;  // keeps its height where no ground lies

    static constexpr float kArrived = 0.001f;  // a squared distance

    std::deque<engine::Vec3> pointList;  // after the current destination
    engine::Vec3 currentDestination{0};
    engine::Vec3 moveDirection{0};

private:
    bool NextPoint();
};

// The mover of players that the client makes up: the server hears nothing.
class VRN_LocalPlayerMove : public PathWalk {
public:
    bool MovePosition(engine::Vec3 destination) override;
    void UpdateImpl(float deltaTime) override { Walk(GetSpeed() * deltaTime); }

protected:
    // Slopes slow them down.
    engine::Vec3 Direction(engine::Vec3 way) const override { return engine::Normalized(way); }
};
