#pragma once
#include "engine/objects/single.h"
#include "engine/services/math.h"

enum ACTOR_STATE : int;

// Talks with the map's characters, and whether the player stands near enough.
class NPCTools : public engine::Single<NPCTools> {
public:
    // What a finished quest or an activity has in store for the character comes before the talk itself.
    void OpenNpcTk(int npcId, int addTask) const;
    bool bInArea(engine::Vec3 tt, float r) const;    // within r times the root of 2, on the ground
    bool bInAreaEx(engine::Vec3 tt, float r) const;  // within r
    ACTOR_STATE PlayerState() const;
};
