#pragma once
#include <algorithm>

#include "engine/interface/input.h"
#include "engine/interface/pointer_events.h"

// Whether a press that ends was ended by the player. It also does when what he pressed is hidden below the finger,
// or when the system takes the touch away.
inline bool WasLifted(const engine::PointerEvent& press) {
    if (press.pointer == engine::PointerEvent::kMouse) return engine::Input::ButtonWentUp(0);
    return std::ranges::any_of(engine::Input::Touches(), [&](const engine::Touch& touch) {
        return touch.finger == press.pointer && touch.phase == engine::TouchPhase::Ended;
    });
}
