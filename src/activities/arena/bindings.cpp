#include "activities/arena/arena_mgr.h"
#include "engine/objects/class.h"

void RegisterArena(engine::Registry& registry) {
    registry.Begin<ArenaMgr>("ArenaMgr").StaticProperty("Instance", &ArenaMgr::Instance);
}
