#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/services/math.h"

// The markup of rich labels:
//
//     <color=#FF8000>orange</color>              six or eight digits; else the label's own colour
//     <href param=item:5>a sword</href>          a link
//     <image name=Emoji:smile,2.9,W,0.5/>        a sprite, as large as 2.9 font sizes, drawn at half its size over
//                                                the character W; all but its name may be missing
//
// What isn't complete stays as it is written, and so do all other tags.

struct VRN_RangeInfo {  // of characters, which are code points
    int StartIndex = 0;
    int EndIndex = 0;  // the first one after it
};

struct VRN_ColorInfo : VRN_RangeInfo {
    engine::Color TextColor;
};

struct VRN_HrefInfo : VRN_RangeInfo {
    struct Box {
        engine::Vec2 min{0}, max{0};
        void Add(const Box& other);
        bool Contains(engine::Vec2 point) const;
    };
    std::string Param;
    std::vector<Box> Boxes;  // one for each line, in the label's own space
};

struct VRN_ImageInfo : VRN_RangeInfo {  // of the one character that keeps its place
    std::string Name;                   // "Emoji:smile"
    float Scale = 1;
    engine::Vec2 Position{0}, Size{0};  // of that character, in the label's own space
};

struct RichText {
    // Stands before every text: underlines are made of its block. Labels hide it.
    static constexpr std::string_view UnderLineChar = "<size=4>█</size>";
    static constexpr int kPrefixLength = 16, kBlock = 8;  // in characters

    std::string text;  // without the tags above; with spaces at which no line breaks
    std::vector<VRN_ColorInfo> colors;
    std::vector<VRN_HrefInfo> links;
    std::vector<VRN_ImageInfo> images;

    static RichText Parse(std::string_view markup, int fontSize, const engine::Color& color);
};
