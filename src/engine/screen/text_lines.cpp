#include "engine/screen/text_lines.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>

#include "engine/services/color_text.h"
#include "engine/services/text.h"
#include "engine/services/unicode.h"

namespace engine {
namespace {

struct ColorName {
    std::string_view name;
    Color32 color;
};
const ColorName kColorNames[] = {
    {"white", {255, 255, 255}}, {"black", {0, 0, 0}},      {"red", {255, 0, 0}},      {"green", {0, 128, 0}},
    {"blue", {0, 0, 255}},      {"yellow", {255, 255, 0}}, {"orange", {255, 165, 0}}, {"grey", {128, 128, 128}},
    {"purple", {128, 0, 128}},  {"cyan", {0, 255, 255}},   {"lime", {0, 255, 0}},     {"brown", {165, 42, 42}},
};

std::optional<Color32> ColorNamed(std::string_view text) {
    while (!text.empty() && (text.front() == '"' || text.front() == '\'')) text.remove_prefix(1);
    while (!text.empty() && (text.back() == '"' || text.back() == '\'')) text.remove_suffix(1);
    if (text.starts_with('#') && text.size() >= 7) {
        const auto color = ParseColor(text.substr(1, text.size() >= 9 ? 8 : 6));
        return color ? std::optional(Color32(*color)) : std::nullopt;
    }
    const auto found = std::ranges::find(kColorNames, ToLower(text), &ColorName::name);
    return found == std::end(kColorNames) ? std::nullopt : std::optional(found->color);
}

// The style that markup has set so far.
struct Markup {
    int bold = 0, italic = 0;
    std::vector<std::optional<Color32>> colors;

    void Read(std::string_view tag) {
        if (tag == "b") ++bold;
        if (tag == "/b") bold = std::max(0, bold - 1);
        if (tag == "i") ++italic;
        if (tag == "/i") italic = std::max(0, italic - 1);
        if (tag.starts_with("color=")) colors.push_back(ColorNamed(tag.substr(6)));
        if (tag == "/color" && !colors.empty()) colors.pop_back();
    }
};

constexpr std::size_t kVertices = 6;  // for each character

constexpr float kSlack = 0.5f;

// Returns whether the triangles after those of the characters, which a modifier has added, have a line there.
bool HasLine(std::span<const UiVertex> added, Vec2 at) {
    for (std::size_t i = 0; i + kVertices <= added.size(); i += kVertices) {
        const Vec3 &left = added[i].position, &right = added[i + 1].position;
        if (left.x <= at.x && at.x <= right.x && std::abs(left.y - at.y) < kSlack) return true;
    }
    return false;
}

}  // namespace

std::vector<TextLine> LinesOf(const Text& text) {
    std::vector<TextLine> lines;
    const auto& triangles = text.triangles();
    const std::string_view all = text.text;
    const auto characters = std::size_t(std::ranges::count_if(all, BeginsCharacter));
    const auto added = std::span(triangles).subspan(std::min(characters * kVertices, triangles.size()));
    Markup markup;
    std::size_t tagEnd = 0;
    bool continues = false;
    for (std::size_t i = 0, character = 0, next; i < all.size(); i = next, ++character) {
        next = i + 1;
        while (next < all.size() && !BeginsCharacter(all[next])) ++next;
        if ((character + 1) * kVertices > triangles.size()) break;
        const UiVertex* corners = &triangles[character * kVertices];
        if (corners[0].uv == Vec2(0)) {  // markup or a line end
            if (all[i] == '<' && i >= tagEnd) {
                tagEnd = std::min(all.find('>', i), all.size() - 1) + 1;
                markup.Read(all.substr(i + 1, tagEnd - i - 2));
            }
            continue;
        }
        const Vec2 upperLeft(corners[0].position), lowerRight(corners[2].position), lowerLeft(corners[4].position);
        const bool leans = upperLeft.x - lowerLeft.x > (upperLeft.y - lowerLeft.y) / 10;
        TextLine::Run run{std::string(all.substr(i, next - i)),
                          upperLeft.y - lowerRight.y,
                          corners[0].color,
                          corners[4].color,
                          markup.bold > 0,
                          markup.italic > 0 || leans,
                          HasLine(added, (lowerLeft + lowerRight) / 2.0f)};
        if (run.color.a == 0) {
            // A picture after letters is an empty part of the line, so that the page doesn't write into it.
            run.text.clear();
            if (continues) lines.push_back({lowerLeft.x, lowerRight.x, lowerLeft.y, {run}});
            continues = false;
            continue;
        }
        if (!markup.colors.empty() && markup.colors.back()) {
            const std::uint8_t alpha = run.color.a;
            run.color = *markup.colors.back();
            run.color.a = std::uint8_t(run.color.a * alpha / 255);
            run.lowerColor = run.color;
        }
        continues = continues && std::abs(lines.back().bottom - lowerRight.y) < kSlack &&
                    std::abs(lines.back().right - lowerLeft.x) < kSlack;
        if (!continues) lines.push_back({lowerLeft.x, lowerLeft.x, lowerLeft.y, {}});
        TextLine& line = lines.back();
        line.right = lowerRight.x;
        if (!line.runs.empty() && line.runs.back().SameStyle(run))
            line.runs.back().text += run.text;
        else
            line.runs.push_back(std::move(run));
        continues = true;
    }
    return lines;
}

}  // namespace engine
