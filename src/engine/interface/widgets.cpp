#include "engine/interface/widgets.h"

#include <algorithm>
#include <cmath>

#include "engine/interface/input.h"
#include "engine/interface/pointer_hits.h"
#include "engine/objects/frame.h"
#include "engine/objects/world.h"
#include "engine/services/unicode.h"

namespace engine {

// ---- buttons and toggles ---------------------------------------------------------------------------------

void Button::Click() {
    if (interactable && ActiveAndEnabled()) onClick();
}
void Button::OnPointer(PointerPhase, const PointerEvent&) {
    if (Interactable(*node())) Click();
}

void Toggle::SetIsOn(bool on) {
    if (on == isOn_) return;
    isOn_ = on;
    onValueChanged(on);
}
void Toggle::OnPointer(PointerPhase, const PointerEvent&) {
    if (interactable && Interactable(*node())) SetIsOn(!isOn_);
}

// ---- input fields ----------------------------------------------------------------------------------------

namespace {

// The field that accepts the typed text.
Ref<InputField>& EditedField() {
    static auto& field = *new Ref<InputField>;
    return field;
}

bool PressedOutside(const Node& node) {
    const auto isOutside = [&](const Touch& press) {
        if (press.phase != TouchPhase::Began) return false;
        const PointerHit hit = TopHitAt(press.position);
        return !hit.object || !hit.object->node()->IsBelow(&node);
    };
    return std::ranges::any_of(Input::Touches(), isOutside);
}

}  // namespace

void InputField::SetText(std::string text) {
    std::size_t end = 0;  // of the last character that fits
    for (std::size_t at = 0, characters = 0; at <= text.size(); ++at) {
        if (at < text.size() && !BeginsCharacter(text[at])) continue;
        if (byteLimit > 0 && at > std::size_t(byteLimit)) break;
        end = at;
        if (characterLimit > 0 && characters++ == std::size_t(characterLimit)) break;
    }
    text.resize(end);
    if (text == text_) return;
    const bool wasEmpty = text_.empty();
    text_ = std::move(text);
    ShowText(wasEmpty);
    onValueChanged(std::string(text_));  // a copy: a listener may call `SetText`
}

void InputField::OnWake() {
    shown_ = object()->GetBelow<Text>(SceneObject::Which::All);
    // A copy of a field in use already shows the text that was copied with it.
    if (shown_ && !text_.empty()) ShowText(shown_->text != text_);
}

void InputField::OnPresence(bool here) {
    if (!here && !keepsEntry) EndEdit();
}

void InputField::ShowText(bool wasEmpty) {
    if (!shown_) return;
    if (wasEmpty) hint_ = shown_->text;
    shown_->text = text_.empty() ? hint_ : text_;
    shown_->isTyped = !text_.empty();
}

// A key opens the field as soon as it goes down: the next letter may follow before it is up.
void InputField::OnPointer(PointerPhase phase, const PointerEvent& event) {
    const bool isKey = event.pointer < PointerEvent::kMouse;
    if (isKey == (phase == PointerPhase::Down) && interactable && Interactable(*node())) BeginEdit();
}

InputField* InputField::Edited() { return EditedField().Get(); }

void InputField::BeginEdit() {
    const Ref<InputField> other = EditedField();
    if (other == this) return;
    if (other) other->EndEdit();
    const auto* raycaster = object()->GetAbove<Raycaster>();
    if (!ActiveAndEnabled() || !raycaster || !raycaster->ActiveAndEnabled()) return;
    EditedField() = this;
    began_ = text_;
}

void InputField::EndEdit() {
    if (EditedField() != this) return;
    EditedField() = nullptr;
    GuardOn(*this, "OnEndEdit", [this] { onEndEdit(std::string(text_)); });
}

void InputField::TakeTyped() {
    const Ref<InputField> field = EditedField();
    if (!field) return;
    const bool ends = PressedOutside(*field->node());
    // The last letters may arrive in the same frame as the tap on "Send".
    GuardOn(*field, "the typed text", [&] { field->Take(Input::TakeTyped()); });
    if (field && ends) field->EndEdit();
}

void InputField::EndEntryIn(const Node& node) {
    InputField* field = Edited();
    if (field && !field->keepsEntry && field->node()->IsBelow(&node)) field->EndEdit();
}

void InputField::Take(const std::string& typed) {
    constexpr char kEscape = '\x1b';
    std::string text = text_;
    for (char c : typed) {
        if (c == '\n' || c == kEscape) {
            SetText(text);
            text = text_;
            EndEdit();  // may empty the field
            if (c == '\n') onSubmit(text);
            return;
        }
        if (c == '\r') {
            began_ = text;
            continue;
        }
        if (c == '\f' || c == '\v') {
            text = c == '\f' ? "" : began_;
            continue;
        }
        if (c != '\b') {
            text += c;
            continue;
        }
        while (!text.empty() && !BeginsCharacter(text.back())) text.pop_back();
        if (!text.empty()) text.pop_back();
    }
    SetText(text);
}

// ---- scroll views ----------------------------------------------------------------------------------------

void ScrollView::OnPresence(bool here) {
    RectNode* rect = node()->AsRect();
    if (!rect) return;
    rect->scroll_ = here ? this : nullptr;
    CanvasTree::Changed(*rect);
}

namespace {
constexpr float kLeastRoom = 0.5f;  // units; a content with less room counts as one that can't move

Vec2 ScaledSize(const RectNode& rect) { return rect.size() * glm::abs(Vec2(rect.localScale())); }
}  // namespace

Vec2 ScrollView::Spare() const { return viewport && content ? ScaledSize(*content) - viewport->size() : Vec2(0); }

// 0 for a content with its anchors and its pivot at the upper left.
Vec2 ScrollView::Start() const {
    const RectNode* parent = content->Parent() ? content->Parent()->AsRect() : nullptr;
    const Vec2 upperLeft(0, 1), pivot = content->pivot();
    const Vec2 anchor = content->anchorMin() + (content->anchorMax() - content->anchorMin()) * pivot;
    return (parent ? parent->size() * (upperLeft - anchor) : Vec2(0)) + ScaledSize(*content) * (pivot - upperLeft);
}

Vec2 ScrollView::scrolled() const {
    if (!content) return {0, 0};
    const Vec2 start = Start(), at = content->anchoredPosition();
    return {start.x - at.x, at.y - start.y};
}
void ScrollView::Place(Vec2 scrolled) {
    if (!content) return;
    content->SetAnchoredPosition(Start() + Vec2(-scrolled.x, scrolled.y));
    place_ = content->anchoredPosition();
}
void ScrollView::ScrollTo(Vec2 scrolled) {
    Place(scrolled);
    kept_ = Share();
    told_ = Vec2(NAN);  // calls the listeners even if the content is back at its old place when the frame ends
}

Vec2 ScrollView::Share() const {
    const Vec2 room = Room(), at = scrolled();
    return {room.x > 0 ? at.x / room.x : 0, room.y > 0 ? at.y / room.y : 0};
}

void ScrollView::SetShare(int axis, float share) {
    StopMovement();
    if (!kept_) kept_ = Share();
    (*kept_)[axis] = share;
    Vec2 at = scrolled();
    at[axis] = share * Room()[axis];
    if (Room()[axis] > 0) Place(at);
}

void ScrollView::KeepPosition() {
    if (!content || !kept_) return;
    if (content->anchoredPosition() != place_) kept_ = Share();  // a script or a finger has just moved the content
    const Vec2 room = Room(), spare = Spare(), now = scrolled();
    Vec2 at = now;
    for (const int axis : {0, 1}) {
        if (!(axis == 0 ? horizontal : vertical)) continue;
        // A content that now fits into the view returns to its start, or keeps its margin there.
        const float kept = (*kept_)[axis], before = room_[axis] > 0 ? kept * room_[axis] : now[axis];
        at[axis] = room[axis] > 0 ? kept * room[axis] : std::clamp(before, std::min(spare[axis], 0.0f), 0.0f);
    }
    room_ = room;
    if (at != now) Place(at);
}

bool ScrollView::CanFollow(Vec2 drag) const {
    const Vec2 room = Room(), before = scrolled(), after = room - before;  // content before and after the viewport
    if (std::abs(drag.x) > std::abs(drag.y))
        return horizontal && room.x > 0 && (drag.x > 0 ? before.x : after.x) > kLeastRoom;
    return vertical && room.y > 0 && (drag.y < 0 ? before.y : after.y) > kLeastRoom;
}

void ScrollView::OnLateTick() {
    if (dragger_)
        MeasureSpeed();
    else if (speed_ != Vec2(0))
        Glide();
    const std::uint64_t layout = CanvasTree::LayoutOf(*node());
    if (layout != 0 && layout == std::exchange(layout_, layout)) return;
    const Vec2 view = viewport ? viewport->size() : Vec2(0);
    if (std::exchange(view_, view) != view) KeepPosition();
    PullBack();
    RememberPosition();
    Vec2 now{horizontalPosition(), verticalPosition()};
    if (now == told_) return;
    told_ = now;
    onValueChanged(now);
}

bool ScrollView::Takes(PointerPhase phase) const {
    return phase == PointerPhase::DragBegin || phase == PointerPhase::Drag || phase == PointerPhase::DragEnd ||
           phase == PointerPhase::Wheel;
}

// The view may be smaller than its canvas would show it, when a script has scaled a part of the panel.
Vec2 ScrollView::InUnits(Vec2 pixels) const {
    constexpr float kSmallest = 0.1f;  // while a panel grows from a point, for example
    const Canvas* canvas = CanvasTree::Above(*node());
    while (canvas && !canvas->StandsAlone()) canvas = CanvasTree::Above(*canvas->node());  // it may be scaled, too
    if (!canvas) return pixels;
    const Vec2 scale(node()->lossyScale() / canvas->node()->lossyScale());
    return pixels / canvas->scaleFactor() / glm::max(glm::abs(scale), kSmallest);
}

void ScrollView::OnPointer(PointerPhase phase, const PointerEvent& event) {
    if (!content) return dragger_.reset();
    if (phase == PointerPhase::Wheel) {
        StopMovement();
        return MoveTo(content->anchoredPosition() + InUnits(event.movement));
    }
    if (dragger_ && dragger_ != event.pointer) return;  // only one finger at a time moves the content
    if (phase == PointerPhase::DragEnd) {
        dragger_.reset();
        if (event.cancelled) return StopMovement();
        // The finger may have lifted early in this frame, which makes its last movement look slow.
        const Vec2 before = speed_;
        MeasureSpeed();
        if (glm::dot(speed_, before) > 0 && glm::length(speed_) < glm::length(before)) speed_ = before;
    } else if (phase == PointerPhase::DragBegin) {
        StopMovement();
        dragger_ = event.pointer;
        // The way before this frame doesn't count as speed: it may have taken long.
        MoveTo(content->anchoredPosition() + InUnits(event.position - event.movement - event.pressedAt));
        Grab(event.position - event.movement);
    } else {
        // Go on from here when a script has scrolled, or when this finger takes over from one that has lifted.
        if (std::exchange(dragger_, event.pointer) != event.pointer || content->anchoredPosition() != draggedTo_)
            Grab(event.position - event.movement);
        MoveTo(contentAt_ + InUnits(event.position - grabbedAt_));
        draggedTo_ = content->anchoredPosition();
    }
}

void ScrollView::Grab(Vec2 pointer) {
    grabbedAt_ = pointer;
    contentAt_ = draggedTo_ = measuredAt_ = content->anchoredPosition();
}

// Follows the speed of the drag within a few hundredths of a second, at any frame rate. When a finger has rested
// before it lifts, the content doesn't glide on.
void ScrollView::MeasureSpeed() {
    const float seconds = float(Clock::UnscaledDelta());
    if (seconds <= 0) return;
    const Vec2 now = (draggedTo_ - std::exchange(measuredAt_, draggedTo_)) / seconds;
    speed_ = glm::mix(now, speed_, std::exp(-seconds / 0.05f));
}

// Moves the content along the enabled axes, within its range.
void ScrollView::MoveTo(Vec2 place) {
    const Vec2 room = Room(), start = Start();
    Vec2 at = content->anchoredPosition();
    if (horizontal && room.x > 0) at.x = std::clamp(place.x, start.x - room.x, start.x);
    if (vertical && room.y > 0) at.y = std::clamp(place.y, start.y, start.y + room.y);
    content->SetAnchoredPosition(at);
}

void ScrollView::PullBack() {
    const Vec2 room = Room(), before = std::exchange(room_, room);
    if (!content) return;
    const Vec2 spare = Spare(), start = Start(), now = scrolled();
    Vec2 at = now;
    for (const int axis : {0, 1}) {
        if (!(axis == 0 ? horizontal : vertical) || room[axis] >= before[axis]) continue;
        at[axis] = std::min(at[axis], room[axis]);
        // A content that isn't anchored at its start may also have shrunk away from there.
        if (start[axis] != 0) at[axis] = std::max(at[axis], std::min(spare[axis], 0.0f));
    }
    if (at != now) Place(at);
}

// While the whole content fits into the view, the position before stays remembered: the view may shrink again.
void ScrollView::RememberPosition() {
    const Vec2 share = Share(), room = Room();
    if (!kept_) kept_ = share;
    for (const int axis : {0, 1})
        if (room[axis] > kLeastRoom) (*kept_)[axis] = share[axis];
    if (content) place_ = content->anchoredPosition();
}

void ScrollView::Glide() {
    constexpr float kKept = 0.135f, kSlowest = 1;  // share of speed left after 1 s; units per second
    if (!viewport || !content || IsHeld(*node())) return StopMovement();  // a finger on the scroll view stops it
    const float seconds = float(Clock::UnscaledDelta());
    const Vec2 before = content->anchoredPosition();
    MoveTo(before + speed_ * seconds);
    speed_ *= std::pow(kKept, seconds);
    if (content->anchoredPosition() == before || glm::length(speed_) < kSlowest) StopMovement();
}

}  // namespace engine
