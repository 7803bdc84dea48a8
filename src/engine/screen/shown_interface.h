#pragma once
#include <cstdint>

namespace engine {

class Camera;
struct FrameData;
class InputField;

// The elements of the interface that are drawn on the screen, with the places where they are drawn.
struct ShownInterface {
    static void AddTo(FrameData& frame);
    static void Forget();
    static std::uint32_t IdOf(const InputField& field);  // of the element behind the field's text
    // Effects in panels are parts of the scene, which the camera of their canvas sees. They cover the panels
    // behind them, so the page draws them into a picture, and the picture as an element of the interface. Returns
    // the number of this picture, which no texture has; 0 for a camera that shows the world.
    static int EffectsOf(const Camera& camera);
};

}  // namespace engine
