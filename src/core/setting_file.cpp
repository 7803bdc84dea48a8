#include "core/setting_file.h"

#include <algorithm>
#include <cstring>

#include "engine/services/log.h"
#include "engine/services/text.h"

namespace {

std::string WithLineFeeds(std::string_view value) {
    std::string out;
    for (std::size_t i = 0; i < value.size(); ++i) {
        if (value.substr(i, 2) == "\\n") {
            out += '\n';
            ++i;
        } else {
            out += value[i];
        }
    }
    return out;
}

std::string_view WithoutLeadingEquals(std::string_view text) {
    return text.substr(std::min(text.find_first_not_of('='), text.size()));
}

void ReadLine(std::string_view line, SettingTable& settings) {
    if (line.starts_with("//")) return;
    line = WithoutLeadingEquals(line);
    std::size_t end = line.find('=');
    if (end == line.npos) return;
    std::string_view value = WithoutLeadingEquals(line.substr(end));
    if (value.empty()) return;
    settings[std::string(engine::Trim(line.substr(0, end)))] = WithLineFeeds(engine::Trim(value));
}

}  // namespace

SettingTable ReadSettings(std::string_view path, std::string_view text) {
    if (std::ranges::any_of(text, [](char c) { return c >= 0 && c < 0x20 && !std::strchr("\t\r\n", c); }))
        engine::LogWarning(
            engine::Format("{0} is unreadable: check \"textEncode\" and \"luaKey\" in the host settings", path));
    return ParseSettings(text);
}

SettingTable ParseSettings(std::string_view text) {
    SettingTable settings;
    text = engine::WithoutMark(text);
    while (true) {
        // Skips control characters before a line: tabs and line ends. So blank lines are ignored.
        auto first =
            std::find_if(text.begin(), text.end(), [](char c) { return static_cast<unsigned char>(c) >= 0x20; });
        text.remove_prefix(std::size_t(first - text.begin()));
        if (text.empty()) return settings;
        std::string_view line = text.substr(0, text.find_first_of("\r\n"));
        ReadLine(line, settings);
        text.remove_prefix(line.size());
    }
}
