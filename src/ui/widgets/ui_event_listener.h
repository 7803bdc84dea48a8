#pragma once
#include "engine/interface/pointer_events.h"
#include "engine/objects/object.h"

// Hands one element's pointer events to plain callbacks:
//
//     UIEventListener::Get(*image)->onPointerClick = {this, &Bag::OnIcon};
//
// It takes only what has a callback: a list below a cell that hears clicks still scrolls.
class UIEventListener : public engine::Component, public engine::PointerTarget {
public:
    using VoidDelegate = engine::Delegate<void(engine::SceneObject*)>;  // the listener's object
    using PointerEventDelegate =
        engine::Delegate<void(engine::SceneObject*, const std::shared_ptr<const engine::PointerEvent>&)>;

    static UIEventListener* Get(engine::SceneObject& go) { return go.GetOrAdd<UIEventListener>(); }

    PointerEventDelegate onDrag, onDrop;
    VoidDelegate onDragBegin, onDragOut;
    VoidDelegate onPointerClickSelf;  // before the next one, when the press hit this very element and not a child
    VoidDelegate onPointerClick, onPointerDown, onPointerUp, onPointerEnter, onPointerExit;
    // Scripts may set these, nothing calls them: elements aren't selected, and lists scroll by drags.
    VoidDelegate onMove, onScroll, onSelect, onSubmit, onUpdateSelected;

    bool Takes(engine::PointerPhase phase) const override;
    void OnPointer(engine::PointerPhase phase, const engine::PointerEvent& event) override;

    static void Describe(engine::Class<UIEventListener>& c);

private:
    const VoidDelegate& For(engine::PointerPhase phase) const;
};
