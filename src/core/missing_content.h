#pragma once
#include <string>

// Logs a warning, also in a release, when the tables name content that doesn't exist. Each text is logged only
// once.
//
//     TellMissing(engine::Format("t_monster has no row {0}", id));
void TellMissing(const std::string& what);
// Logs an error instead, for content that is damaged, or without which the player can't continue, such as the grid
// of a map.
void TellBroken(const std::string& what);
