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

// Fixed metrics stand in for fonts: wide characters are as wide as the font size, others half as wide, and a line
// is 1.2 sizes high. Lines wrap at the rectangle's width.
//
// Each character of the text, markup and line ends included, has six vertices: upper left, upper right, lower
// right, lower right, lower left, upper left. Those of markup and line ends lie in one point and have the texture
// coordinate (0, 0), which no other one has. A character is a code point.
//
// Markup: <b>, <i>, <size=N>, <color=…>, <material=…> and their ends. Anything else is text.
class Text : public Graphic {
public:
    std::string text;
    int fontSize = 14;
    float lineSpacing = 1;
    TextAnchor alignment = TextAnchor::UpperLeft;
    bool richText = true;
    std::shared_ptr<Font> font;
    float preferredWidth() const;   // of the longest line, unwrapped
    float preferredHeight() const;  // wrapped

protected:
    void MakeTriangles(std::vector<UiVertex>& triangles) const override;
};

// A coloured rim around the letters; kept only.
class Outline : public Component {
public:
    Color color{0, 0, 0, 0.5f};
};

}  // namespace engine
