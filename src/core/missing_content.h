#pragma once
#include <string>

// Content that the data names and nobody shipped: one warning for each, also in a release.
//
//     TellMissing(engine::Format("t_monster has no row {0}", id));
void TellMissing(const std::string& what);
// One error for each, for what the player can't do without: a map's grid, say.
void TellBroken(const std::string& what);
