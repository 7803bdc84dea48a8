#pragma once
#include "actor/actor_object.h"

class VRN_RobotBehavior;

// What the client makes up about a player who isn't there.
struct RobotAttr {
    std::string name;
    int job = 0;
    int level = 0;
    int gender = 0;
    std::int64_t curHp = 0, maxHp = 0;
    float speed = 0;
};

// A made-up player who makes a map look lively. The server doesn't know it: its server id is 0.
class VRN_CRobotPlayer : public CActorObject {
public:
    engine::Ref<VRN_RobotBehavior> mRobotBehavior;

    void Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
              bool isNpc = false, bool isSimple = false) override;
    void RecycleObj() override;
    bool IsCanAttack(CActorObject*) override { return false; }
    void InitAttr(const RobotAttr& attr);

    static void Describe(engine::Class<VRN_CRobotPlayer>& c);
};
