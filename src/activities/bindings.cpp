/*
 * Registers quests, dungeons and the arena for scripts, all in the same registry.
 */
#include "engine/objects/class.h"

void RegisterArena(engine::Registry&);
void RegisterDungeons(engine::Registry&);
void RegisterQuests(engine::Registry&);

void RegisterActivities(engine::Registry& registry) {
    RegisterQuests(registry);
    RegisterDungeons(registry);
    RegisterArena(registry);
}
