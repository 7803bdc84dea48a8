#pragma once
#include <string>

#include "engine/interface/canvas.h"
#include "engine/interface/pointer_events.h"
#include "engine/interface/text.h"

// What players press, drag and write into.
namespace engine {

class Button : public Component, public PointerTarget {
public:
    bool interactable = true;
    DelegateList<> onClick;
    void Click();  // does nothing unless it is active, enabled and interactable

    bool Takes(PointerPhase phase) const override { return phase == PointerPhase::Click; }
    void OnPointer(PointerPhase phase, const PointerEvent& event) override;
};

class Toggle : public Component, public PointerTarget {
public:
    bool interactable = true;
    DelegateList<bool> onValueChanged;
    bool isOn() const { return isOn_; }
    void SetIsOn(bool on);  // tells of a change before it returns

    bool Takes(PointerPhase phase) const override { return phase == PointerPhase::Click; }
    void OnPointer(PointerPhase phase, const PointerEvent& event) override;

private:
    bool isOn_ = false;
};

// A click begins an entry: what is typed goes to the end of the text. It lasts until a line end is typed, a
// pointer goes down elsewhere, or the field is switched off.
class InputField : public Component, public PointerTarget {
public:
    bool interactable = true;
    int characterLimit = 0;  // 0: none
    DelegateList<const std::string&> onValueChanged;
    DelegateList<const std::string&> onEndEdit;
    const std::string& text() const { return text_; }
    void SetText(std::string text);  // tells of a change before it returns
    void BeginEdit();
    void EndEdit();

    bool Takes(PointerPhase phase) const override { return phase == PointerPhase::Click; }
    void OnPointer(PointerPhase phase, const PointerEvent& event) override;
    void OnTick() override;
    void OnDeactivate() override { EndEdit(); }

private:
    std::string text_;
    bool editing_ = false;
};

// The content follows a drag within the room that it has, and glides on when let go, until a finger holds it. When
// it shrinks it is pulled back to its new end. Outside of the viewport nothing of it is hit.
class ScrollView : public Component, public PointerTarget {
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
    void StopMovement() { speed_ = Vec2(0); }
    void OnPresence(bool here) override;
    void OnLateTick() override;

    bool Takes(PointerPhase phase) const override;
    void OnPointer(PointerPhase phase, const PointerEvent& event) override;

private:
    Vec2 Room() const;  // how far the content can move
    void MoveTo(Vec2 place);
    void PullBack();
    Vec2 InUnits(Vec2 pixels) const;
    void Glide();

    Vec2 told_{0, 1}, room_{0};
    std::uint64_t layout_ = 0;  // when it last looked
    Vec2 grabbedAt_{0}, contentAt_{0}, speed_{0};
    std::optional<int> dragger_;  // the finger that holds the content
};

}  // namespace engine
