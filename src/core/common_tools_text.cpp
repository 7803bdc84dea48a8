#include "core/common_tools.h"
#include "core/event_parameter.h"
#include "core/md5.h"
#include "core/platform_tool.h"
#include "engine/services/text.h"

void CommonTools::ReadKeys() {
    luaKey = engine::ParseInt(PlatformTool::GetConfig("luaKey")).value_or(luaKey);
    codeKey = engine::ParseInt(PlatformTool::GetConfig("codeKey")).value_or(codeKey);
    textEncode = engine::ParseInt(PlatformTool::GetConfig("textEncode")).value_or(textEncode) != 0;
}

namespace {

// The length of the well-formed character at the start, or 0; `bad` is then the length of what is wrong.
std::size_t CharacterLength(std::span<const std::uint8_t> text, std::size_t& bad) {
    const std::uint8_t first = text[0];
    bad = 1;
    if (first < 0x80) return 1;
    if (first < 0xC2 || first > 0xF4) return 0;
    const std::size_t length = first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    // No overlong forms, no surrogates, nothing above U+10FFFF: all of them show in the second byte.
    std::uint8_t low = first == 0xE0 ? 0xA0 : first == 0xF0 ? 0x90 : 0x80;
    std::uint8_t high = first == 0xED ? 0x9F : first == 0xF4 ? 0x8F : 0xBF;
    for (; bad < length; ++bad, low = 0x80, high = 0xBF)
        if (bad == text.size() || text[bad] < low || text[bad] > high) return 0;
    return length;
}

}  // namespace

std::string CommonTools::Utf8ToString(std::span<const std::uint8_t> bytes) {
    std::string text;
    text.reserve(bytes.size());
    while (!bytes.empty()) {
        std::size_t bad;
        std::size_t length = CharacterLength(bytes, bad);
        if (length)
            text.append(bytes.begin(), bytes.begin() + std::ptrdiff_t(length));
        else
            text += "\uFFFD";
        bytes = bytes.subspan(length ? length : bad);
    }
    return text;
}

std::string CommonTools::BytesToString(std::span<const std::uint8_t> bytes) {
    return Utf8ToString(bytes.first(std::size_t(std::ranges::find(bytes, 0) - bytes.begin())));
}

std::string CommonTools::BytesToString2(std::span<const std::uint8_t> bytes, int pos, int maxLen) {
    if (pos < 0 || maxLen <= 0 || std::size_t(pos) >= bytes.size()) return {};
    bytes = bytes.subspan(std::size_t(pos));
    bytes = bytes.first(std::min(bytes.size(), std::size_t(maxLen)));
    auto end = std::ranges::find(bytes, 0);
    return end == bytes.end() ? "" : Utf8ToString({bytes.begin(), end});
}

std::string CommonTools::Md5Sum(const std::string& data) { return MD5SumTool::GetMD5(data); }

std::string CommonTools::AddPvpPostfix(const std::string& path) {
    if (path.empty()) return {};
    const std::size_t last = path.rfind('_');
    const bool numbered =
        last + 1 < path.size() && last != path.npos && path[last + 1] >= '0' && path[last + 1] <= '9';
    return numbered ? path.substr(0, last) + "_pvp" + path.substr(last) : path + "_pvp";
}

bool CommonTools::IsEventMsgNull(const EventParameter* msg) { return !msg || !msg->msgParameter; }
