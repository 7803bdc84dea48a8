#include "engine/interface/rect_node.h"

namespace engine {

Vec2 RectNode::size() const {
    auto* above = dynamic_cast<const RectNode*>(parent_);
    return above ? above->size() * (anchorMax_ - anchorMin_) + sizeDelta_ : sizeDelta_;
}

void RectNode::SetSize(Vec2 v) { sizeDelta_ += v - size(); }

void RectNode::SetLowerLeft(Vec2 v) {
    Vec2 moved = v - lowerLeft();
    sizeDelta_ -= moved;
    anchored_ += moved * (Vec2(1) - pivot_);
}

void RectNode::SetUpperRight(Vec2 v) {
    Vec2 moved = v - upperRight();
    sizeDelta_ += moved;
    anchored_ += moved * pivot_;
}

Vec2 RectNode::AnchorPoint() const {
    auto* above = dynamic_cast<const RectNode*>(parent_);
    if (!above) return Vec2(0);
    Vec2 size = above->size();
    return size * (anchorMin_ + (anchorMax_ - anchorMin_) * pivot_ - above->pivot_);
}

Vec3 RectNode::localPosition() const { return Vec3(AnchorPoint() + anchored_, localPosition_.z); }

void RectNode::SetLocalPosition(Vec3 v) {
    anchored_ = Vec2(v.x, v.y) - AnchorPoint();
    localPosition_.z = v.z;
}

std::array<Vec3, 4> RectNode::LocalCorners() const {
    Vec2 low = localMin(), high = low + size();
    return {Vec3(low, 0), Vec3(low.x, high.y, 0), Vec3(high, 0), Vec3(high.x, low.y, 0)};
}

std::array<Vec3, 4> RectNode::WorldCorners() const {
    auto corners = LocalCorners();
    for (Vec3& corner : corners) corner = ToWorld(corner);
    return corners;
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
