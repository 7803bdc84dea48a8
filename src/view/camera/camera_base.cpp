#include "view/camera/camera_base.h"

#include "core/core_entry.h"
#include "engine/objects/frame.h"
#include "ui/panels/dev_tools.h"

// Creates the manager, which switches the camera off behind full-screen panels.
void CameraMode::OnWake() { CoreEntry::gCameraMgr(); }

void CameraMode::OnBegin() { object()->GetOrAdd<VRN_UIFPS>(); }

engine::Node* VRN_ICameraBase::PlacedNow() {
    const std::uint64_t frame = engine::Clock::FrameNumber();
    if (std::exchange(placedFrame_, frame) != frame) UpdateMainCameraTransform();
    return node();
}

std::shared_ptr<CurveShake> CurveShake::Begin(engine::Node* camera, const engine::Curve& up, float scale) {
    if (!camera || up.Keys().empty()) return nullptr;
    auto* mode = camera->Get<VRN_ICameraBase>();
    if (mode && mode->IsDisableCameraShake()) return nullptr;
    auto shake = std::make_shared<CurveShake>();
    shake->scale = scale;
    shake->camera_ = camera;
    shake->mode_ = mode;
    if (mode) shake->hold_ = mode->HoldShake();
    shake->up_ = up;
    shake->begin_ = engine::Clock::Now();
    return shake;
}

bool CurveShake::Over() const {
    const bool otherMode = hold_ && !mode_;
    return !camera_ || otherMode || float(engine::Clock::Now() - begin_) >= up_.LastTime();
}

bool CurveShake::Step() {
    if (mode_) mode_->PlacedNow();
    if (Over()) return false;
    const float up = up_.At(float(engine::Clock::Now() - begin_)) * scale;
    camera_->SetPosition(camera_->position() + engine::Vec3(0, up, 0));
    return true;
}
