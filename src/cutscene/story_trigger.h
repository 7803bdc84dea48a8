#pragma once
#include "engine/services/log.h"

// Starts the cutscene that belongs to the birth of a boss.
struct StoryTriggerOnBossBorn {
    static void CheckRegister() { NOT_BUILT(); }
};
