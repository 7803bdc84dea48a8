#pragma once
#include <memory>

#include "engine/objects/object.h"

// How fingers and the mouse reach the interface, once in each frame, after the input is read and before the ticks.
namespace engine {

class Camera;
class Raycaster;

enum class PointerPhase { Enter, Exit, Down, Up, Click, DragBegin, Drag, DragEnd, Drop };

struct PointerEvent : Shared, std::enable_shared_from_this<PointerEvent> {
    static constexpr int kMouse = -1;
    int pointer = kMouse;      // or the finger
    Vec2 position{0};          // pixels from the lower left
    Vec2 movement{0};          // since the last frame
    Ref<Camera> camera;        // of the canvas that was pressed, or that lies under a pointer that isn't down
    Ref<SceneObject> pressed;  // the topmost element where the pointer went down
    bool cancelled = false;    // of an end: the pointer wasn't lifted but taken away
};

// A component that takes part:
//
//   class Turner : public engine::Component, public engine::PointerTarget {
//       bool Takes(engine::PointerPhase phase) const override { return phase == engine::PointerPhase::Drag; }
//       void OnPointer(engine::PointerPhase, const engine::PointerEvent& drag) override { Turn(drag.movement.x); }
//   };
//
// A press (down, up, click) goes to the nearest object at or above the topmost element whose components take one
// of its phases; all of them hear it. It ends on the same object, wherever the pointer is by then; a click follows
// when the pointer is still over that object and hasn't dragged anything.
//
// A drag begins when the pointer has moved 10 pixels from where it went down. It goes to the nearest object that
// takes drags; if that isn't the pressed one, the press ends there. Where the pointer goes up, a drop comes before
// the end of the drag.
//
// Whoever is switched off, or whose raycaster is, gets the missing up, drag end or exit at once: nothing stays
// pressed. So does everybody when a touch is cancelled. Such an end is marked as cancelled, and no click or drop
// follows.
class PointerTarget {
public:
    virtual ~PointerTarget() = default;
    virtual bool Takes(PointerPhase phase) const = 0;
    virtual void OnPointer(PointerPhase phase, const PointerEvent& event) = 0;
};

// Whether a pointer is down that was pressed on the node or below it.
bool IsHeld(const Node& node);

// Called by the layer.
void SendPointerEvents();
void LetGoOfPointers(Component& component);
void LetGoOfPointers(const Raycaster& raycaster);
void ResetPointers();

}  // namespace engine
