#pragma once
#include "actor/actor_object.h"

class VRN_RobotBehavior;

// The invented data of a robot player.
struct RobotAttr {
    std::string name;
    int job = 0;
    int level = 0;
    int gender = 0;
    std::int64_t curHp = 0, maxHp = 0;
    float speed = 0;
};

// A robot player: the client makes it up, so that a map looks lively. The server doesn't know it; its server id is
// 0.
class VRN_CRobotPlayer : public CActorObject {
public:
    engine::Ref<VRN_RobotBehavior> mRobotBehavior;

    void Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
              bool isNpc = false, bool isSimple = false) override;
    bool IsCanAttack(CActorObject*) override { return false; }
    void InitAttr(const RobotAttr& attr);

    static void Describe(engine::Class<VRN_CRobotPlayer>& c);
};
