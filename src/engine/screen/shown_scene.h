#pragma once
#include <cstdint>

namespace engine {

struct FrameData;

// The parts of the scene that cameras see (show/visible.h lists them).
struct ShownScene {
    // Adds the pieces that one of the layers shows.
    static void AddTo(FrameData& frame, std::uint32_t layers);
    static void Forget();  // deletes what it keeps for faster frames; called when nobody watches any more
};

}  // namespace engine
