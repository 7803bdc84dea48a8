/*
 * Turns an actor into a robot that can run and stand, moves with the local player's kind of
 * movement and wanders by its own behavior component. Init does this first; InitAttr then fills in
 * the attributes.
 */
#include "actor/kinds/robot_player.h"

#include "actor/base_attr.h"
#include "actor/kinds/robot_behavior.h"
#include "actor/player_hp.h"
#include "actor/states/states_basic.h"
#include "navigation/paths/path_walk.h"

void VRN_CRobotPlayer::Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
                            bool isNpc, bool isSimple) {
    AddStates<RunState, StandState>();
    CActorObject::Init(resID, configID, entityID, strEnterAction, isNpc, isSimple);
    m_ActorType = AT_ROBOT;
    m_TeamType = 3;
    m_move = VRN_IMoveBase::On<VRN_LocalPlayerMove>(*object());
    m_move->DoInit(this);
    mHealth->OnCreateHPBar(0);
    // A behavior already on the object is reused, and the next line points it to this robot.
    mRobotBehavior = object()->GetOrAdd<VRN_RobotBehavior>();
    mRobotBehavior->Init(this);
}

void VRN_CRobotPlayer::InitAttr(const RobotAttr& attr) {
    m_BaseAttr->Name = attr.name;
    m_BaseAttr->SetLevel(attr.level);
    m_BaseAttr->SetProf(attr.job);
    m_BaseAttr->SetGender(attr.gender);
    m_BaseAttr->SetCurHP(attr.curHp);
    m_BaseAttr->SetMaxHP(attr.maxHp);
    m_BaseAttr->SetSpeed(attr.speed);
    // Asks for the bar again, since the attributes were set after the request in Init.
    mHealth->OnCreateHPBar(0);
}
