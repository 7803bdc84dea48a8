/*
 * Finds the main camera and its follow mode on demand, and switches the camera off and on as
 * full-screen panels come and go. The camera is looked up again only when the kept reference is
 * empty. Two paths switch it on: the close event, and the check in each frame, which acts on the
 * camera remembered when it was switched off.
 */
#include "view/camera/camera_mgr.h"

#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "ui/panels/panel_mgr.h"
#include "view/camera/camera_follow.h"

void VRN_CameraMgr::OnWake() {
    events_.On(GE_UI_OPEN, this, &VRN_CameraMgr::OnPanelShown);
    events_.On(GE_UI_CLOSE, this, &VRN_CameraMgr::OnPanelHidden);
}

engine::Camera* VRN_CameraMgr::MainCamera() {
    if (!mainCamera) mainCamera = engine::Camera::Main();
    return mainCamera.Get();
}

CameraFollow* VRN_CameraMgr::Follow() {
    const engine::Camera* camera = CoreEntry::gCameraMgr()->MainCamera();
    return camera ? camera->Get<CameraFollow>() : nullptr;
}

// ---- the map isn't drawn behind a panel that fills the screen

static bool FillsScreen(const std::string& panel) {
    const auto config = MainPanelMgr::Instance()->GetPanelConfig(panel);
    return config && config->fullview;
}

void VRN_CameraMgr::OnPanelShown(EventArg event) {
    engine::Camera* camera = MainCamera();
    // A camera without a `CameraMode` is never switched off here.
    if (!camera || !camera->Get<CameraMode>()) return;
    if (FillsScreen(event->stringParameter) && !MainPanelMgr::Instance()->IsShow("TipShowUI"))
        camera->SetEnabled(false), behindPanel = camera;
}

void VRN_CameraMgr::OnPanelHidden(EventArg event) {
    engine::Camera* camera = MainCamera();
    // With two full-screen panels open, closing one leaves the camera off, because the other still
    // counts as a full view.
    if (camera && FillsScreen(event->stringParameter) && !MainPanelMgr::Instance()->IsHaveFullView())
        camera->SetEnabled(true);
}

// Some panels, such as the loading screen, open and close without an event: check in each frame.
void VRN_CameraMgr::OnTick() {
    if (!behindPanel || MainPanelMgr::Instance()->IsHaveFullView()) return;
    behindPanel->SetEnabled(true);
    behindPanel = nullptr;
}
