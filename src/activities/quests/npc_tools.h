#pragma once
#include "engine/objects/single.h"
#include "engine/services/math.h"

enum ACTOR_STATE : int;

// Opens dialogs with NPCs, and checks whether the player is near enough.
class NPCTools : public engine::Single<NPCTools> {
public:
    // Opens the NPC's dialog, unless the NPC offers an activity, or has a cutscene for a quest that is ready to
    // hand in.
    void OpenNpcTk(int npcId, int addTask) const;
    bool bInArea(engine::Vec3 tt, float r) const;    // within r * sqrt(2), ignoring the height
    bool bInAreaEx(engine::Vec3 tt, float r) const;  // within r, ignoring the height
    ACTOR_STATE PlayerState() const;
};
