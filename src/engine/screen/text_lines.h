#pragma once
#include <string>
#include <vector>

#include "engine/interface/text.h"

namespace engine {

// A text as the page writes it. Its letters have other widths than the engine's glyphs, so it gets whole lines: it
// aligns them over these glyphs.
struct TextLine {
    struct Run {  // letters of the same style
        std::string text;
        float size = 0;
        Color32 color, lowerColor;  // at the upper and lower ends of the letters
        bool bold = false, italic = false, underlined = false;
        bool SameStyle(const Run& other) const {
            return size == other.size && color == other.color && lowerColor == other.lowerColor &&
                   bold == other.bold && italic == other.italic && underlined == other.underlined;
        }
    };
    float left = 0, right = 0, bottom = 0;  // in the rectangle's own space
    std::vector<Run> runs;
};

// Reads the lines from the triangles of the last `Rebuild`. Invisible letters, over which a label puts its
// pictures, divide a line.
std::vector<TextLine> LinesOf(const Text& text);

}  // namespace engine
