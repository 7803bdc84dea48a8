#pragma once
#include "engine/objects/single.h"

// What quests ask about the map's characters.
class NPCTools : public engine::Single<NPCTools> {
public:
};
