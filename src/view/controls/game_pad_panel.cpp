#include "view/controls/game_pad_panel.h"

#include <cmath>

#include "core/common_tools.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/show/tween.h"
#include "navigation/agents/auto_fight_mgr.h"
#include "ui/panels/ui_adapter_info.h"
#include "view/controls/game_pad_mgr.h"

using engine::Vec2;
using engine::Vec3;

void VRN_UIGamePad::Init() {
    if (std::exchange(init, true)) return;
    const auto part = [this](const char* name) {
        const engine::Node* child = node()->Child(name);
        return child ? child->AsRect() : nullptr;
    };
    backImg = part("Background");
    thumb = part("Thumb");
    direction = part("Direction");
    staticRectTran = part("Static");
    if (backImg) backRadius = (backImg->size().x + backImg->size().y) * 0.25f;
}

void VRN_UIGamePad::OnShow() {
    Init();
    ShowPressed(false);  // the panel may have been hidden during a press
    AutoFightAIMgr& fight = *CoreEntry::gAutoAIMgr();
    fight.SetIsSuspend(fight.IsSuspend());
    events_.On(GE_JOYSTICK_DOWN, this, &VRN_UIGamePad::OnJoystickDown);
    events_.On(GE_JOYSTICK_UP, this, &VRN_UIGamePad::OnJoystickUp);
    events_.On(GE_JOYSTICK_STATE, this, &VRN_UIGamePad::OnJoyStickState);
    VRN_GamePadMgr& stick = *CoreEntry::gJoystickMgr();
    stick.SetPositionUpdateCallback({this, &VRN_UIGamePad::UpdateJoystick});
    stick.Load();
    PlaceIdle(stick.IsShow(), false);
}

void VRN_UIGamePad::OnHide() {
    events_.Clear();
    CoreEntry::gJoystickMgr()->SetPositionUpdateCallback(nullptr);
    CoreEntry::gJoystickMgr()->Unload();
}

// ---- a finger presses and releases the stick

void VRN_UIGamePad::OnJoystickDown() {
    ShowPressed(true);
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);
}

void VRN_UIGamePad::OnJoystickUp() {
    ShowPressed(false);
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);
}

void VRN_UIGamePad::ShowPressed(bool pressed) {
    isPress = pressed;
    const auto show = [](const engine::Ref<engine::RectNode>& part, bool shown) {
        if (part) part->Owner()->SetActive(shown);
    };
    show(staticRectTran, !pressed);
    for (const auto& part : {thumb, direction, backImg}) show(part, pressed);
}

// ---- the idle stick

void VRN_UIGamePad::OnJoyStickState(EventArg event) {
    PlaceIdle(event->intParameter == 0, event->intParameter1 == 1);
}

void VRN_UIGamePad::PlaceIdle(bool shown, bool slides) {
    if (!staticRectTran) return;
    const engine::Canvas* canvas = engine::CanvasTree::Above(*staticRectTran);
    const float notch = canvas ? UIAdapterInfo::Instance()->Width() / canvas->scaleFactor() : 0;
    const Vec3 place(shown ? AniShowX + notch : AniHideX, 130, 0);
    engine::StopTweens(staticRectTran.Get());
    if (slides)
        engine::Tween::On(staticRectTran.Get())->MoveAnchored(place, AniDuration);
    else
        staticRectTran->SetAnchoredPosition3D(place);
}

// ---- the stick under a finger

void VRN_UIGamePad::UpdateJoystick(Vec2 thumbPos, Vec2 stickCenterPos) {
    if (!isPress) return;
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);
    const ScreenInstance& screen = *ScreenInstance::Instance();
    const Vec2 toCanvas(screen.RealDivSreenWidth(), screen.RealDivSreenHeight());
    const Vec2 tip = thumbPos * toCanvas, centre = stickCenterPos * toCanvas, way = tip - centre;
    if (thumb) thumb->SetAnchoredPosition(tip);
    if (backImg) backImg->SetAnchoredPosition(centre);
    if (!direction) return;
    // The arrow is on the rim of the base, and moves further out as the thumb approaches the rim.
    constexpr float kNearRim = 1200;
    const float near = std::max(0.0f, glm::dot(way, way) - kNearRim);
    const float angle = std::atan2(way.y, way.x);
    direction->SetAnchoredPosition(centre + Vec2(std::cos(angle), std::sin(angle)) * (backRadius + near * 0.005f));
    direction->SetLocalEulerAngles({0, 0, angle * engine::kRadToDeg});
}
