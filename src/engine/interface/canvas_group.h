#pragma once
#include "engine/objects/object.h"

namespace engine {

// Fades a part of the interface, lets pointers pass through it, or disables its widgets.
class CanvasGroup : public Component {
public:
    float alpha = 1;
    bool blocksRaycasts = true;
    bool interactable = true;

    void OnPresence(bool here) override;
};

// Returns whether all groups on the node and above it allow its widgets to react.
bool Interactable(const Node& node);

}  // namespace engine
