/*
 * Changes an element's triangles before they are drawn, or decides where it takes touches. The
 * modifiers get the vertex list in ModifyMesh: the gradient recolours it, the slant shifts it, and
 * the path replaces it with copies of the element's picture. New settings show only after a
 * rebuild, which SetPath requests itself. The polygon element stands apart and only tests hits.
 */
#include "ui/widgets/mesh_effects.h"

#include <algorithm>
#include <cmath>

#include "engine/services/log.h"

using engine::Color32;
using engine::UiVertex;
using engine::Vec2;

// ---- UIGradient

namespace {
Color32 Blend(const Color32& from, const Color32& to, float t) {
    // Worked out in int, so a falling channel is fine: 200 to 100 at 0.25 gives 175. Fractions are
    // cut off.
    const auto channel = [t](int a, int b) { return std::uint8_t(engine::TruncToInt(a + (b - a) * t)); };
    return {channel(from.r, to.r), channel(from.g, to.g), channel(from.b, to.b), channel(from.a, to.a)};
}
}  // namespace

void UIGradient::ModifyMesh(std::vector<UiVertex>& triangles) {
    ApplyGradient(triangles, 0, int(triangles.size()));
}

void UIGradient::ApplyGradient(std::vector<UiVertex>& vertexList, int start, int end) const {
    if (vertexList.empty()) return;
    const int count = int(vertexList.size());
    // Both ends are held inside the list. A reversed range leaves first at or after last, and the
    // loops, which compare with <, then do nothing.
    const auto first = vertexList.begin() + std::clamp(start, 0, count - 1);
    const auto last = vertexList.begin() + std::clamp(end, 0, count);
    float bottom = vertexList.front().position.y, top = bottom;
    for (auto vertex = first; vertex < last; ++vertex) {
        bottom = std::min(bottom, vertex->position.y);
        top = std::max(top, vertex->position.y);
    }
    const float height = top - bottom;
    for (auto vertex = first; vertex < last; ++vertex) {
        // A flat range has no height to divide by and gets bottomColor throughout. Between heights
        // 10 and 30, a vertex at 20 gets an even mix.
        const float t = height > 0 ? engine::Clamp01((vertex->position.y - bottom) / height) : 0;
        vertex->color = Blend(bottomColor, topColor, t);
    }
}

// ---- VRN_UISlant

void VRN_UISlant::ModifyMesh(std::vector<UiVertex>& triangles) {
    // Vertices at height 0 stay in place, and those below it move the opposite way.
    for (UiVertex& vertex : triangles) vertex.position.x += vertex.position.y * Ratio;
}

// ---- MapPath

void MapPath::SetPath(Path path) {
    PointList = std::move(path);
    Rebuild();
}

void MapPath::AddPointVertex(Vec2 p, float r, const std::vector<UiVertex>& pointv, std::vector<UiVertex>& allv) {
    if (pointv.size() < 6) return;  // the element has no picture to copy
    // Two triangles. Corner i keeps the texture position of vertex i, so this order matters.
    const Vec2 corners[] = {{-r, -r}, {-r, r}, {r, r}, {r, r}, {r, -r}, {-r, -r}};
    for (std::size_t i = 0; i < std::size(corners); ++i)
        allv.emplace_back(pointv[i]).position = engine::Vec3(p + corners[i], 0);
}

void MapPath::ModifyMesh(std::vector<UiVertex>& triangles) {
    constexpr float kSmallestGap = 5, kSmallestDot = 0.0001f;
    const float point = PointSize / 2, dot = point * MiddleRatio;
    const float gap = std::max({kSmallestGap, dot, MaxGap});
    // Collected apart, because the element's own triangles remain the pattern for each copy until
    // the end.
    std::vector<UiVertex> route;
    for (std::size_t i = 0; i < PointList.size(); ++i) {
        AddPointVertex(PointList[i], point, triangles, route);
        if (dot <= kSmallestDot || i + 1 == PointList.size()) continue;
        const Vec2 way = PointList[i + 1] - PointList[i];
        const float gaps = glm::length(way) / gap;
        // An infinite count would keep the loop below running forever.
        if (!std::isfinite(gaps)) continue;
        // With a length of 100 and a gap of 30, gaps is 3.33 and rest 0.33. That gives four dots,
        // at about 7.7, 30.8, 53.8 and 76.9.
        const float rest = gaps - std::floor(gaps);
        for (int dots = 0; float(dots) < gaps; ++dots)
            AddPointVertex(PointList[i] + way * ((rest + float(dots)) / (gaps + 1)), dot, triangles, route);
    }
    triangles = std::move(route);
}

// ---- VRN_UIPolygonElement

bool VRN_UIPolygonElement::TakesHit(Vec2 screen, const engine::Camera* camera) const {
    if (!camera) {
        engine::LogWarning("VRN_UIPolygonElement need the canvas render mode is camera!");
        return false;
    }
    const auto at = rect()->LocalPoint(screen, *camera);
    if (!at) return false;
    bool inside = false;  // flips for each side of the polygon to the right of the point
    for (std::size_t i = 0, before = polygon.size() - 1; i < polygon.size(); before = i++) {
        const Vec2 a = polygon[i], b = polygon[before];
        // The first test passes only if the side's ends lie on different sides of the point's
        // height, so the division is never by zero. In a square from 0 to 10, the point (5, 5) has
        // one side to its right: one flip, inside.
        if ((a.y > at->y) != (b.y > at->y) && at->x < a.x + (b.x - a.x) * (at->y - a.y) / (b.y - a.y))
            inside = !inside;
    }
    return inside;
}
