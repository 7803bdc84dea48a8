#pragma once
#include <string>
#include <string_view>
#include <unordered_map>

using SettingTable = std::unordered_map<std::string, std::string>;

// Reads lines of the form `key = value`. Ignores lines that begin with "//" and lines without a value. When a key
// occurs twice, the later line counts. A "\n" in a value, written as two characters, becomes a line feed.
SettingTable ParseSettings(std::string_view text);
// Does the same for the text of the shipped file `path`, and logs a warning when the text is unreadable, as after
// decoding with a wrong key.
SettingTable ReadSettings(std::string_view path, std::string_view text);
