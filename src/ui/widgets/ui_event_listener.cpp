#include "ui/widgets/ui_event_listener.h"

using engine::PointerPhase;

const UIEventListener::VoidDelegate& UIEventListener::For(PointerPhase phase) const {
    static const VoidDelegate none;
    switch (phase) {
        case PointerPhase::Enter:
            return onPointerEnter;
        case PointerPhase::Exit:
            return onPointerExit;
        case PointerPhase::Down:
            return onPointerDown;
        case PointerPhase::Up:
            return onPointerUp;
        case PointerPhase::Click:
            return onPointerClick;
        case PointerPhase::DragEnd:
            return onDragOut;
        default:
            return none;
    }
}

bool UIEventListener::Takes(PointerPhase phase) const {
    if (phase == PointerPhase::DragBegin) return onDragBegin.Alive();
    if (phase == PointerPhase::Drag) return onDrag.Alive();
    if (phase == PointerPhase::Drop) return onDrop.Alive();
    if (phase == PointerPhase::Click && onPointerClickSelf.Alive()) return true;
    return For(phase).Alive();
}

void UIEventListener::OnPointer(PointerPhase phase, const engine::PointerEvent& event) {
    if (phase == PointerPhase::DragBegin) return onDragBegin(object(), event.shared_from_this());
    if (phase == PointerPhase::Drag) return onDrag(object(), event.shared_from_this());
    if (phase == PointerPhase::Drop) return onDrop(object(), event.shared_from_this());
    if (phase == PointerPhase::Click && event.pressed == object() && onPointerClickSelf.Alive())
        onPointerClickSelf(object());
    if (For(phase).Alive()) For(phase)(object());
}
