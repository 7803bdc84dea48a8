#pragma once
#include <array>
#include <optional>

#include "engine/objects/object.h"

namespace engine {

class Camera;
class Canvas;
class CanvasGroup;
class Graphic;
class ScrollView;

// The node of an interface object: a rectangle anchored to its parent's rectangle. The anchors mark a point or an
// area of the parent. The size is that of the area plus `sizeDelta`. The pivot is at the same place in the area as
// in the rectangle, plus the anchored position.
class RectNode final : public Node {
public:
    RectNode();
    RectNode* AsRect() const override { return const_cast<RectNode*>(this); }

    Vec2 anchorMin() const { return anchorMin_; }
    void SetAnchorMin(Vec2 v) { Set(anchorMin_, v); }
    Vec2 anchorMax() const { return anchorMax_; }
    void SetAnchorMax(Vec2 v) { Set(anchorMax_, v); }
    Vec2 pivot() const { return pivot_; }
    void SetPivot(Vec2 v) { Set(pivot_, v); }
    Vec2 anchoredPosition() const { return anchored_; }
    void SetAnchoredPosition(Vec2 v) { Set(anchored_, v); }
    Vec3 anchoredPosition3D() const { return {anchored_.x, anchored_.y, localPosition_.z}; }
    void SetAnchoredPosition3D(Vec3 v) { Place(Vec2(v), v.z); }
    Vec2 sizeDelta() const { return sizeDelta_; }
    void SetSizeDelta(Vec2 v) { Set(sizeDelta_, v); }

    Vec2 size() const;
    void SetSize(Vec2 v);  // keeps the anchors
    // The offsets of the two corners from the anchors. Setting one corner keeps the other in place.
    Vec2 lowerLeft() const { return anchored_ - sizeDelta_ * pivot_; }
    void SetLowerLeft(Vec2 v);
    Vec2 upperRight() const { return anchored_ + sizeDelta_ * (Vec2(1) - pivot_); }
    void SetUpperRight(Vec2 v);

    Vec2 localMin() const { return -size() * pivot_; }  // the lower left corner in its own space
    // The corners: lower left, upper left, upper right, lower right.
    std::array<Vec3, 4> LocalCorners() const;
    std::array<Vec3, 4> WorldCorners() const;
    // Returns the point of the rectangle's plane, in its own space, that the camera shows at this pixel; empty
    // when the camera doesn't see the plane there.
    std::optional<Vec2> LocalPoint(Vec2 screen, const Camera& camera) const;

    Vec3 localPosition() const override;
    void SetLocalPosition(Vec3 v) override { Place(Vec2(v) - AnchorPoint(), v.z); }

protected:
    Node* NewOfSameKind() const override { return new RectNode; }
    void CopyPlace(const Node& from) override;

private:
    friend class Canvas;
    friend class CanvasGroup;
    friend class Graphic;
    friend class ScrollView;
    friend struct CanvasTree;
    friend struct HitList;
    friend struct ElementWalk;
    void Set(Vec2& value, Vec2 v) {
        if (value == v) return;
        value = v;
        Moved();
    }
    void Place(Vec2 anchored, float z) {
        if (anchored_ == anchored && localPosition_.z == z) return;
        anchored_ = anchored;
        localPosition_.z = z;
        Moved();
    }
    Vec2 AnchorPoint() const;  // in the parent's space
    Vec2 anchorMin_{0.5f}, anchorMax_{0.5f}, pivot_{0.5f}, anchored_{0}, sizeDelta_{100};

    // Interface components of this object. `canvas_` is also set while the canvas is disabled, the others only
    // while active.
    Canvas* canvas_ = nullptr;
    CanvasGroup* group_ = nullptr;
    Graphic* graphics_ = nullptr;
    const ScrollView* scroll_ = nullptr;
};

}  // namespace engine
