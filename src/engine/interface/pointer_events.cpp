/*
 * Turns touches, shortcut keys and the mouse into pointer events for the components of the
 * interface. For each pointer, `Follow` finds the topmost element, updates the hover and then
 * presses, moves or releases. The state of a pointer is kept between frames in a map by id, with
 * lists of the components that must still get the end of a press, drag or hover. Callbacks may
 * destroy objects or switch components off and so lead back into this code, which is why these
 * lists are changed before an event is sent.
 */
#include "engine/interface/pointer_events.h"

#include <algorithm>
#include <map>

#include "engine/interface/canvas.h"
#include "engine/interface/input.h"
#include "engine/interface/pointer_hits.h"
#include "engine/interface/shortcut.h"
#include "engine/interface/widgets.h"
#include "engine/objects/world.h"
#include "engine/services/device.h"

namespace engine {
namespace {

using Phases = std::initializer_list<PointerPhase>;
constexpr Phases kHover{PointerPhase::Enter, PointerPhase::Exit},
    kPress{PointerPhase::Down, PointerPhase::Up, PointerPhase::Click},
    kDrag{PointerPhase::DragBegin, PointerPhase::Drag, PointerPhase::DragEnd}, kDrop{PointerPhase::Drop};
constexpr float kDragDistance = 10;         // pixels
constexpr float kListDragDistance = 0.01f;  // of the screen's width

using Takers = std::vector<Ref<Component>>;

struct Pointer {
    std::shared_ptr<PointerEvent> event = std::make_shared<PointerEvent>();
    Ref<SceneObject> under;  // the topmost element under the pointer
    Takers hovered, pressed, dragged;
    Ref<SceneObject> presser;  // the object that has the pressed components
    Ref<SceneObject> held;     // where a drag begins: the pressed element, or a parent of it (`LetGo`)
    Ref<Raycaster> raycaster;  // the raycaster that hit the pressed element
    // `hasMoved` is set once the drag distance is passed, even if nothing takes the drag;
    // `hasDragged` only if something does. A long move on a button that isn't inside anything
    // draggable can therefore still click.
    bool isDown = false, hasMoved = false, hasDragged = false;
};

std::map<int, Pointer>& Pointers() {
    static auto& pointers = *new std::map<int, Pointer>;
    return pointers;
}

void Send(Component& taker, PointerPhase phase, const PointerEvent& event) {
    GuardOn(taker, "OnPointer", [&] {
        auto& target = dynamic_cast<PointerTarget&>(taker);
        // Takers are gathered for a group of phases, so the single phase is checked here: a
        // component that takes only Click is in `pressed`, but gets no Down.
        if (target.Takes(phase)) target.OnPointer(phase, event);
    });
}
bool Has(const Takers& takers, const Ref<Component>& taker) {
    return std::find(takers.begin(), takers.end(), taker) != takers.end();
}
// Removes the component from the list. Returns whether it was there.
bool Take(Takers& takers, const Ref<Component>& taker) { return std::erase(takers, taker) > 0; }

// A component is in `list` exactly while its press, drag or hover lasts. An earlier callback may switch off a
// later component, and `LetGoOfPointers` then sends the end of the action to the components in the list.
void Begin(Takers& list, const Takers& takers, PointerPhase phase, const Pointer& p) {
    for (const auto& taker : takers) {
        // A Down handler may switch off the raycaster of the press; the remaining components then
        // get nothing. Enter is exempt because `raycaster` belongs to the press, not to the hover.
        if (phase != PointerPhase::Enter && !(p.raycaster && p.raycaster->ActiveAndEnabled())) return;
        if (!taker || !taker->ActiveAndEnabled() || Has(list, taker)) continue;
        // Listed before the callback runs, so that a component that switches itself off in it
        // still gets the matching end.
        list.push_back(taker);
        Send(*taker, phase, *p.event);
    }
}
void End(Takers& list, const Takers& takers, PointerPhase phase, const Pointer& p) {
    // The entry is removed first, so the end is sent once even if the callback leads here again.
    // Unlike Click and Drop, it also goes to inactive components.
    for (const auto& taker : takers)
        if (Take(list, taker) && taker) Send(*taker, phase, *p.event);
}
void End(Takers& list, PointerPhase phase, const Pointer& p) { End(list, Takers(list), phase, p); }

void Send(const Takers& takers, PointerPhase phase, const Pointer& p) {
    for (const auto& taker : takers)
        if (taker && taker->ActiveAndEnabled()) Send(*taker, phase, *p.event);
}

Takers TakersOn(const SceneObject& object, Phases phases) {
    Takers takers;
    for (auto& target : object.GetAll<PointerTarget>()) {
        auto* component = dynamic_cast<Component*>(target.Get());
        // Inactive components are left out, so a press on a button that is switched off goes on to
        // a parent that takes one.
        if (!component || !component->ActiveAndEnabled()) continue;
        GuardOn(*component, "Takes", [&] {
            if (std::any_of(phases.begin(), phases.end(),
                            [&](PointerPhase phase) { return target->Takes(phase); }))
                takers.push_back(component);
        });
    }
    return takers;
}
Takers Nearest(const SceneObject* object, Phases phases) {
    for (const Node* n = object ? object->node() : nullptr; n; n = n->Parent())
        if (Takers takers = TakersOn(*n->Owner(), phases); !takers.empty()) return takers;
    return {};
}
SceneObject* CarrierOf(const Takers& takers) {
    return takers.empty() || !takers.front() ? nullptr : takers.front()->object();
}

void Hover(Pointer& p, SceneObject* object) {
    const Ref<SceneObject> now = object;
    // When the element is destroyed, `under` becomes null and equals an empty place, yet parents
    // may still be in `hovered` and need their Exit; hence the second test.
    if (now == p.under && (object || p.hovered.empty())) return;
    p.under = now;
    Takers reached;
    for (const Node* n = object ? object->node() : nullptr; n; n = n->Parent())
        for (auto& taker : TakersOn(*n->Owner(), kHover)) reached.push_back(taker);
    Takers left = p.hovered;
    // Between two buttons of one panel, the panel is in both lists, so only the buttons get Exit
    // and Enter.
    std::erase_if(left, [&](auto& taker) { return Has(reached, taker); });
    End(p.hovered, left, PointerPhase::Exit, p);
    Begin(p.hovered, reached, PointerPhase::Enter, p);
    std::erase_if(reached, [&](auto& taker) { return !Has(p.hovered, taker); });
    p.hovered = std::move(reached);  // ordered from the innermost object outwards
}

void Press(Pointer& p, const PointerHit& hit) {
    p.event->pressed = p.held = hit.object;
    p.raycaster = hit.raycaster;
    p.event->pressedAt = p.event->position;
    p.isDown = true;
    p.hasMoved = p.hasDragged = false;
    const Takers takers = Nearest(hit.object, kPress);
    p.presser = CarrierOf(takers);
    Begin(p.pressed, takers, PointerPhase::Down, p);
}

// While this object exists, the pointer's events are marked as cancelled.
class Cancelling {
public:
    explicit Cancelling(const Pointer& p, bool really = true) : event_(p.event), before_(event_->cancelled) {
        // An inner mark can't clear that of an outer one. The shared pointer keeps the event alive
        // even if a callback removes the pointer.
        event_->cancelled = before_ || really;
    }
    Cancelling(const Cancelling&) = delete;
    ~Cancelling() { event_->cancelled = before_; }

private:
    std::shared_ptr<PointerEvent> event_;
    bool before_;
};

void CancelPress(Pointer& p) {
    const Cancelling mark(p);
    End(p.pressed, PointerPhase::Up, p);
}

ScrollView* ListIn(const Takers& takers) {
    for (const auto& taker : takers)
        if (auto* list = dynamic_cast<ScrollView*>(taker.Get())) return list;
    return nullptr;
}

// `nearest` contains a scroll view. Returns the components of the nearest one that can move in the drag's
// direction: a page may contain lists that move the other way. If there is none, returns `nearest`.
Takers ListFor(Vec2 drag, const Takers& nearest) {
    for (const Node* n = ListIn(nearest)->node(); n; n = n->Parent())
        if (n->Get<ScrollView>()) {
            Takers takers = TakersOn(*n->Owner(), kDrag);
            const ScrollView* list = ListIn(takers);
            if (list && list->CanFollow(drag)) return takers;
        }
    return nearest;
}

void Move(Pointer& p) {
    const Vec2 moved = p.event->position - p.event->pressedAt;
    if (!p.hasMoved && glm::length(moved) >= kDragDistance) {
        Takers takers = Nearest(p.held.Get(), kDrag);
        if (ListIn(takers)) {
            // On a screen 2000 pixels wide, a list needs about 20 pixels; on one 800 wide, the 10
            // from above decide. `hasMoved` is still false here, so the next frame tests again.
            if (glm::length(moved) < kListDragDistance * float(Device().screenWidth)) return;
            takers = ListFor(moved, takers);
        }
        p.hasMoved = true;
        if (takers.empty()) return;
        p.hasDragged = true;
        // A slider that takes both presses and drags keeps its press, though no Click follows; a
        // button in a list loses its press when the list begins to scroll.
        if (CarrierOf(takers) != p.presser.Get()) CancelPress(p);
        Begin(p.dragged, takers, PointerPhase::DragBegin, p);
    }
    if (p.event->movement == Vec2(0)) return;
    for (const auto& taker : Takers(p.dragged))
        if (taker && Has(p.dragged, taker)) Send(*taker, PointerPhase::Drag, *p.event);
}

void Release(Pointer& p, bool cancelled) {
    p.isDown = false;
    // Copied because `End` empties the list before Click is sent. A press that was broken off has
    // already left the list, so it gets no Click. `clicks` is also decided before Up, whose
    // handler may change what is under the pointer.
    const Takers pressed = p.pressed;
    const bool clicks =
        !cancelled && !p.hasDragged && CarrierOf(Nearest(p.under.Get(), kPress)) == p.presser.Get();
    End(p.pressed, PointerPhase::Up, p);
    if (clicks && p.raycaster && p.raycaster->ActiveAndEnabled()) Send(pressed, PointerPhase::Click, p);
    if (!p.dragged.empty() && !cancelled) Send(Nearest(p.under.Get(), kDrop), PointerPhase::Drop, p);
    End(p.dragged, PointerPhase::DragEnd, p);
    p.event->pressed = nullptr;
}

void Follow(const Touch& touch) {
    Pointer& p = Pointers()[touch.finger];
    const bool cancelled = touch.phase == TouchPhase::Canceled;
    Input::PointAt(touch.position);
    p.event->pointer = touch.finger;
    p.event->position = touch.position;
    p.event->movement = touch.movement;
    const PointerHit hit = TopHitAt(touch.position);
    const Ref<SceneObject> element = hit.object;
    if (!p.isDown) p.event->camera = hit.camera;
    if (!cancelled) Hover(p, hit.object);
    if (touch.phase == TouchPhase::Began)
        Press(p, element ? hit : TopHitAt(touch.position));  // an Enter handler may have destroyed the element
    else if (p.isDown && !cancelled)
        Move(p);
    if (!IsOver(touch.phase) || !p.isDown) return;
    const Cancelling mark(p, cancelled);
    Release(p, cancelled);
}

}  // namespace

static void FollowFinger(const Touch& touch) {
    Follow(touch);
    if (!IsOver(touch.phase)) return;
    // Sends Exit, since a lifted finger is over nothing. Erasing the entry lets the same id begin
    // afresh, even in this frame when `Touches` has the finger twice.
    Hover(Pointers()[touch.finger], nullptr);
    Pointers().erase(touch.finger);
}

// Keys have numbers below that of the mouse.
static int FingerOf(Key key) { return PointerEvent::kMouse - 1 - int(key); }

// The button may have moved since the key went down, for example while its panel pops up.
static void FollowKey(const Input::KeyChange& change) {
    const int finger = FingerOf(change.key);
    std::optional<Vec2> at = PlaceOfShortcut(change.key);
    // A key that went down without a shortcut has no pointer, so its release is ignored. If the
    // shortcut has vanished since, the last position is used, so that the press still ends.
    if (change.phase != TouchPhase::Began) {
        const auto held = Pointers().find(finger);
        if (held == Pointers().end()) return;
        if (!at) at = held->second.event->position;
    }
    if (at) FollowFinger({finger, change.phase, *at, Vec2()});
}

bool Presses(Key key) { return Pointers().contains(FingerOf(key)); }

void SendPointerEvents() {
    for (const Touch& touch : std::vector(Input::Touches())) FollowFinger(touch);
    for (const Input::KeyChange& change : Input::KeyChanges()) FollowKey(change);
    if (const std::optional<Touch> mouse = Input::TheMouse()) Follow(*mouse);
    Input::PointAt({});
}

void TurnWheel(Vec2 position, float down) {
    const PointerHit hit = TopHitAt(position);
    const auto event = std::make_shared<PointerEvent>();
    event->position = position;
    event->movement = {0, down};
    event->camera = hit.camera;
    for (const auto& taker : Nearest(hit.object, {PointerPhase::Wheel}))
        if (taker) Send(*taker, PointerPhase::Wheel, *event);
}

static bool Holds(const Pointer& p, const Node& node) {
    // Uses `held` rather than the event's `pressed`, so after `LetGo` the parent counts as held.
    return p.isDown && p.held && p.held->node()->IsBelow(&node);
}
bool IsHeld(const Node& node) {
    return std::ranges::any_of(Pointers(), [&](const auto& entry) { return Holds(entry.second, node); });
}

bool IsPressed(Component& taker) {
    return std::ranges::any_of(Pointers(), [&](const auto& entry) { return Has(entry.second.pressed, &taker); });
}

void LetGoOfPointers(Component& component) {
    for (auto& [id, p] : Pointers()) {
        const Cancelling mark(p);
        if (Take(p.pressed, &component)) Send(component, PointerPhase::Up, *p.event);
        if (Take(p.dragged, &component)) Send(component, PointerPhase::DragEnd, *p.event);
        if (Take(p.hovered, &component)) {
            p.under = nullptr;  // makes `Hover` search again, in case the component is enabled again
            Send(component, PointerPhase::Exit, *p.event);
        }
    }
}

void LetGoOfPointers(const Raycaster& raycaster) {
    for (auto& [id, p] : Pointers()) {
        if (!p.isDown || !(p.raycaster == &raycaster)) continue;
        const Cancelling mark(p);
        End(p.pressed, PointerPhase::Up, p);
        End(p.dragged, PointerPhase::DragEnd, p);
        p.held = nullptr;  // so that no drag begins on the element
    }
}

void LetGo(const SceneObject& object) {
    const Node &node = *object.node(), *around = node.Parent();
    for (auto& [id, p] : Pointers()) {
        if (!Holds(p, node)) continue;
        // Example: a finger is on the icon of a button. If the icon goes, `held` becomes the
        // button, whose press goes on because `presser` isn't below the icon. If the button goes,
        // its press is cancelled, but a later drag can still scroll the list around it.
        p.held = around ? around->Owner() : nullptr;
        p.event->pressed = nullptr;
        // `Begin` starts no drag without an active raycaster, so one that goes with the object is
        // replaced by one above.
        if (p.raycaster && p.raycaster->node()->IsBelow(&node)) p.raycaster = object.GetAbove<Raycaster>(true);
    }
    // A second loop, so that callbacks run only after `held` has been moved for all pointers.
    for (auto& [id, p] : Pointers())
        if (p.presser && p.presser->node()->IsBelow(&node)) CancelPress(p);
    InputField::EndEntryIn(node);
}

// Sends no Up, DragEnd or Exit.
void ResetPointers() { Pointers().clear(); }

}  // namespace engine
