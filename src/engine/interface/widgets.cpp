#include "engine/interface/widgets.h"

#include <algorithm>

#include "engine/services/device.h"

namespace engine {

Vec2 Canvas::pixelSize() const { return {Device().screenWidth, Device().screenHeight}; }
float Canvas::scaleFactor() const {
    float reference = match != 0 ? referenceSize.y : referenceSize.x;
    if (reference <= 0) return 1;
    return (match != 0 ? pixelSize().y : pixelSize().x) / reference;
}
void Canvas::Fit() {
    if (auto* rect = dynamic_cast<RectNode*>(node()); rect && !dynamic_cast<RectNode*>(rect->Parent()))
        rect->SetSizeDelta(pixelSize() / scaleFactor());
}

namespace {

// Calls `fn(width)` for each visible character, in font sizes; -1 for a line's end.
template <class F>
void EachWidth(const std::string& text, bool richText, F&& fn) {
    for (std::size_t i = 0; i < text.size(); ++i) {
        auto byte = static_cast<unsigned char>(text[i]);
        if (richText && byte == '<')
            if (auto end = text.find('>', i); end != text.npos) {
                i = end;
                continue;
            }
        if (byte == '\n')
            fn(-1.0f);
        else if (byte < 0x80 || (byte >= 0xc0 && byte < 0xe2))
            fn(0.5f);
        else if (byte >= 0xe2)
            fn(1.0f);  // 3 and 4 bytes: ideographs, signs
    }
}

}  // namespace

float Text::preferredWidth() const {
    float widest = 0, line = 0;
    EachWidth(text, richText, [&](float width) {
        line = width < 0 ? 0 : line + width;
        widest = std::max(widest, line);
    });
    return widest * float(fontSize);
}

float Text::preferredHeight() const {
    RectNode* place = rect();
    float room = place ? place->size().x / float(std::max(fontSize, 1)) : 0;
    float line = 0;
    int lines = 1;
    EachWidth(text, richText, [&](float width) {
        bool wraps = room > 0 && line > 0 && line + width > room;
        if (width < 0 || wraps) ++lines, line = 0;
        line += std::max(width, 0.0f);
    });
    return float(lines) * 1.2f * lineSpacing * float(fontSize);
}

void Image::SetNativeSize() {
    if (RectNode* place = rect(); place && sprite) place->SetSize({sprite->width, sprite->height});
}
void RawImage::SetNativeSize() {
    if (RectNode* place = rect(); place && texture) place->SetSize({texture->width, texture->height});
}

void Button::Click() {
    if (interactable && ActiveAndEnabled()) onClick();
}

void Toggle::SetIsOn(bool on) {
    if (on == isOn_) return;
    isOn_ = on;
    onValueChanged(on);
}

void InputField::SetText(std::string text) {
    if (characterLimit > 0) {  // in characters, not bytes
        std::size_t end = 0;
        for (int left = characterLimit; end < text.size(); ++end)
            if ((text[end] & 0xc0) != 0x80 && left-- == 0) break;
        text.resize(end);
    }
    if (text == text_) return;
    text_ = std::move(text);
    onValueChanged(std::string(text_));  // a listener may set it again
}

Vec2 ScrollView::Room() const {
    if (!viewport || !content) return {0, 0};
    return glm::max(content->size() - viewport->size(), Vec2(0));
}
float ScrollView::verticalPosition() const {
    float room = Room().y;
    return room > 0 ? 1 - content->anchoredPosition().y / room : 1;
}
void ScrollView::SetVerticalPosition(float position) {
    if (float room = Room().y; room > 0)
        content->SetAnchoredPosition({content->anchoredPosition().x, (1 - position) * room});
}
float ScrollView::horizontalPosition() const {
    float room = Room().x;
    return room > 0 ? -content->anchoredPosition().x / room : 0;
}
void ScrollView::SetHorizontalPosition(float position) {
    if (float room = Room().x; room > 0)
        content->SetAnchoredPosition({-position * room, content->anchoredPosition().y});
}
void ScrollView::OnLateTick() {
    Vec2 now{horizontalPosition(), verticalPosition()};
    if (now == told_) return;
    told_ = now;
    onValueChanged(now);
}

}  // namespace engine
