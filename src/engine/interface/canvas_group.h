#pragma once
#include "engine/objects/object.h"

namespace engine {

// Fades a part of the interface and lets pointers through it.
class CanvasGroup : public Component {
public:
    float alpha = 1;
    bool blocksRaycasts = true;
    bool interactable = true;
};

}  // namespace engine
