#include "actor/robot_player.h"
#include "engine/log.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void VRN_CRobotPlayer::Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
                            bool isNpc, bool isSimple) {
    NOT_BUILT();
}

void VRN_CRobotPlayer::RecycleObj() { NOT_BUILT(); }

void VRN_CRobotPlayer::InitAttr(const RobotAttr& attr) { NOT_BUILT(); }
