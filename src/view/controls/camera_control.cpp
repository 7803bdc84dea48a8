#include "view/controls/camera_control.h"

#include <algorithm>
#include <cmath>

#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "view/camera/camera_follow.h"
#include "view/camera/camera_mgr.h"
#include "view/camera/free_camera_mgr.h"
#include "view/controls/game_pad_mgr.h"
#include "view/controls/touch_mgr.h"

using engine::PointerPhase;
using engine::Touch;
using engine::TouchPhase;
using engine::Vec2;

// ---- presses

bool CameraControl::Takes(PointerPhase phase) const {
    return phase == PointerPhase::Down || phase == PointerPhase::Drag || phase == PointerPhase::Up ||
           phase == PointerPhase::Wheel;
}

void CameraControl::OnPointer(PointerPhase phase, const engine::PointerEvent& event) {
    if (phase == PointerPhase::Down)
        OnPointDown(event);
    else if (phase == PointerPhase::Drag)
        OnDrag(event);
    else if (phase == PointerPhase::Wheel)
        Scale(-WheelRatio * event.movement.y);
    else
        OnPointUp(event);
}

void CameraControl::OnPointDown(const engine::PointerEvent& press) {
    m_Presses.push_back({press.pointer, press.position, true, VRN_TouchMgr::HitAt(press.position)});
    m_OldDistance = 0;
}

CameraControl::Press* CameraControl::PressOf(int pointer, bool isOver) {
    const auto press = std::ranges::find_if(
        m_Presses, [&](const Press& p) { return p.pointer == pointer && p.isOver == isOver; });
    return press == m_Presses.end() ? nullptr : &*press;
}

void CameraControl::OnDrag(const engine::PointerEvent& drag) {
    Press* press = PressOf(drag.pointer);
    if (press && glm::distance(drag.position, press->at) >= CancelClickDistance) press->mayTap = false;
}

void CameraControl::OnPointUp(const engine::PointerEvent& event) {
    Press* press = PressOf(event.pointer);
    if (!press) return;
    press->isOver = true;
    if (!press->mayTap || event.cancelled) return;
    Fire(GE_TOUCH_CLICK_OUT_UI, [&](EventParameter& p) {
        if (press->touched)
            p.objParameter = engine::Value(press->touched->point), p.goParameter = press->touched->object;
    });
}

// ---- fingers

// Only fingers that pressed this area count, without the thumb on the joystick.
void CameraControl::OnTick() {
    const auto pressOf = [this](const Touch& touch) { return PressOf(touch.finger, IsOver(touch.phase)); };
    std::vector<Touch> touches = engine::Input::Touches();
    std::erase_if(touches, [&](const Touch& touch) {
        return !pressOf(touch) || CoreEntry::gJoystickMgr()->IsHeldBy(touch.finger);
    });
    const auto down = std::ranges::count_if(touches, [](const Touch& touch) { return !IsOver(touch.phase); });
    if (down > 1)
        for (const Touch& touch : touches) pressOf(touch)->mayTap = false;
    // A finger that lifts as another one goes down doesn't pinch with it.
    if (touches.size() == 2 && (down == 2 || m_OldDistance > 0))
        TwoFingers(touches[0], touches[1]);
    else if (down < 2)
        for (const Touch& touch : touches)
            if (!pressOf(touch)->mayTap) Rotate(touch.movement);
    std::erase_if(m_Presses, [](const Press& press) { return press.isOver; });
}

void CameraControl::TwoFingers(const Touch& first, const Touch& second) {
    if (first.movement == Vec2(0) && second.movement != Vec2(0)) return;
    const float distance = glm::distance(first.position, second.position);
    const bool sameWay = glm::dot(first.movement, second.movement) > 0;
    if (m_OldDistance > 0 && !sameWay) Scale(distance - m_OldDistance);
    m_OldDistance = distance;
}

// ---- turning and zooming

// Returns null while a climb is shown: the camera would turn only at its end, and at once. The follow camera may
// have been replaced since the last drag.
CameraFollow* CameraControl::Follow() {
    if (!m_CF) m_CF = VRN_CameraMgr::Follow();
    return m_CF && !m_CF->onClimb ? m_CF.Get() : nullptr;
}

// Like `std::clamp`, but `low` may be greater than `high`, as when a setting is missing.
static float Within(float value, float low, float high) { return value < low ? low : value > high ? high : value; }

void CameraControl::Rotate(Vec2 movement) {
    CameraFollow* follow = Follow();
    if (!follow || movement == Vec2(0)) return;
    const FreeCameraMgr& free = *FreeCameraMgr::Instance();
    if (std::abs(movement.x) > std::abs(movement.y)) {
        if (free.IsHorizontalOn()) follow->m_rotationAngle += RotateRatio * movement.x;
    } else if (free.IsVerticalOn()) {
        const float height = follow->m_height - HeightRatio * movement.y;
        follow->SetHeight(Within(height, free.MinHeight(), free.MaxHeight()));
    }
}

void CameraControl::Scale(float apart) {
    CameraFollow* follow = Follow();
    const FreeCameraMgr& free = *FreeCameraMgr::Instance();
    if (!follow || !free.IsScaleOn()) return;
    const float distance = follow->m_distance - ScaleRatio * apart;
    follow->SetDistance(Within(distance, free.MinDistance(), free.MaxDistance()));
}
