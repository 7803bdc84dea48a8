#pragma once
#include <string>
#include <vector>

#include "engine/interface/rect_node.h"
#include "engine/show/material.h"

// The visible elements of the interface. An element makes its triangles only when `Rebuild` is called.
namespace engine {

struct Color32 {  // the colour format of vertices
    std::uint8_t r = 255, g = 255, b = 255, a = 255;
    Color32() = default;
    Color32(std::uint8_t red, std::uint8_t green, std::uint8_t blue, std::uint8_t alpha = 255)
        : r(red), g(green), b(blue), a(alpha) {}
    explicit Color32(const Color& color);
    bool operator==(const Color32&) const = default;
};

struct UiVertex {
    Vec3 position;  // in the rectangle's own space
    Color32 color;
    Vec2 uv;
};

class Graphic : public Component {
public:
    Color color{1, 1, 1, 1};
    std::shared_ptr<Material> material;
    bool raycastTarget = true;

    RectNode* rect() const { return node()->AsRect(); }

    // Makes the triangles again, three vertices for each, and passes them through the enabled `MeshModifier`s of
    // the object.
    const std::vector<UiVertex>& Rebuild();
    const std::vector<UiVertex>& triangles() const { return triangles_; }  // from the last `Rebuild`
    std::uint32_t builds() const { return builds_; }                       // how often `Rebuild` was called
    // Returns whether a pointer over the rectangle hits the visible shape. `camera` is the canvas's camera and may
    // be null.
    virtual bool TakesHit(Vec2 /*screen*/, const Camera* /*camera*/) const { return true; }

    void OnPresence(bool here) override;

protected:
    // Adds one rectangle: lower left, upper left, upper right, upper right, lower right, lower left.
    virtual void MakeTriangles(std::vector<UiVertex>& triangles) const;

private:
    friend struct HitList;
    friend struct ElementWalk;
    std::vector<UiVertex> triangles_;
    std::uint32_t builds_ = 0;
    Graphic* nextOnNode_ = nullptr;
};

// Changes the triangles of the graphic on its object, in the order of the components:
//
//   class Slant : public engine::MeshModifier {
//       void ModifyMesh(std::vector<engine::UiVertex>& triangles) override {
//           for (auto& vertex : triangles) vertex.position.x += vertex.position.y;
//       }
//   };
class MeshModifier : public Component {
public:
    virtual void ModifyMesh(std::vector<UiVertex>& triangles) = 0;
    void Rebuild() {  // call it after changing the modifier's settings
        if (auto* graphic = Get<Graphic>()) graphic->Rebuild();
    }
};

class Image : public Graphic {
public:
    std::shared_ptr<Sprite> sprite;
    float fillAmount = 1;
    // By default, the picture is stretched to the rectangle.
    bool keepsShape = false;  // fits it into the rectangle instead
    bool covers = false;      // fills the rectangle, which cuts it off at two sides
    bool raised = false;      // without a picture, it looks like the button on which it lies
    void SetNativeSize();
    Vec2 PictureSize() const;  // in the middle of the rectangle; may be larger
};
class RawImage : public Graphic {
public:
    std::shared_ptr<Texture> texture;
    Vec4 uvRect{0, 0, 1, 1};  // x, y, width, height
    void SetNativeSize();

protected:
    void MakeTriangles(std::vector<UiVertex>& triangles) const override;
};

}  // namespace engine
