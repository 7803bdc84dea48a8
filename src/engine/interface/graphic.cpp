/*
 * Turns interface elements into coloured, textured triangles and works out picture sizes.
 * `Rebuild` collects the triangles from `MakeTriangles`, passes them through the modifiers and
 * stores the result. Present graphics are linked to their rectangle's node in a list.
 */
#include "engine/interface/graphic.h"

#include "engine/interface/canvas.h"
#include "engine/objects/world.h"

namespace engine {

namespace {
// 0.5 becomes 127.5 and rounds to the even 128. Clamping keeps the value within what a byte can
// hold.
std::uint8_t Byte(float channel) { return std::uint8_t(RoundHalfEven(Clamp01(channel) * 255)); }
}  // namespace
Color32::Color32(const Color& color) : r(Byte(color.r)), g(Byte(color.g)), b(Byte(color.b)), a(Byte(color.a)) {}

void Graphic::OnPresence(bool here) {
    RectNode* place = rect();
    if (!place) return;
    if (here) {
        nextOnNode_ = std::exchange(place->graphics_, this);
    } else {
        // Walks the links themselves, so the first graphic is unlinked like the others; one not in
        // the list changes nothing.
        Graphic** link = &place->graphics_;
        while (*link && *link != this) link = &(*link)->nextOnNode_;
        if (*link) *link = nextOnNode_;
    }
    CanvasTree::Changed(*place);
}

const std::vector<UiVertex>& Graphic::Rebuild() {
    std::vector<UiVertex> made;
    if (rect()) MakeTriangles(made);
    for (auto& modifier : object()->GetAll<MeshModifier>())
        if (modifier && modifier->ActiveAndEnabled())
            GuardOn(*modifier, "ModifyMesh", [&] { modifier->ModifyMesh(made); });
    // Replaced only now, so modifiers still see the previous result in `triangles()`.
    triangles_ = std::move(made);
    ++builds_;
    return triangles_;
}

namespace {
void AddRectangle(std::vector<UiVertex>& triangles, const RectNode& rect, const Color& color, Vec2 uvLow,
                  Vec2 uvHigh) {
    const auto corners = rect.LocalCorners();
    // Same order as the corners: lower left, upper left, upper right, lower right. Indices 0, 1, 2
    // and 2, 3, 0 make the two triangles.
    const Vec2 uvs[] = {uvLow, {uvLow.x, uvHigh.y}, uvHigh, {uvHigh.x, uvLow.y}};
    for (std::size_t corner : {0, 1, 2, 2, 3, 0})
        triangles.push_back({corners[corner], Color32(color), uvs[corner]});
}
}  // namespace

void Graphic::MakeTriangles(std::vector<UiVertex>& triangles) const {
    AddRectangle(triangles, *rect(), color, Vec2(0), Vec2(1));
}
void RawImage::MakeTriangles(std::vector<UiVertex>& triangles) const {
    const Vec2 low(uvRect);
    // A `uvRect` of (0.25, 0, 0.5, 1) shows the texture from (0.25, 0) to (0.75, 1).
    AddRectangle(triangles, *rect(), color, low, low + Vec2(uvRect.z, uvRect.w));
}

void Image::SetNativeSize() {
    if (RectNode* place = rect(); place && sprite) place->SetSize({sprite->width, sprite->height});
}
Vec2 Image::PictureSize() const {
    const Vec2 room = rect()->size();
    if (!(keepsShape || covers) || !sprite || sprite->width <= 0 || sprite->height <= 0) return room;
    const Vec2 picture(sprite->width, sprite->height), scale = room / picture;
    // A 100 x 100 picture in a room of 200 x 100 has scales 2 and 1: `covers` gives 200 x 200,
    // `keepsShape` alone 100 x 100.
    return picture * (covers ? std::max(scale.x, scale.y) : std::min(scale.x, scale.y));
}
void RawImage::SetNativeSize() {
    if (RectNode* place = rect(); place && texture) place->SetSize({texture->width, texture->height});
}

}  // namespace engine
