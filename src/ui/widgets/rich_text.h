#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/services/math.h"

// The markup of rich labels:
//
//     <color=#FF8000>orange</color>              six or eight hex digits; invalid ones give the label's colour
//     <href param=item:5>a sword</href>          a link
//     <image name=Emoji:smile,2.9,W,0.5/>        a sprite over the character W, which has 2.9 times the
//                                                label's font size; the sprite is scaled by 0.5. Only its name
//                                                is required.
//
// Incomplete tags and all other tags stay in the text.

struct VRN_RangeInfo {  // a range of characters (code points)
    int StartIndex = 0;
    int EndIndex = 0;  // the first character after the range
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
    std::vector<Box> Boxes;  // one for each line, in the label's local space
};

struct VRN_ImageInfo : VRN_RangeInfo {  // the range is the character that keeps the image's place
    std::string Name;                   // atlas and sprite: "Emoji:smile"
    float Scale = 1;
    engine::Vec2 Position{0}, Size{0};  // of the placeholder character, in the label's local space
};

struct RichText {
    // A prefix of every text. Labels hide it, but draw underlines with the texture of its block character.
    static constexpr std::string_view UnderLineChar = "<size=4>█</size>";
    static constexpr int kPrefixLength = 16, kBlock = 8;  // its length, and the index of the block

    std::string text;  // without the tags above, and with non-breaking spaces
    std::vector<VRN_ColorInfo> colors;
    std::vector<VRN_HrefInfo> links;
    std::vector<VRN_ImageInfo> images;

    static RichText Parse(std::string_view markup, int fontSize, const engine::Color& color);
};
