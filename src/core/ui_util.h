#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "engine/services/date_time.h"

namespace engine {
class Graphic;
class Image;
class RawImage;
class RectNode;
class Text;
}  // namespace engine

// What panels, models and scripts share: the server's time, texts, colours, and small things done to the
// interface.
struct UiUtil {
    using DateTime = engine::DateTime;
    using Node = engine::Node;

    // ---- The server's clock. A stamp is its Unix time in seconds; dates are those of the device's zone, by the
    // rules that hold on that date.

    static inline std::int64_t CSTimeOffset = 0;  // server time minus local time, in seconds
    static std::int64_t GetNowTimeStamp();
    static DateTime startTime() { return DateTime::FromUnix(0); }
    static std::int64_t ConvertDateTimeToUnix(const DateTime& time) {
        return time.ToUnix() * 1000;
    }  // milliseconds
    static std::int64_t ConvertTimeToTimeStamp(const DateTime& dateTime) { return dateTime.ToUnix(); }
    static DateTime ConvertSecondToDateTime(std::int64_t second) { return DateTime::FromUnix(second); }
    static std::int64_t GetZeroDotTimeStamp(std::int64_t time);  // the midnight before
    static std::int64_t GetNowZeroDotTimeStamp() { return GetZeroDotTimeStamp(GetNowTimeStamp()); }
    static int ConvertTimeToDayIdx(int second);  // days since the local date of stamp 0
    static int GetSeverWeek() { return DateTime::FromUnix(GetNowTimeStamp()).weekday; }  // 0 is Sunday

    static std::string GetTimeString(int sec, bool showhour);        // "01:02:05", else "62:05"
    static std::string GetCurTimeString();                           // "9:05", of the device
    static std::string GetDateTimeString(std::int64_t stamp);        // "2023.11.15 06:13:20"
    static std::string GetDateTimeStrigYMD(std::int64_t stamp);      // "2023:11:15"
    static std::string GetDateTimeStringSimple(std::int64_t stamp);  // "06:13:20"

    // ---- Texts and numbers

    static std::string GetNetString(
        std::span<const std::uint8_t> text);             // a message's field, up to its first zero
    static int GetStringLength(const std::string& str);  // in UTF-16 units
    static int GetCharLength(const std::string& str) { return GetStringLength(str); }
    static int GetStringWidth(const std::string& str) { return 2 * GetStringLength(str); }
    static std::vector<int> SplitNumber(const std::string& str,
                                        const std::string& sp);  // at any character of `sp`
    static std::string NumberToString(double num, int w);        // spaces before it
    static int AlignNumber(int num, int align,
                           int min);  // up to the next multiple, and to `min` if that is above 0
    static std::string NoBreakingSpace(const std::string& str);

    // ---- Colours

    static std::string GetQualitycolor(int quality);                                 // of an item, "1fd7ff"
    static engine::Color ToColor(const std::string& str, const engine::Color& def);  // "RRGGBB" or "RRGGBBAA"
    static std::string ToHexString(const engine::Color& color);                      // "RRGGBBAA"
    static engine::Color IntToColor(std::uint32_t val);                              // 0xRRGGBBAA

    // ---- The interface (ui/ui_util_interface.cpp)

    static void SetTextColor(engine::Text& txt, float r, float g, float b, float a);
    static void SetImageColor(engine::Image& img, float r, float g, float b, float a);
    static void SetImageGrey(engine::Image& img, bool grey);
    static void SetRawImageGrey(engine::RawImage& img, bool grey);
    static void SetParentGrey(Node& trs, bool grey);  // all active images and texts there and below

    static int GetTextCurPrefWidht(const engine::Text* text);
    static int GetTextCurPrefHeight(const engine::Text* text);
    static float GetTextHeight(const engine::Text* tt);  // as it is scaled

    static void ClearAllChild(Node& parent);  // at the end of the frame
    static void ClearAllChildImmediate(Node& t);
    static engine::SceneObject* CreatItem(const engine::SceneObject& source, Node* parent);
    static void SetAnchoredPosition(engine::RectNode& rt, float x, float y);
    static void SetLocalscale(engine::RectNode& rt, float x, float y);
    static void SetRotate(engine::RectNode& rt, float x, float y, float z);
    static float GetHeight(const engine::RectNode& rt);  // also of what is stretched between others

    static Node* GetHPBarRoot();  // of the bars over the actors
    static Node* GetFlyRoot();    // of the texts that float by
    static float GetCameraRotate();

    static void Describe(engine::Class<UiUtil>& c);
};
