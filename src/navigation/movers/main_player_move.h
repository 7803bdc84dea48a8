#pragma once
#include "navigation/paths/path_walk.h"

// Walks the local player along a path or where the joystick points, and reports the moves to the server. In an
// arena it also walks the opponent, whose moves aren't reported.
class VRN_MainPlayerMove : public PathWalk {
public:
    using VRN_IMoveBase::FaceTo;
    void FaceTo(engine::SceneObject* target) override;
    void SetServerPosition(engine::Vec2) override {}
    void SendDirection2Server(const engine::Quat& rotation) override;
    void UpdateImpl(float deltaTime) override;
    float GetSpeed() override;
    void Stop() override;
    bool MovePosition(engine::Vec3 destination) override;
    void MoveDirection(engine::Vec3 direction) override;
    std::vector<engine::Vec3> GetRestPath() override;
    bool WalkOn(engine::Vec3 from, PlaceChange why) override;
    void OnPause(bool paused) override;

private:
    void BeginLeg() override { SendMoveTo(currentDestination); }
    void SendMoveTo(engine::Vec3 to);
    void SendMoveStop();
    bool IsOnWay() const;
    bool IsSentElsewhere(engine::Vec3 from, PlaceChange why) const;
    bool HadArrived(engine::Vec3 from) const;
    bool IsHeldBack(PlaceChange why);
    engine::Vec3 LookAhead();  // the point that the player will reach in a moment with the joystick
    bool IsOwnPlayer() const;

    double lastSendMoveTime = -1;
    double lag = 0;       // seconds by which the game's clock was behind real time at the last report of a move
    int corrections = 0;  // how often the server has put the player back since it last came nearer to its goal
    float nearest = 0;    // the length of the way that was left then
    engine::Vec3 moveDirection{0};  // of the joystick's current leg; zero: the next step begins a new one
    engine::Vec3 lastPosition{0};   // where this mover has left the player
    bool isCarried = false;         // something else has moved the player since the last frame
    bool isSlide = false;           // the player slides along a wall, slower than usual
};
