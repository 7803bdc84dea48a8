#pragma once
#include <vector>

#include "engine/objects/object.h"

namespace engine {
class ClipPlayer;
class Renderer;
}  // namespace engine

// Lets a model's clips stand still while no camera sees it.
class MoveAnimation : public engine::Component {
public:
    void OnBegin() override;
    void OnTick() override;

private:
    engine::Ref<engine::ClipPlayer> ani;
    std::vector<engine::Ref<engine::Renderer>> renders;
};
