#pragma once
#include <string>
#include <string_view>
#include <unordered_map>

using SettingTable = std::unordered_map<std::string, std::string>;

// Reads `key = value` lines. Lines that begin with "//" are comments, the rest without a value is skipped, a
// later line replaces an earlier one of the same key, and "\n" written out in a value becomes a line feed.
SettingTable ParseSettings(std::string_view text);
// Of a shipped file, with a warning when it can't be read.
SettingTable ReadSettings(std::string_view path, std::string_view text);
