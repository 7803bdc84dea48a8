#pragma once
#include <memory>

#include "engine/objects/object.h"

// Sends the events of fingers and the mouse to the interface: once in each frame, after the input is read and
// before the ticks.
namespace engine {

class Camera;
class Raycaster;

enum class PointerPhase { Enter, Exit, Down, Up, Click, DragBegin, Drag, DragEnd, Drop };

struct PointerEvent : Shared, std::enable_shared_from_this<PointerEvent> {
    static constexpr int kMouse = -1;
    int pointer = kMouse;      // or the id of a finger
    Vec2 position{0};          // pixels from the lower left
    Vec2 movement{0};          // since the last frame
    Vec2 pressedAt{0};         // where the pointer went down
    Ref<Camera> camera;        // of the canvas where the pointer went down; while it is up, of the canvas under it
    Ref<SceneObject> pressed;  // the topmost element where the pointer went down; see `HoldAround`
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
// When the object under a finger is pooled, destroyed or reused for something else, its press ends, and the finger
// holds its parent: a drag that begins later scrolls the list around it. A drag that has begun goes on until the
// dragged object is switched off. Its `PointerEvent::pressed` is null from then on, because the object may show
// another item.
//
// Call `HoldAround` before the change. It calls no listeners, because they might destroy the object. The press
// ends when the object is switched off. If it stays active, call `EndPresses`, too.
void HoldAround(const SceneObject& object);
void EndPresses(const SceneObject& object);

// Called by the engine itself.
void SendPointerEvents();
void LetGoOfPointers(Component& component);
void LetGoOfPointers(const Raycaster& raycaster);
void ResetPointers();

}  // namespace engine
