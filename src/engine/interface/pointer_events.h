#pragma once
#include <memory>

#include "engine/objects/object.h"

// Sends the events of fingers and the mouse to the interface: once in each frame, after the input is read and
// before the ticks.
namespace engine {

class Camera;
class Raycaster;

enum class PointerPhase { Enter, Exit, Down, Up, Click, DragBegin, Drag, DragEnd, Drop, Wheel };

struct PointerEvent : Shared, std::enable_shared_from_this<PointerEvent> {
    static constexpr int kMouse = -1;
    int pointer = kMouse;      // or the id of a finger
    Vec2 position{0};          // pixels from the lower left
    Vec2 movement{0};          // since the last frame. Wheel: how far a finger would drag a list instead
    Vec2 pressedAt{0};         // where the pointer went down
    Ref<Camera> camera;        // of the canvas where the pointer went down; while it is up, of the canvas under it
    Ref<SceneObject> pressed;  // the topmost element where the pointer went down; see `LetGo`
    bool cancelled = false;    // the press, drag or hover was broken off: see `PointerTarget`
};

// A component that receives pointer events:
//
//   class Turner : public engine::Component, public engine::PointerTarget {
//       bool Takes(engine::PointerPhase phase) const override { return phase == engine::PointerPhase::Drag; }
//       void OnPointer(engine::PointerPhase, const engine::PointerEvent& drag) override { Turn(drag.movement.x); }
//   };
//
// A press (Down, Up, Click) goes to the nearest object, at or above the topmost element under the pointer, with a
// component that takes one of these phases. All such components of that object get it. Up goes to the same object,
// wherever the pointer is by then. Click follows if the pointer is still over that object and hasn't dragged
// anything.
//
// A drag begins when the pointer has moved 10 pixels from where it went down. It goes to the nearest object that
// takes drags; if that isn't the pressed object, the press ends at once. When that object is a scroll view, the
// drag begins after 1 % of the screen's width, so that a finger can tap the buttons of a list, and goes to the
// nearest scroll view that can move in its direction. When the pointer is lifted, Drop goes to the nearest object
// under it that takes drops, and then DragEnd to the dragged object.
//
// Wheel goes to the nearest object that takes it when the mouse's wheel turns.
//
// When a component or its raycaster is switched off, or a touch is cancelled, the missing Up and DragEnd are sent
// at once, so that nothing stays pressed. A component that is switched off under a pointer also gets Exit. These
// events are marked as cancelled, and no Click or Drop follows.
class PointerTarget {
public:
    virtual ~PointerTarget() = default;
    virtual bool Takes(PointerPhase phase) const = 0;
    virtual void OnPointer(PointerPhase phase, const PointerEvent& event) = 0;
};

// Returns whether a pointer that went down on the node, or below it, is still down.
bool IsHeld(const Node& node);
// Returns whether the component will still get the Up of a press. A pointer may stay down longer than its press,
// for example when the component was hidden for a moment.
bool IsPressed(Component& taker);
// Ends what players do with the object and everything below it: presses, and typing into a field. A finger on it
// then holds its parent, so that a drag that begins later scrolls the list around it. A drag that has begun goes
// on until the dragged object is switched off. Its `PointerEvent::pressed` is null from then on.
//
// The engine calls it before an object is destroyed. Call it yourself before a part of the interface returns to a
// pool, becomes invisible without being inactive, or shows something else, such as the next row of a list.
// Listeners may destroy the object.
void LetGo(const SceneObject& object);

// Called by the engine itself.
void SendPointerEvents();
void TurnWheel(Vec2 position, float down);  // pixels
void LetGoOfPointers(Component& component);
void LetGoOfPointers(const Raycaster& raycaster);
void ResetPointers();

}  // namespace engine
