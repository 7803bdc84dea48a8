#pragma once
#include <array>

#include "actor/actor_ref.h"
#include "actor/state_parameter.h"
#include "engine/objects/object.h"

// Plain records that casts, buffs and actors pass to each other.

enum DamageDisplayType : int {
    DDT_NORMAL = 1,
    DDT_DOUBLE = 2,
    DDT_IMMUNE = 3,
    DDT_MISS = 4,
    DDT_SUCK = 5,
    DDT_BONCE = 6,
    DDT_BUFF = 7,
};

// One hit.
struct VRN_DamageParam : engine::Shared {
    int skillID = 0;
    int Flags = 0;
    int DamagaType = 0;
    int Damage = 0;
    bool IsClient = true;  // false: sent by the server, with the damage that counts
    ActorRef attackActor;
    ActorRef behitActor;
    int weight = 0;
    bool isNotUseCurveMove = false;
    void clean() { attackActor = behitActor = nullptr; }
};

// A hit as the struck actor handles it.
struct VRN_BehitParam : engine::Shared {
    int hp = 0;  // negative: heals
    DamageDisplayType displayType = DDT_NORMAL;
    std::shared_ptr<VRN_DamageParam> damgageInfo;
    void clean() {
        if (damgageInfo) damgageInfo->clean();
        damgageInfo = nullptr;
    }
};

enum class limitType : int {
    Dizzy = 1,
    Frozen = 2,
    Move = 4,
    Attack = 5,
    Sleep = 6,
    Skill = 7,
    Floating = 8,
    Hitdown = 9,
    Sheep = 10,
};

// A state that restricts an actor for a time. `keepTime` is in milliseconds; 0 ends fear and polymorph.
struct VRN_TimerStateParam : engine::Shared {
    float keepTime = 0;
    int iState = 0;  // 0: not in force
};
struct VRN_LimitParam : VRN_TimerStateParam {
    bool bStopActor = false;
    int buffid = 0;
    ActorRef originalActor;
    float param = 0;
    bool TestCanDo(const StateParameter& request) const;  // true when the limit allows this request
    bool HoldsActor() const;  // true for limits that allow nothing at all, such as sleep
};
struct VRN_SheepParam : VRN_TimerStateParam {
    int iResID = 0;
};
struct VRN_FearParam : VRN_TimerStateParam {
    float minDistance = 0, maxDistance = 0;
};
struct VRN_DizzyParam : engine::Shared {
    float keepTime = 0;
};
struct VRN_DisarmParam : engine::Shared {
    float keepTime = 0;
    int iState = 0;
};

struct VRN_CurveMoveParam : engine::Shared {
    bool isCarryOffTarget = false;
    bool isStopForTarget = false;
    std::vector<int> aimActorTypeList;
};

// A buff as the server sends it.
struct BuffData : engine::Shared {
    std::int64_t TargetID = 0;
    int buffType = 0;  // the id of the buff's row
    std::int64_t BufferInstanceID = 0;
    int Life = 0;  // milliseconds; 0: until it is removed
    int Count = 0;
    std::array<int, 3> Param{};
};
enum class BuffEffectType : int {
    SCALE = 1,
    EFFECT = 2,
    REBORN = 3,
    LIMIT = 4,
    RECOVER = 5,
    STEALTH = 6,
    SHEEP = 7,
    MAT = 8,
    FEAR = 9,
    CHARM = 10,
    DISARM = 11,
    ATT = 12,
    ICE = 13,
    FLAG = 14,
};
