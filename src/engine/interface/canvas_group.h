#pragma once
#include "engine/objects/object.h"

namespace engine {

// Fades a part of the interface, and lets pointers through it or keeps its widgets from answering.
class CanvasGroup : public Component {
public:
    float alpha = 1;
    bool blocksRaycasts = true;
    bool interactable = true;

    void OnPresence(bool here) override;
};

// Whether all groups above let the widgets on this node answer.
bool Interactable(const Node& node);

}  // namespace engine
