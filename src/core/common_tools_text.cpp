/*
 * Reads the keys for encoded texts, turns byte fields into valid UTF-8 strings, and derives
 * checksums and model names. Both readers of byte fields cut the bytes at a 0 and leave the
 * conversion to `Utf8ToString`.
 */
#include "core/common_tools.h"
#include "core/event_parameter.h"
#include "core/md5.h"
#include "core/platform_tool.h"
#include "engine/services/text.h"
#include "engine/services/unicode.h"

void CommonTools::ReadKeys() {
    luaKey = engine::ParseInt(PlatformTool::GetConfig("luaKey")).value_or(luaKey);
    codeKey = engine::ParseInt(PlatformTool::GetConfig("codeKey")).value_or(codeKey);
    // A missing or unreadable setting keeps the current value; any number but 0 turns the encoding
    // on.
    textEncode = engine::ParseInt(PlatformTool::GetConfig("textEncode")).value_or(textEncode) != 0;
}

std::string CommonTools::Utf8ToString(std::span<const std::uint8_t> bytes) {
    return engine::ValidUtf8({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

std::string CommonTools::BytesToString(std::span<const std::uint8_t> bytes) {
    // Without a 0, `find` returns the end and the whole field is converted.
    return Utf8ToString(bytes.first(std::size_t(std::ranges::find(bytes, 0) - bytes.begin())));
}

std::string CommonTools::BytesToString2(std::span<const std::uint8_t> bytes, int pos, int maxLen) {
    if (pos < 0 || maxLen <= 0 || std::size_t(pos) >= bytes.size()) return {};
    bytes = bytes.subspan(std::size_t(pos));
    // For the bytes 65, 0, 66, 67, 0 and `pos` 2, a `maxLen` of 3 gives "BC", but 2 gives "",
    // because the 0 lies outside.
    bytes = bytes.first(std::min(bytes.size(), std::size_t(maxLen)));
    auto end = std::ranges::find(bytes, 0);
    return end == bytes.end() ? "" : Utf8ToString({bytes.begin(), end});
}

std::string CommonTools::Md5Sum(const std::string& data) { return MD5SumTool::GetMD5(data); }

std::string CommonTools::AddPvpPostfix(const std::string& path) {
    if (path.empty()) return {};
    const std::size_t last = path.rfind('_');
    // Without an underscore, `last + 1` wraps to 0, so the test for `npos` keeps "7up" from
    // counting as numbered; it becomes "7up_pvp".
    const bool numbered =
        last + 1 < path.size() && last != path.npos && path[last + 1] >= '0' && path[last + 1] <= '9';
    return numbered ? path.substr(0, last) + "_pvp" + path.substr(last) : path + "_pvp";
}

bool CommonTools::IsEventMsgNull(const EventParameter* msg) { return !msg || !msg->msgParameter; }
