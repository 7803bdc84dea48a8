#include "core/ui_util.h"

#include <algorithm>

#include "engine/objects/frame.h"

std::int64_t UiUtil::GetNowTimeStamp() {
    constexpr std::int64_t kTicksPerSecond = 10'000'000, kYear1970 = 62'135'596'800;
    return engine::Clock::UtcTicks() / kTicksPerSecond - kYear1970 + CSTimeOffset;
}

std::string UiUtil::GetNetString(std::span<const std::uint8_t> text) {
    return {text.begin(), std::ranges::find(text, 0)};
}

const char* UiUtil::GetQualitycolor(int quality) {
    static constexpr const char* kColors[] = {"fff4bf", "1fd7ff", "ff4ef5", "ff7109", "ff0000"};
    return quality >= 0 && quality < int(std::size(kColors)) ? kColors[quality] : "ffffff";
}
