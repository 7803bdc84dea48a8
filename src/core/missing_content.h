#pragma once
#include <cstdint>
#include <string>

// Logs a warning, also in a release, when the tables name content that doesn't exist. Each text is logged only
// once.
//
//     TellMissing("no file Data/ServerList");
void TellMissing(const std::string& what);
// Logs "t_npc has no row 9999" in this way. Does nothing for row 0, which stands for "none" in many tables.
void TellMissingRow(const char* table, std::int64_t id);
// Logs an error instead, for content that is damaged, or without which the player can't continue, such as the grid
// of a map.
void TellBroken(const std::string& what);
