#pragma once
#include <vector>

#include "engine/objects/object.h"

namespace engine {
class ClipPlayer;
class Renderer;
}  // namespace engine

// Pauses a model's animation while no camera sees the model, except while a map loads.
class MoveAnimation : public engine::Component {
public:
    void OnBegin() override;
    void OnTick() override;

private:
    engine::Ref<engine::ClipPlayer> ani;
    std::vector<engine::Ref<engine::Renderer>> renders;
};
