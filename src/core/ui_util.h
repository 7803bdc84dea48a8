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

// Functions for panels, models and scripts: the server's time, texts, colours, and small changes to the interface.
struct UiUtil {
    using DateTime = engine::DateTime;
    using Node = engine::Node;

    // ---- The server's clock. A stamp is a Unix time of the server in seconds. Dates use the time zone of the
    // device, with its daylight saving time on that date.

    static inline std::int64_t CSTimeOffset = 0;  // server time minus local time, in seconds
    static std::int64_t GetNowTimeStamp();
    static DateTime startTime() { return DateTime::FromUnix(0); }
    // In milliseconds, unlike the stamps.
    static std::int64_t ConvertDateTimeToUnix(const DateTime& time) { return time.ToUnix() * 1000; }
    static std::int64_t ConvertTimeToTimeStamp(const DateTime& dateTime) { return dateTime.ToUnix(); }
    static DateTime ConvertSecondToDateTime(std::int64_t second) { return DateTime::FromUnix(second); }
    static std::int64_t GetZeroDotTimeStamp(std::int64_t time);  // the last midnight before `time`
    static std::int64_t GetNowZeroDotTimeStamp() { return GetZeroDotTimeStamp(GetNowTimeStamp()); }
    static int ConvertTimeToDayIdx(int second);  // days since the local date of stamp 0
    static int GetSeverWeek() { return DateTime::FromUnix(GetNowTimeStamp()).weekday; }  // 0 is Sunday

    static std::string GetTimeString(int sec, bool showhour);        // "01:02:05", or "62:05" without hours
    static std::string GetCurTimeString();                           // "9:05", the device's time
    static std::string GetDateTimeString(std::int64_t stamp);        // "2023.11.15 06:13:20"
    static std::string GetDateTimeStrigYMD(std::int64_t stamp);      // "2023:11:15"
    static std::string GetDateTimeStringSimple(std::int64_t stamp);  // "06:13:20"

    // ---- Texts and numbers

    static std::string GetNetString(std::span<const std::uint8_t> text);  // converts the bytes before the first 0
    static int GetStringLength(const std::string& str);                   // in UTF-16 units
    static int GetCharLength(const std::string& str) { return GetStringLength(str); }
    static int GetStringWidth(const std::string& str) { return 2 * GetStringLength(str); }
    // Splits at each character of `sp`, and skips parts that aren't numbers.
    static std::vector<int> SplitNumber(const std::string& str, const std::string& sp);
    static std::string NumberToString(double num, int w);  // pads with spaces on the left to a width of `w`
    // Rounds a positive number up to a multiple of `align`; others stay as they are. Returns at least `min` if
    // that is above 0.
    static int AlignNumber(int num, int align, int min);
    static std::string NoBreakingSpace(const std::string& str);

    // ---- Colours

    static std::string GetQualitycolor(int quality);  // the colour of an item's quality, such as "1fd7ff"
    // Converts "RRGGBB" or "RRGGBBAA". Returns `def` for other texts.
    static engine::Color ToColor(const std::string& str, const engine::Color& def);
    static std::string ToHexString(const engine::Color& color);  // "RRGGBBAA"
    static engine::Color IntToColor(std::uint32_t val);          // from 0xRRGGBBAA

    // ---- The interface (ui/ui_util_interface.cpp)

    static void SetTextColor(engine::Text& txt, float r, float g, float b, float a);
    static void SetImageColor(engine::Image& img, float r, float g, float b, float a);
    static void SetImageGrey(engine::Image& img, bool grey);
    static void SetRawImageGrey(engine::RawImage& img, bool grey);
    static void SetParentGrey(Node& trs, bool grey);  // changes all active images and texts at and below the node

    static int GetTextCurPrefWidht(const engine::Text* text);
    static int GetTextCurPrefHeight(const engine::Text* text);
    static float GetTextHeight(const engine::Text* tt);  // includes the scale of the text

    static void ClearAllChild(Node& parent);  // destroys the children at the end of the frame
    static void ClearAllChildImmediate(Node& t);
    static engine::SceneObject* CreatItem(const engine::SceneObject& source, Node* parent);
    static void SetAnchoredPosition(engine::RectNode& rt, float x, float y);
    static void SetLocalscale(engine::RectNode& rt, float x, float y);
    static void SetRotate(engine::RectNode& rt, float x, float y, float z);
    // Also works for rectangles that are stretched by their anchors.
    static float GetHeight(const engine::RectNode& rt);

    static Node* GetHPBarRoot();  // the parent of the health bars over the actors
    static Node* GetFlyRoot();    // the parent of the floating texts
    static float GetCameraRotate();

    static void Describe(engine::Class<UiUtil>& c);
};
