#pragma once
#include "core/event_mgr.h"
#include "engine/interface/rect_node.h"
#include "ui/panels/panel_base.h"

// The panel of the joystick: the joystick works only while the panel is shown. While no finger holds the joystick,
// an idle stick is shown in its place. It can slide out of the screen when GE_JOYSTICK_STATE hides the joystick.
class VRN_UIGamePad : public PanelBase {
public:
    void Init();  // finds the panel's parts
    void OnShow() override;
    void OnHide() override;
    void UpdateJoystick(engine::Vec2 thumbPos, engine::Vec2 stickCenterPos);  // in pixels

    static void Describe(engine::Class<VRN_UIGamePad>& c);

private:
    void OnJoystickDown();
    void OnJoystickUp();
    void OnJoyStickState(EventArg event);
    void ShowPressed(bool pressed);
    void PlaceIdle(bool shown, bool slides);

    engine::Ref<engine::RectNode> thumb, backImg, direction, staticRectTran;
    static constexpr float AniShowX = 100, AniHideX = -100;  // x of the idle stick, in canvas units
    static constexpr float AniDuration = 0.5f;
    float backRadius = 0;
    bool isPress = false;
    bool init = false;
    Listeners events_;
};
