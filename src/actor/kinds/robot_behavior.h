#pragma once
#include "engine/objects/object.h"

class VRN_CRobotPlayer;

enum RobotAction : int { ROBOT_NONE = 0, ROBOT_RUN = 1, ROBOT_STAND = 2, ROBOT_NUM = 3 };

// Makes a robot player wander: every few seconds it runs to another place, stops or goes on.
class VRN_RobotBehavior : public engine::Component {
public:
    void Init(VRN_CRobotPlayer* actor) { mActor = actor; }
    void OnTick() override;

private:
    void DoAction();

    engine::Ref<VRN_CRobotPlayer> mActor;
    RobotAction mCurAction = ROBOT_NONE;
    double mLastActionTime = 0;
    int mActionInterval = 0;
};
