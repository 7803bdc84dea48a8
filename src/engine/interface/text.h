#pragma once
#include "engine/interface/graphic.h"

namespace engine {

enum class TextAnchor {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};

// Fixed metrics replace real fonts: wide characters are as wide as the font size, others half as wide, and a line
// is 1.2 font sizes high. Lines wrap between words at the rectangle's width.
//
// Each character of the text, markup and line ends included, has six vertices: upper left, upper right, lower
// right, lower right, lower left, upper left. The six vertices of a markup character or line end lie on one point
// and have the texture coordinate (0, 0), which no visible character uses. A character is a Unicode code point.
//
// Markup: <b>, <i>, <size=N>, <color=…>, <material=…> and their end tags. Anything else is plain text.
class Text : public Graphic {
public:
    std::string text;
    int fontSize = 14;
    int largestSize = 500;  // limits <size=N>, for example in texts of other players
    float lineSpacing = 1;
    TextAnchor alignment = TextAnchor::UpperLeft;
    bool richText = true;
    bool isTyped = false;  // by the player, into a field: one line, of which a long one shows only its end
    std::shared_ptr<Font> font;
    float preferredWidth() const;   // width of the longest line, without wrapping
    float preferredHeight() const;  // height when lines wrap at the rectangle's width

protected:
    void MakeTriangles(std::vector<UiVertex>& triangles) const override;
};

// A coloured outline around the letters.
class Outline : public Component {
public:
    Color color{0, 0, 0, 0.5f};
};

}  // namespace engine
