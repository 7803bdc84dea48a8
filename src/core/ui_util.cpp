#include "core/ui_util.h"

#include <algorithm>
#include <chrono>

#include "engine/objects/frame.h"
#include "engine/services/color_text.h"
#include "engine/services/text.h"
#include "engine/services/unicode.h"

// ---- the server's clock

namespace {
int LocalDay(std::int64_t stamp) {
    const engine::DateTime date = engine::DateTime::FromUnix(stamp);
    using namespace std::chrono;
    return sys_days{year(date.year) / date.month / date.day}.time_since_epoch().count();
}
std::string TwoDigits(int number) { return (number < 10 ? "0" : "") + engine::ToText(number); }
}  // namespace

std::int64_t UiUtil::GetNowTimeStamp() {
    constexpr std::int64_t kTicksPerSecond = 10'000'000, kYear1970 = 62'135'596'800;
    constexpr std::int64_t kFarthest = 1'000'000'000'000;  // seconds; prevents an overflow for any server time
    return engine::Clock::UtcTicks() / kTicksPerSecond - kYear1970 +
           std::clamp(CSTimeOffset, -kFarthest, kFarthest);
}

std::int64_t UiUtil::GetZeroDotTimeStamp(std::int64_t time) {
    DateTime date = DateTime::FromUnix(time);
    date.hour = date.minute = date.second = 0;
    return date.ToUnix();
}

int UiUtil::ConvertTimeToDayIdx(int second) { return LocalDay(second) - LocalDay(0); }

std::string UiUtil::GetTimeString(int sec, bool showhour) {
    const int s = std::max(sec, 0);
    if (!showhour) return TwoDigits(s / 60) + ":" + TwoDigits(s % 60);
    return TwoDigits(s / 3600) + ":" + TwoDigits(s % 3600 / 60) + ":" + TwoDigits(s % 60);
}

std::string UiUtil::GetCurTimeString() {
    const DateTime now = DateTime::Now();
    return engine::ToText(now.hour) + ":" + TwoDigits(now.minute);
}
std::string UiUtil::GetDateTimeString(std::int64_t stamp) {
    return DateTime::FromUnix(stamp).Text("%Y.%m.%d %H:%M:%S");
}
std::string UiUtil::GetDateTimeStrigYMD(std::int64_t stamp) { return DateTime::FromUnix(stamp).Text("%Y:%m:%d"); }
std::string UiUtil::GetDateTimeStringSimple(std::int64_t stamp) {
    return DateTime::FromUnix(stamp).Text("%H:%M:%S");
}

// ---- texts and numbers

std::string UiUtil::GetNetString(std::span<const std::uint8_t> text) {
    return engine::ValidUtf8(std::string(text.begin(), std::ranges::find(text, 0)));
}

int UiUtil::GetStringLength(const std::string& str) { return int(engine::ToUtf16(str).size()); }

std::vector<int> UiUtil::SplitNumber(const std::string& str, const std::string& sp) {
    std::vector<int> numbers;
    for (std::size_t start = 0; start <= str.size();) {
        const std::size_t end = std::min(str.find_first_of(sp, start), str.size());
        if (const auto number = engine::ParseInt(str.substr(start, end - start))) numbers.push_back(*number);
        start = end + 1;
    }
    return numbers;
}

std::string UiUtil::NumberToString(double num, int w) {
    constexpr int kWidest = 1000;
    const std::string text = engine::ToText(num);
    const std::size_t width = std::size_t(std::clamp(w, 0, kWidest));
    return std::string(width - std::min(width, text.size()), ' ') + text;
}

int UiUtil::AlignNumber(int num, int align, int min) {
    if (align == 0) throw std::invalid_argument("AlignNumber: there are no multiples of 0");
    const std::int64_t over = std::int64_t(num) % align;
    const int aligned = over > 0 ? engine::TruncToInt(double(num - over + std::abs(std::int64_t(align)))) : num;
    return min >= 1 ? std::max(aligned, min) : aligned;
}

std::string UiUtil::NoBreakingSpace(const std::string& str) {
    std::string text;
    text.reserve(str.size() * 5 / 4);
    for (const char c : str) c == ' ' ? text += "\u00a0" : text += c;
    return text;
}

// ---- colours

std::string UiUtil::GetQualitycolor(int quality) {
    constexpr const char* kColors[] = {"fff4bf", "1fd7ff", "ff4ef5", "ff7109", "ff0000"};
    return quality >= 0 && quality < int(std::size(kColors)) ? kColors[quality] : "ffffff";
}

engine::Color UiUtil::ToColor(const std::string& str, const engine::Color& def) {
    return engine::ParseColor(str).value_or(def);
}

std::string UiUtil::ToHexString(const engine::Color& color) {
    constexpr char kDigits[] = "0123456789ABCDEF";
    std::string text;
    for (const float channel : {color.r, color.g, color.b, color.a}) {
        const int value = std::clamp(engine::TruncToInt(channel * 255), 0, 255);
        text += kDigits[value / 16];
        text += kDigits[value % 16];
    }
    return text;
}

engine::Color UiUtil::IntToColor(std::uint32_t val) { return engine::UnpackColor(val); }
