#pragma once
#include <string>

#include "engine/interface/canvas.h"
#include "engine/interface/pointer_events.h"
#include "engine/interface/text.h"

// Controls: buttons, toggles, input fields and scroll views.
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
    void SetIsOn(bool on);  // a change calls `onValueChanged` before this returns

    bool Takes(PointerPhase phase) const override { return phase == PointerPhase::Click; }
    void OnPointer(PointerPhase phase, const PointerEvent& event) override;

private:
    bool isOn_ = false;
};

// A click starts an entry: typed characters are appended to the text. The entry ends when the player types a line
// end or Escape, presses something else, or starts an entry in another field, and when the field disappears.
//
// The first `Text` on the field's object or below it shows the text. While the field is empty, this `Text` shows
// what it showed before, such as "Your name".
class InputField : public Component, public PointerTarget {
public:
    bool interactable = true;
    int characterLimit = 0;   // 0: no limit
    int byteLimit = 0;        // 0: no limit. Chinese characters have three bytes in a message
    bool keepsEntry = false;  // an entry goes on while the field is hidden, for example by a cutscene
    DelegateList<const std::string&> onValueChanged;
    DelegateList<const std::string&> onEndEdit;
    DelegateList<const std::string&> onSubmit;  // after `onEndEdit`, when a line end has ended the entry
    const std::string& text() const { return text_; }
    void SetText(std::string text);  // a change calls `onValueChanged` before this returns
    void BeginEdit();                // does nothing while the field is hidden
    void EndEdit();
    static InputField* Edited();  // the field that accepts the typed text; may be null

    bool Takes(PointerPhase phase) const override {
        return phase == PointerPhase::Down || phase == PointerPhase::Click;
    }
    void OnPointer(PointerPhase phase, const PointerEvent& event) override;
    void OnWake() override;
    void OnPresence(bool here) override;
    // Called by the engine itself.
    static void TakeTyped();
    static void EndEntryIn(const Node& node);

private:
    void Take(const std::string& typed);
    void ShowText(bool wasEmpty);
    std::string text_;
    std::string began_;  // the text with which the latest entry began, and the letters of keys
    Ref<Text> shown_;    // null before it wakes
    std::string hint_;   // what `shown_` says while the field is empty
};

// Marks an effect that ends at the borders of the list around it. Other effects may reach beyond them.
class ListEffect : public Component {};

// The content follows a drag until its edge reaches that of the viewport; its parent must fill the viewport. When
// released it glides on until it slows down or a finger stops it. When the content shrinks, it is pulled back to
// its new end. When the view changes its size, its horizontal and vertical position stay the same. Parts outside
// the viewport don't receive pointers.
class ScrollView : public Component, public PointerTarget {
public:
    static constexpr int Order = 1000;  // late, after other components have moved the content
    Ref<RectNode> viewport, content;
    bool horizontal = true, vertical = true;
    DelegateList<Vec2> onValueChanged;  // horizontal and vertical position; called late in the frame of a change

    // Vertical position: 1 is the top. Horizontal position: 0 is the left. Content that fits into the viewport
    // doesn't move, but takes the position as soon as the view becomes too small for it.
    float verticalPosition() const { return 1 - Share().y; }
    void SetVerticalPosition(float position) { SetShare(1, 1 - position); }
    float horizontalPosition() const { return Share().x; }
    void SetHorizontalPosition(float position) { SetShare(0, position); }
    // Restores the position after the content or the view has changed its size.
    void KeepPosition();
    // Returns how far the content's upper left corner is beyond that of the viewport, to the left and upwards.
    Vec2 scrolled() const;
    void ScrollTo(Vec2 scrolled);     // also beyond the ends
    bool CanFollow(Vec2 drag) const;  // false when the content is at its end in the drag's main direction
    void StopMovement() { speed_ = Vec2(0); }
    void OnPresence(bool here) override;
    void OnLateTick() override;

    bool Takes(PointerPhase phase) const override;
    void OnPointer(PointerPhase phase, const PointerEvent& event) override;

private:
    Vec2 Spare() const;                                       // the content's size beyond that of the viewport
    Vec2 Room() const { return glm::max(Spare(), Vec2(0)); }  // how far the content can move
    Vec2 Start() const;  // anchored position of the content before it is scrolled
    Vec2 Share() const;  // the scrolled share of `Room`; 0 when there is no room
    void SetShare(int axis, float share);
    void Place(Vec2 scrolled);
    void RememberPosition();
    void Grab(Vec2 pointer);
    void MoveTo(Vec2 place);
    void MeasureSpeed();
    void PullBack();
    Vec2 InUnits(Vec2 pixels) const;
    void Glide();

    Vec2 told_{0, 1}, room_{0};
    Vec2 view_{0};                      // size of the view at the last check
    std::optional<Vec2> kept_;          // the `Share` that `KeepPosition` restores
    Vec2 place_{0};                     // anchored position of the content that belongs to `kept_`
    std::uint64_t layout_ = 0;          // `CanvasTree::LayoutOf` at the last check
    Vec2 grabbedAt_{0}, contentAt_{0};  // the pointer, in pixels, and the content when the drag began
    Vec2 draggedTo_{0};                 // where the drag has left the content
    Vec2 measuredAt_{0};                // the same, at the last measurement of `speed_`
    Vec2 speed_{0};
    std::optional<int> dragger_;  // the finger that holds the content
};

}  // namespace engine
