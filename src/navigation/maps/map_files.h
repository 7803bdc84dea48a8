#pragma once
#include "script/gamedb/scene_entities.h"

// What the game database knows of a map, for those who can do without: a damaged file is reported and counts as
// missing.
const SceneEntitySetList* MapEntities(int mapID);
std::shared_ptr<SceneEntitySet> MapPortals(int mapID);
