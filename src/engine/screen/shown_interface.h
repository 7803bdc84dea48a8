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
    // Returns whether the camera only adds panels to what other cameras show.
    static bool IsCameraOfPanels(const Camera& camera);
};

}  // namespace engine
