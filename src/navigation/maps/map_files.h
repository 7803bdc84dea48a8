#pragma once
#include "script/gamedb/scene_entities.h"

// Read a map's entities and portals from the game database. A damaged file is reported and counts as missing, so
// that callers can go on without it.
const SceneEntitySetList* MapEntities(int mapID);
std::shared_ptr<SceneEntitySet> MapPortals(int mapID);
