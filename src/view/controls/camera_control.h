#pragma once
#include "engine/interface/input.h"
#include "engine/interface/pointer_events.h"
#include "engine/physics/physics.h"

class CameraFollow;

// The area behind the other controls of the main panel. One finger turns the follow camera, and two fingers or the
// mouse's wheel zoom it, as far as the map allows. A tap on the area fires GE_TOUCH_CLICK_OUT_UI.
class CameraControl : public engine::Component, public engine::PointerTarget {
public:
    bool Takes(engine::PointerPhase phase) const override;
    void OnPointer(engine::PointerPhase phase, const engine::PointerEvent& event) override;
    void OnPointDown(const engine::PointerEvent& press);
    void OnDrag(const engine::PointerEvent& drag);
    void OnPointUp(const engine::PointerEvent& event);
    void OnTick() override;
    void OnDeactivate() override { m_Presses.clear(); }

    static inline float RotateRatio = 0.25f;  // degrees per pixel
    static inline float HeightRatio = 0.1f;
    static inline float ScaleRatio = 0.05f;
    static constexpr float WheelRatio = 0.2f;      // of the pixels that the wheel scrolls in a list
    static inline float CancelClickDistance = 25;  // pixels; a press that moves this far isn't a tap

    static void Describe(engine::Class<CameraControl>& c);

    static constexpr int Order = 10;  // after the joystick, which claims its finger first

private:
    struct Press {
        int pointer;
        engine::Vec2 at;
        bool mayTap;
        // What the finger touched when it went down: while the player runs, the camera moves on.
        std::optional<engine::RayHit> touched;
        bool isOver = false;  // the next `OnTick` still uses the finger's last movement
    };
    // Between two ticks, a finger may lift and press again: it then has two presses, and one of them is over.
    Press* PressOf(int pointer, bool isOver = false);
    void TwoFingers(const engine::Touch& first, const engine::Touch& second);
    void Rotate(engine::Vec2 movement);
    void Scale(float apart);
    CameraFollow* Follow();

    engine::Ref<CameraFollow> m_CF;
    float m_OldDistance = 0;  // between the two fingers when last measured; 0 when unknown
    std::vector<Press> m_Presses;
};
