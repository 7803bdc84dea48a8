#pragma once
#include <string>

#include "actor/actor_ref.h"
#include "engine/objects/object.h"

class CEntity;
struct VRN_ComposeSkillDesc;

enum ACTOR_STATE : int {
#define STATE(name) name,
#include "actor/actor_states.def"
#undef STATE
    AS_COUNT
};

// A request to change an actor's state. `RequestChangeState` may change the request; the state that it leads to
// keeps it as `CurParam`.
struct StateParameter : engine::Shared {
    StateParameter() = default;
    explicit StateParameter(ACTOR_STATE state, int skillID = 0) : state(state), skillID(skillID) {}

    bool IsPlainHit() const { return state == AS_BEHIT && !IsHitBack; }  // it only interrupts a walk

    ACTOR_STATE state = AS_NONE;
    bool bParam = false;
    bool IsHitBack = false;
    bool isKnown = false;  // a death before the actor came into sight: no events and no sound
    int skillID = 0;
    ActorRef AttackActor;  // the actor that hits or kills
    ActorRef HitActor;     // the target of an attack
    bool isComposeSkill = false;
    std::shared_ptr<const VRN_ComposeSkillDesc> composeSkillDesc;
    std::string animInStory;
    engine::Ref<CEntity> EntityObj;  // the object to gather

    static constexpr const char* ANI_NAME_RUN = "run";
    static constexpr const char* ANI_NAME_RUN_ATTACK = "attack_run";
    static constexpr const char* ANI_NAME_STAND = "stand";
    static constexpr const char* ANI_NAME_STAND_ATTACK = "attack_stand";
    static constexpr const char* ANI_NAME_MOUNT_RUN = "mount_run";
    static constexpr const char* ANI_NAME_MOUNT_STAND = "mount_stand";
    static constexpr const char* ANI_NAME_FLY_RUN = "fly_run";
    static constexpr const char* ANI_NAME_FLY_STAND = "fly_stand";
    static constexpr const char* ANI_NAME_MOUNT_BEHIT = "mount_hit001";
    static constexpr const char* ANI_NAME_FLY_BEHIT = "fly_hit001";
    static constexpr const char* ANI_NAME_DIE = "die001";
    static constexpr const char* ANI_SWITCH_LEAVE = "jump_up";
    static constexpr const char* ANI_SWITCH_ENTER = "jump_down";
    static constexpr const char* ANI_NAME_MOUNT_UP = "mount_up";
    static constexpr const char* ANI_NAME_MOUNT_DOWN = "mount_down";
};
using StateRequest = std::shared_ptr<StateParameter>;

inline StateRequest NewState(ACTOR_STATE state, int skillID = 0) {
    return std::make_shared<StateParameter>(state, skillID);
}
