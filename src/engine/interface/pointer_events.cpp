#include "engine/interface/pointer_events.h"

#include <algorithm>
#include <map>

#include "engine/interface/canvas.h"
#include "engine/interface/input.h"
#include "engine/interface/pointer_hits.h"
#include "engine/objects/world.h"

namespace engine {
namespace {

using Phases = std::initializer_list<PointerPhase>;
constexpr Phases kHover{PointerPhase::Enter, PointerPhase::Exit},
    kPress{PointerPhase::Down, PointerPhase::Up, PointerPhase::Click},
    kDrag{PointerPhase::DragBegin, PointerPhase::Drag, PointerPhase::DragEnd}, kDrop{PointerPhase::Drop};
constexpr float kDragDistance = 10;  // pixels

using Takers = std::vector<Ref<Component>>;

struct Pointer {
    std::shared_ptr<PointerEvent> event = std::make_shared<PointerEvent>();
    Ref<SceneObject> under;  // the topmost element
    Takers hovered, pressed, dragged;
    Ref<SceneObject> presser;  // who carries the pressed ones
    Ref<Raycaster> raycaster;  // of the press
    Vec2 pressedAt{0};
    bool isDown = false, mayClick = false, hasMoved = false;
};

std::map<int, Pointer>& Pointers() {
    static auto& pointers = *new std::map<int, Pointer>;
    return pointers;
}

void Send(Component& taker, PointerPhase phase, const PointerEvent& event) {
    GuardOn(taker, "OnPointer", [&] {
        auto& target = dynamic_cast<PointerTarget&>(taker);
        if (target.Takes(phase)) target.OnPointer(phase, event);
    });
}
// A copy of the list: callbacks may change it. Who was switched off meanwhile has heard the end already.
void Send(Takers takers, PointerPhase phase, const std::shared_ptr<PointerEvent>& event) {
    for (auto& taker : takers)
        if (taker && taker->ActiveAndEnabled()) Send(*taker, phase, *event);
}

Takers TakersOn(const SceneObject& object, Phases phases) {
    Takers takers;
    for (auto& target : object.GetAll<PointerTarget>()) {
        auto* component = dynamic_cast<Component*>(target.Get());
        if (!component->ActiveAndEnabled()) continue;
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
    if (now == p.under) return;
    p.under = now;
    Takers reached;
    for (const Node* n = object ? object->node() : nullptr; n; n = n->Parent())
        for (auto& taker : TakersOn(*n->Owner(), kHover)) reached.push_back(taker);
    const Takers before = std::exchange(p.hovered, reached);
    auto without = [](Takers takers, const Takers& others) {
        std::erase_if(takers, [&](auto& t) { return std::find(others.begin(), others.end(), t) != others.end(); });
        return takers;
    };
    Send(without(before, reached), PointerPhase::Exit, p.event);
    Send(without(reached, before), PointerPhase::Enter, p.event);
}

void Press(Pointer& p, const PointerHit& hit) {
    p.event->pressed = hit.object;
    p.raycaster = hit.raycaster;
    p.pressedAt = p.event->position;
    p.isDown = p.mayClick = true;
    p.hasMoved = false;
    p.pressed = Nearest(hit.object, kPress);
    p.presser = CarrierOf(p.pressed);
    Send(p.pressed, PointerPhase::Down, p.event);
}

// While it lives, the events of the pointer are marked.
class Cancelling {
public:
    explicit Cancelling(const Pointer& p, bool really = true) : event_(p.event), before_(event_->cancelled) {
        event_->cancelled = before_ || really;
    }
    Cancelling(const Cancelling&) = delete;
    ~Cancelling() { event_->cancelled = before_; }

private:
    std::shared_ptr<PointerEvent> event_;
    bool before_;
};

void EndPress(Pointer& p) {
    p.mayClick = false;
    Send(std::exchange(p.pressed, {}), PointerPhase::Up, p.event);
}

void Move(Pointer& p) {
    if (!p.hasMoved && glm::distance(p.event->position, p.pressedAt) >= kDragDistance) {
        p.hasMoved = true;
        p.dragged = Nearest(p.event->pressed.Get(), kDrag);
        if (p.dragged.empty()) return;
        p.mayClick = false;
        if (CarrierOf(p.dragged) != p.presser.Get()) {
            const Cancelling mark(p);
            EndPress(p);
        }
        Send(p.dragged, PointerPhase::DragBegin, p.event);
    }
    if (p.event->movement != Vec2(0)) Send(p.dragged, PointerPhase::Drag, p.event);
}

void Release(Pointer& p, bool cancelled) {
    p.isDown = false;
    const Takers pressed = p.pressed;
    const bool clicks = !cancelled && p.mayClick && CarrierOf(Nearest(p.under.Get(), kPress)) == p.presser.Get();
    EndPress(p);
    if (clicks && p.raycaster && p.raycaster->ActiveAndEnabled()) Send(pressed, PointerPhase::Click, p.event);
    if (!p.dragged.empty() && !cancelled) Send(Nearest(p.under.Get(), kDrop), PointerPhase::Drop, p.event);
    Send(std::exchange(p.dragged, {}), PointerPhase::DragEnd, p.event);
    p.event->pressed = nullptr;
}

struct Sample {
    Vec2 position, movement;
    bool wentDown, wentUp, cancelled;
};
void Follow(Pointer& p, int id, const Sample& sample) {
    p.event->pointer = id;
    p.event->position = sample.position;
    p.event->movement = sample.movement;
    const PointerHit hit = TopHitAt(sample.position);
    if (!p.isDown) p.event->camera = hit.camera;
    if (!sample.cancelled) Hover(p, hit.object);
    if (sample.wentDown)
        Press(p, hit);
    else if (p.isDown && !sample.cancelled)
        Move(p);
    if (!sample.wentUp || !p.isDown) return;
    const Cancelling mark(p, sample.cancelled);
    Release(p, sample.cancelled);
}

// True when it was among them.
bool Take(Takers& takers, const Component& component) {
    return std::erase_if(takers, [&](auto& taker) { return taker == &component; }) > 0;
}

}  // namespace

void SendPointerEvents() {
    auto& pointers = Pointers();
    for (const Touch& touch : std::vector(Input::Touches())) {
        const bool cancelled = touch.phase == TouchPhase::Canceled;
        const bool over = cancelled || touch.phase == TouchPhase::Ended;
        Pointer& p = pointers[touch.finger];
        Follow(p, touch.finger,
               {touch.position, touch.movement, touch.phase == TouchPhase::Began, over, cancelled});
        if (!over) continue;
        Hover(p, nullptr);
        pointers.erase(touch.finger);
    }
    if (const Mouse& mouse = Input::TheMouse(); mouse.isThere)
        Follow(pointers[PointerEvent::kMouse], PointerEvent::kMouse,
               {mouse.position, mouse.movement, mouse.wentDown, mouse.wentUp, false});
}

void LetGoOfPointers(Component& component) {
    for (auto& [id, p] : Pointers()) {
        const Cancelling mark(p);
        if (Take(p.pressed, component)) {
            p.mayClick = p.mayClick && !p.pressed.empty();
            Send(component, PointerPhase::Up, *p.event);
        }
        if (Take(p.dragged, component)) Send(component, PointerPhase::DragEnd, *p.event);
        if (Take(p.hovered, component)) {
            p.under = nullptr;  // looked at anew: it may come back
            Send(component, PointerPhase::Exit, *p.event);
        }
    }
}

void LetGoOfPointers(const Raycaster& raycaster) {
    for (auto& [id, p] : Pointers()) {
        if (!p.isDown || !(p.raycaster == &raycaster)) continue;
        const Cancelling mark(p);
        EndPress(p);
        Send(std::exchange(p.dragged, {}), PointerPhase::DragEnd, p.event);
        p.event->pressed = nullptr;  // nothing more begins here
    }
}

void ResetPointers() { Pointers().clear(); }

}  // namespace engine
