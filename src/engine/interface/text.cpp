#include "engine/interface/text.h"

#include <algorithm>

#include "engine/services/text.h"
#include "engine/services/unicode.h"

namespace engine {
namespace {

constexpr float kLineHeight = 1.2f;  // in font sizes
constexpr float kSlack = 0.01f;      // allows for rounding errors when a rectangle is as wide as its text

struct Line {
    std::size_t end = 0;  // index of the first character after the line
    float width = 0, size = 0;
};
struct Layout {
    std::vector<float> sizes;  // font size of each character; 0 for markup and line ends
    std::vector<float> widths;
    std::vector<Line> lines;
};

bool IsWide(char first) { return static_cast<unsigned char>(first) >= 0xe2; }  // from U+2000: ideographs, symbols

// Reads a markup tag at the start of the text and updates the stack of font sizes, which are at most `largest`.
// Returns the tag's length with its brackets, or 0 when there is no tag.
std::size_t MarkupAt(std::string_view text, std::vector<float>& sizes, int largest) {
    constexpr std::size_t kLongest = 64;
    const auto end = text.substr(0, kLongest).find('>');
    if (end == text.npos) return 0;
    const std::string_view tag = text.substr(1, end - 1);
    if (tag.starts_with("size=")) {
        const auto size = ParseInt(tag.substr(5));
        if (!size) return 0;
        sizes.push_back(float(std::clamp(*size, 1, std::max(largest, 1))));
    } else if (tag == "/size") {
        if (sizes.size() > 1) sizes.pop_back();
    } else if (tag != "b" && tag != "/b" && tag != "i" && tag != "/i" && tag != "/color" && tag != "/material" &&
               !tag.starts_with("color=") && !tag.starts_with("material=")) {
        return 0;
    }
    return end + 1;
}

// Lines wrap at the width `room`; with 0 they don't wrap.
Layout LayOut(const Text& text, float room) {
    Layout layout;
    const std::string& all = text.text;
    layout.sizes.reserve(all.size());
    layout.widths.reserve(all.size());
    std::vector<float> sizes{float(std::max(text.fontSize, 0))};
    Line line;
    auto add = [&](float size, float width) {
        layout.sizes.push_back(size);
        layout.widths.push_back(width);
        line.end = layout.sizes.size();
        line.width += width;
        line.size = std::max(line.size, size);
    };
    auto endLine = [&] {
        if (line.size == 0) line.size = sizes.back();
        layout.lines.push_back(line);
        line = {line.end};
    };
    // Where the line may end: before a word. Words move to the next line as a whole; only one that is longer than
    // a line is split. Rich labels have non-breaking spaces alone, so a line without others may end there, too.
    struct Gap {
        std::size_t end = 0;  // index of the first character after it
        bool isSpace = false;
    } gap, boundGap;
    auto measure = [&](std::size_t begin, std::size_t end) {
        Line part{end};
        for (std::size_t i = begin; i < end; ++i) {
            part.width += layout.widths[i];
            part.size = std::max(part.size, layout.sizes[i]);
        }
        return part;
    };
    auto wrap = [&] {
        const std::size_t begin = layout.lines.empty() ? 0 : layout.lines.back().end;
        const bool isBest = gap.end > begin && (gap.isSpace || gap.end > boundGap.end);
        const Gap& last = isBest ? gap : boundGap;
        if (last.end <= begin) return endLine();
        layout.lines.push_back(measure(begin, last.end));
        if (last.isSpace) layout.lines.back().width -= layout.widths[last.end - 1];  // centres only the words
        line = measure(last.end, layout.sizes.size());
    };
    std::size_t markupEnd = 0;
    for (std::size_t i = 0; i < all.size(); ++i) {
        if (!BeginsCharacter(all[i])) continue;
        if (text.richText && all[i] == '<' && i >= markupEnd)
            markupEnd = i + MarkupAt(std::string_view(all).substr(i), sizes, text.largestSize);
        if (i < markupEnd) {
            add(0, 0);
        } else if (all[i] == '\n') {
            add(0, 0);
            endLine();
        } else {
            const bool isWide = IsWide(all[i]), isSpace = all[i] == ' ',
                       isBound = all.compare(i, 2, "\u00a0") == 0;
            const float size = sizes.back(), width = isWide ? size : size / 2;
            const std::size_t at = layout.sizes.size();
            if (isWide && gap.end != at) gap = {at};
            while (room > 0 && line.width > 0 && line.width + width > room + kSlack && !isSpace && !isBound)
                wrap();
            add(size, width);
            if (isWide || isSpace) gap = {at + 1, isSpace};
            if (isBound) boundGap = {at + 1, true};
        }
    }
    endLine();
    return layout;
}

float HeightOf(const Layout& layout, float lineSpacing) {
    float height = 0;
    for (const Line& line : layout.lines) height += line.size;
    return height * kLineHeight * lineSpacing;
}

}  // namespace

float Text::preferredWidth() const {
    float widest = 0;
    for (const Line& line : LayOut(*this, 0).lines) widest = std::max(widest, line.width);
    return widest;
}

float Text::preferredHeight() const { return HeightOf(LayOut(*this, rect() ? rect()->size().x : 0), lineSpacing); }

void Text::MakeTriangles(std::vector<UiVertex>& triangles) const {
    const Vec2 room = rect()->size(), low = rect()->localMin();
    const Layout layout = LayOut(*this, room.x);
    triangles.reserve(layout.sizes.size() * 6);
    const float column = float(int(alignment) % 3) / 2, row = float(int(alignment) / 3) / 2;
    float top = low.y + room.y - (room.y - HeightOf(layout, lineSpacing)) * row;
    std::size_t i = 0;
    for (const Line& line : layout.lines) {
        const float bottom = top - line.size;  // the lower edge of all its characters
        float left = low.x + (room.x - line.width) * column;
        for (; i < line.end; ++i) {
            const Vec2 at(left, bottom), size(layout.widths[i], layout.sizes[i]);
            for (const Vec2& corner : {Vec2(0, 1), Vec2(1, 1), Vec2(1, 0), Vec2(1, 0), Vec2(0, 0), Vec2(0, 1)}) {
                const Vec2 uv = size.y > 0 ? Vec2(0.25f) + corner / 2.0f : Vec2(0);
                triangles.push_back({Vec3(at + size * corner, 0), Color32(color), uv});
            }
            left += size.x;
        }
        top -= line.size * kLineHeight * lineSpacing;
    }
}

}  // namespace engine
