#pragma once
#include "engine/interface/pointer_events.h"
#include "engine/objects/object.h"

// Passes the pointer events of one element to callbacks:
//
//     UIEventListener::Get(*image)->onPointerClick = {this, &Bag::OnIcon};
//
// It handles only events that have a callback. So a list still scrolls when its cells listen for clicks.
class UIEventListener : public engine::Component, public engine::PointerTarget {
public:
    using VoidDelegate = engine::Delegate<void(engine::SceneObject*)>;  // gets the listener's object
    using PointerEventDelegate =
        engine::Delegate<void(engine::SceneObject*, const std::shared_ptr<const engine::PointerEvent>&)>;

    static UIEventListener* Get(engine::SceneObject& go) { return go.GetOrAdd<UIEventListener>(); }

    PointerEventDelegate onDragBegin, onDrag, onDrop;
    VoidDelegate onDragOut;
    // Called before `onPointerClick`, but only if the press hit this element itself and not a child.
    VoidDelegate onPointerClickSelf;
    VoidDelegate onPointerClick, onPointerDown, onPointerUp, onPointerEnter, onPointerExit;
    // Scripts may set these, but nothing calls them: elements can't be selected, and lists are scrolled by drags.
    VoidDelegate onMove, onScroll, onSelect, onSubmit, onUpdateSelected;

    bool Takes(engine::PointerPhase phase) const override;
    void OnPointer(engine::PointerPhase phase, const engine::PointerEvent& event) override;

    static void Describe(engine::Class<UIEventListener>& c);

private:
    const VoidDelegate& For(engine::PointerPhase phase) const;
};
