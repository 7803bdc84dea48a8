#pragma once
#include <cstdint>
#include <span>
#include <string>

// What panels and models share.
struct UiUtil {
    static inline std::int64_t CSTimeOffset = 0;  // server time minus local time, in seconds
    static std::int64_t GetNowTimeStamp();        // the server's Unix time, in seconds
    static std::string GetNetString(
        std::span<const std::uint8_t> text);          // a message's field, up to its first zero
    static const char* GetQualitycolor(int quality);  // "rrggbb", for texts about items
};
