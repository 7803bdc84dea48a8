#pragma once
#include <string>

#include "actor/actor_ref.h"
#include "engine/objects/object.h"

class CEntity;
struct VRN_ComposeSkillDesc;

// What an actor does. The numbers are those of the scripts.
enum ACTOR_STATE : int {
    AS_NONE = 0,
    AS_ENTER = 1,
    AS_STAND = 2,
    AS_STAND_ATTACK = 3,
    AS_RUN = 4,
    AS_RUN_ATTACK = 5,
    AS_DEATH = 6,
    AS_ATTACK = 7,
    AS_BEHIT = 8,
    AS_DIZZY = 9,
    AS_LIMIT = 10,
    AS_SHEEP = 11,
    AS_RUN_TO_ATTACK = 12,
    AS_FEAR = 13,
    AS_AIMING = 14,
    AS_STONE = 15,
    AS_COLLECT = 16,
    AS_STORY_STAND = 17,
    AS_STORY_PLAY_ANIM = 18,
    AS_STORY_PLAY_ANIM_LOOP = 19,
    AS_FIT = 20,
    AS_RUN_TO_COLLECT = 21,
    AS_SWITCH_SCENE = 22,
    AS_COUNT = 23,
};

// A request to change an actor's state. The machine may rewrite it; the state that it led to keeps it.
struct StateParameter : engine::Shared {
    StateParameter() = default;
    explicit StateParameter(ACTOR_STATE state, int skillID = 0) : state(state), skillID(skillID) {}

    ACTOR_STATE state = AS_NONE;
    bool bParam = false;
    bool IsHitBack = false;
    int skillID = 0;
    ActorRef AttackActor;  // who hits or kills
    ActorRef HitActor;     // whom an attack is meant for
    bool isComposeSkill = false;
    std::shared_ptr<const VRN_ComposeSkillDesc> composeSkillDesc;
    std::string animInStory;
    engine::Ref<CEntity> EntityObj;  // what is to be gathered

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
