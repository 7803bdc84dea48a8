#pragma once
#include <array>

#include "engine/objects/object.h"

namespace engine {

// The place of an interface object: a rectangle anchored to its parent's. Its pivot stands at the point that
// the anchors mark in the parent, moved by the anchored position.
class RectNode : public Node {
public:
    Vec2 anchorMin() const { return anchorMin_; }
    void SetAnchorMin(Vec2 v) { anchorMin_ = v; }
    Vec2 anchorMax() const { return anchorMax_; }
    void SetAnchorMax(Vec2 v) { anchorMax_ = v; }
    Vec2 pivot() const { return pivot_; }
    void SetPivot(Vec2 v) { pivot_ = v; }
    Vec2 anchoredPosition() const { return anchored_; }
    void SetAnchoredPosition(Vec2 v) { anchored_ = v; }
    Vec3 anchoredPosition3D() const { return {anchored_.x, anchored_.y, localPosition_.z}; }
    void SetAnchoredPosition3D(Vec3 v) { anchored_ = {v.x, v.y}, localPosition_.z = v.z; }
    Vec2 sizeDelta() const { return sizeDelta_; }
    void SetSizeDelta(Vec2 v) { sizeDelta_ = v; }

    Vec2 size() const;
    void SetSize(Vec2 v);  // keeps the anchors
    // The edges' distance from the anchors; setting one corner keeps the other.
    Vec2 lowerLeft() const { return anchored_ - sizeDelta_ * pivot_; }
    void SetLowerLeft(Vec2 v);
    Vec2 upperRight() const { return anchored_ + sizeDelta_ * (Vec2(1) - pivot_); }
    void SetUpperRight(Vec2 v);

    Vec2 localMin() const { return -size() * pivot_; }  // the lower left corner in its own space
    // Lower left, upper left, upper right, lower right.
    std::array<Vec3, 4> LocalCorners() const;
    std::array<Vec3, 4> WorldCorners() const;

    Vec3 localPosition() const override;
    void SetLocalPosition(Vec3 v) override;

protected:
    Node* NewOfSameKind() const override { return new RectNode; }
    void CopyPlace(const Node& from) override;

private:
    Vec2 AnchorPoint() const;  // in the parent's space
    Vec2 anchorMin_{0.5f}, anchorMax_{0.5f}, pivot_{0.5f}, anchored_{0}, sizeDelta_{100};
};

}  // namespace engine
