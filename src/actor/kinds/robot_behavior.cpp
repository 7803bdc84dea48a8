/*
 * Each tick compares the time since the last action with a randomly drawn interval, and once that
 * has passed, draws the next action and interval.
 */
#include "actor/kinds/robot_behavior.h"

#include "actor/kinds/robot_manager.h"
#include "actor/kinds/robot_player.h"
#include "engine/objects/frame.h"

void VRN_RobotBehavior::OnTick() {
    if (mActor && engine::Clock::Now() - mLastActionTime > mActionInterval) DoAction();
}

void VRN_RobotBehavior::DoAction() {
    // The upper bound is exclusive, so this gives 0 to 2. ROBOT_NONE matches neither branch below,
    // and the robot goes on as before.
    mCurAction = RobotAction(engine::Random::Int(0, ROBOT_NUM));
    if (mCurAction == ROBOT_STAND) mActor->StopMove(false);
    const auto& robots = VRN_ModuleMgr::MM()->GRobotMgr;
    if (mCurAction == ROBOT_RUN && robots) mActor->MoveToPos(robots->GetRandomPosition(), true);
    mActionInterval = engine::Random::Int(3, 11);
    mLastActionTime = engine::Clock::Now();
}
