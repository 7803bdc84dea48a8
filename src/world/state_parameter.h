#pragma once
#include "engine/object.h"

enum ACTOR_STATE : int {
    AS_DEATH = 6,
    AS_BEHIT = 8,
    AS_RUN_TO_COLLECT = 21,
};

class CEntity;

// What a request to change an actor's state says.
struct StateParameter : engine::Shared {
    ACTOR_STATE state{};
    engine::Ref<CEntity> EntityObj;
    int skillID = 0;
};
