#pragma once
#include "engine/single.h"

// What quests ask about the map's characters.
class NPCTools : public engine::Single<NPCTools> {
public:
};
