#include "engine/interface/rect_node.h"

#include "engine/interface/canvas.h"

namespace engine {

RectNode::RectNode() { CanvasTree::Watch(*this); }

Vec2 RectNode::size() const {
    const RectNode* above = parent_ ? parent_->AsRect() : nullptr;
    if (!above || anchorMin_ == anchorMax_) return sizeDelta_;
    return above->size() * (anchorMax_ - anchorMin_) + sizeDelta_;
}

// The parent's share of the size is subtracted first. When it is 0, the new size is exactly `v`, without rounding
// errors, and a text still fits into a rectangle of its own width.
void RectNode::SetSize(Vec2 v) { SetSizeDelta(v - (size() - sizeDelta_)); }

void RectNode::SetLowerLeft(Vec2 v) {
    const Vec2 moved = v - lowerLeft();
    SetSizeDelta(sizeDelta_ - moved);
    SetAnchoredPosition(anchored_ + moved * (Vec2(1) - pivot_));
}

void RectNode::SetUpperRight(Vec2 v) {
    const Vec2 moved = v - upperRight();
    SetSizeDelta(sizeDelta_ + moved);
    SetAnchoredPosition(anchored_ + moved * pivot_);
}

Vec2 RectNode::AnchorPoint() const {
    const RectNode* above = parent_ ? parent_->AsRect() : nullptr;
    if (!above) return Vec2(0);
    const Vec2 at = anchorMin_ + (anchorMax_ - anchorMin_) * pivot_ - above->pivot_;
    return at == Vec2(0) ? at : above->size() * at;
}

Vec3 RectNode::localPosition() const { return Vec3(AnchorPoint() + anchored_, localPosition_.z); }

std::array<Vec3, 4> RectNode::LocalCorners() const {
    Vec2 low = localMin(), high = low + size();
    return {Vec3(low, 0), Vec3(low.x, high.y, 0), Vec3(high, 0), Vec3(high.x, low.y, 0)};
}

std::array<Vec3, 4> RectNode::WorldCorners() const {
    auto corners = LocalCorners();
    for (Vec3& corner : corners) corner = ToWorld(corner);
    return corners;
}

// Finds the point in the world first: scripts may scale a part of a panel to a depth of 0.
std::optional<Vec2> RectNode::LocalPoint(Vec2 screen, const Camera& camera) const {
    const Ray ray = camera.ScreenRay(screen);
    const Vec3 normal = rotation() * kForward;
    const float along = Dot(position() - ray.origin, normal) / Dot(ray.direction, normal);
    if (!std::isfinite(along) || along < 0) return {};
    return Vec2(ToLocal(ray.origin + ray.direction * along));
}

void RectNode::CopyPlace(const Node& from) {
    Node::CopyPlace(from);
    auto& other = static_cast<const RectNode&>(from);
    anchorMin_ = other.anchorMin_;
    anchorMax_ = other.anchorMax_;
    pivot_ = other.pivot_;
    anchored_ = other.anchored_;
    sizeDelta_ = other.sizeDelta_;
}

}  // namespace engine
