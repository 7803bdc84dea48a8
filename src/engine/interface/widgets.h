#pragma once
#include <string>

#include "engine/interface/canvas_group.h"
#include "engine/interface/rect_node.h"
#include "engine/show/camera.h"
#include "engine/show/material.h"

// The parts of the interface, as far as logic reads them.
namespace engine {

// The root of an interface. Its rectangle is the screen, measured in units of the reference size.
class Canvas : public Component {
public:
    int sortingOrder = 0;
    bool overrideSorting = false;
    float planeDistance = 100;
    Ref<Camera> camera;
    Vec2 referenceSize{0};  // 0: a unit is a pixel
    float match = 0;        // 0: the width fits the reference, else the height
    float scaleFactor() const;
    Vec2 pixelSize() const;
    void OnWake() override { Fit(); }
    void Fit();  // gives the root rectangle the screen's size
};
class Raycaster : public Component {};

class Graphic : public Component {
public:
    Color color{1, 1, 1, 1};
    std::shared_ptr<Material> material;
    bool raycastTarget = true;
    RectNode* rect() const { return dynamic_cast<RectNode*>(node()); }
};

enum class TextAnchor {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};
// Fixed metrics stand in for fonts: wide characters are as wide as the font size, others half as wide, and a line
// is 1.2 sizes high.
class Text : public Graphic {
public:
    std::string text;
    int fontSize = 14;
    float lineSpacing = 1;
    TextAnchor alignment = TextAnchor::UpperLeft;
    bool richText = true;
    std::shared_ptr<Font> font;
    float preferredWidth() const;   // of the longest line, unwrapped
    float preferredHeight() const;  // wrapped at the rectangle's width
};

class Image : public Graphic {
public:
    std::shared_ptr<Sprite> sprite;
    float fillAmount = 1;
    void SetNativeSize();
};
class RawImage : public Graphic {
public:
    std::shared_ptr<Texture> texture;
    Vec4 uvRect{0, 0, 1, 1};
    void SetNativeSize();
};

class Button : public Component {
public:
    bool interactable = true;
    DelegateList<> onClick;
    void Click();  // does nothing unless it is active, enabled and interactable
};

class Toggle : public Component {
public:
    bool interactable = true;
    DelegateList<bool> onValueChanged;
    bool isOn() const { return isOn_; }
    void SetIsOn(bool on);  // tells of a change before it returns

private:
    bool isOn_ = false;
};

class InputField : public Component {
public:
    bool interactable = true;
    int characterLimit = 0;  // 0: none
    DelegateList<const std::string&> onValueChanged;
    DelegateList<const std::string&> onEndEdit;
    const std::string& text() const { return text_; }
    void SetText(std::string text);  // tells of a change before it returns

private:
    std::string text_;
};

class ScrollView : public Component {
public:
    static constexpr int Order = 1000;  // sees where everything else put the content
    Ref<RectNode> viewport, content;
    bool horizontal = true, vertical = true;
    DelegateList<Vec2> onValueChanged;  // late in the frame in which the content moved

    // 1 is the top, 0 the left; a content that isn't larger than the viewport doesn't move.
    float verticalPosition() const;
    void SetVerticalPosition(float position);
    float horizontalPosition() const;
    void SetHorizontalPosition(float position);
    void StopMovement() {}
    void OnLateTick() override;

private:
    Vec2 Room() const;  // how far the content can move
    Vec2 told_{0, 1};
};

}  // namespace engine
