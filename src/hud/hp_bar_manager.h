#pragma once
#include "engine/log.h"
#include "engine/single.h"

// The bars over the actors' heads.
class HPBarManager : public engine::Single<HPBarManager> {
public:
    void RegisterGameEventListener() { NOT_BUILT(); }
};
