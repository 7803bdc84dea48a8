// Keys for developers: they turn, zoom and move the follow camera and walk the local player.
#include <algorithm>

#include "actor/kinds/main_player.h"
#include "core/core_entry.h"
#include "engine/interface/input.h"
#include "engine/objects/frame.h"
#include "engine/services/device.h"
#include "ui/panels/panel_mgr.h"
#include "view/camera/camera_follow.h"
#include "view/camera/camera_mgr.h"

using engine::Input;
using engine::Key;

namespace {
// Return 1 or -1 for one of the two keys, and 0 for both or none.
float Held(Key more, Key less) { return float(Input::Held(more)) - float(Input::Held(less)); }
float WentDown(Key more, Key less) { return float(Input::WentDown(more)) - float(Input::WentDown(less)); }
float FrameTime() { return float(engine::Clock::Delta()); }
}  // namespace

void MainPanelMgr::UpdateCameraControl() {
    if (!m_CF) m_CF = VRN_CameraMgr::Follow();
    if (!m_CF) return;
    UpdateCameraRotate();
    UpdateCameraFarNear();
    UpdateCameraFocus();
}

void MainPanelMgr::UpdateCameraRotate() {
    if (Input::WentDown(Key::Delete)) m_Rotate = !m_Rotate;
    if (!m_Rotate) return;
    const float faster = Held(Key::PageUp, Key::PageDown) * RotateSpeedDelta * FrameTime();
    m_RotateSpeed = std::clamp(m_RotateSpeed + faster, -180.0f, 180.0f);
    m_CF->m_rotationAngle += m_RotateSpeed * FrameTime();
}

void MainPanelMgr::UpdateCameraFarNear() {
    if (Input::Held(Key::Home) || Input::Held(Key::End)) {
        m_Rotate = false;
        const float further = Held(Key::End, Key::Home) * m_FarNearSpeed * FrameTime();
        m_CF->m_distance = std::clamp(m_CF->m_distance + further, 2.0f, 50.0f);
    }
    const float faster = WentDown(Key::KeypadMultiply, Key::KeypadMinus) * FarNearSpeedDelta;
    m_FarNearSpeed = std::clamp(m_FarNearSpeed + faster, 1.0f, 40.0f);
}

void MainPanelMgr::UpdateCameraFocus() {
    if (Input::WentDown(Key::Keypad5)) {
        const CPlayerObject* player = MainPlayer();
        m_CF->m_target = m_CF->m_target || !player ? nullptr : player->node();
    }
    if (m_CF->m_target) {
        const engine::Node& camera = *m_CF->node();
        const float step = m_FocusMoveSpeed * FrameTime();
        m_CF->mLastCameraPosition += camera.right() * (Held(Key::Keypad6, Key::Keypad4) * step) +
                                     camera.up() * (Held(Key::Keypad8, Key::Keypad2) * step) +
                                     camera.forward() * (Held(Key::Keypad1, Key::Keypad3) * step);
    }
    const float faster = WentDown(Key::Keypad7, Key::Keypad9) * FocusMoveSpeedDelta;
    m_FocusMoveSpeed = std::clamp(m_FocusMoveSpeed + faster, 1.0f, 40.0f);
}

void MainPanelMgr::UpdateMainPlayerPos() {
    const engine::Platform platform = engine::Device().platform;
    if (platform != engine::Platform::Desktop && platform != engine::Platform::Editor) return;
    CPlayerObject* player = MainPlayer();
    engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera();
    if (!player || !camera) return;
    const engine::Vec3 forward = camera->node()->forward(), right = camera->node()->right();
    for (const auto& [key, way] :
         {std::pair(Key::W, forward), {Key::S, -forward}, {Key::A, -right}, {Key::D, right}})
        if (Input::Held(key)) player->MoveToDir(way);
}
