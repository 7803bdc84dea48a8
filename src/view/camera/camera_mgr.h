#pragma once
#include "engine/show/camera.h"

// The cameras that show the scene, `CoreEntry::gCameraMgr()`.
class VRN_CameraMgr : public engine::Component {
public:
    engine::Camera* MainCamera() {
        if (!mMainCamera) mMainCamera = engine::Camera::Main();
        return mMainCamera.Get();
    }

private:
    engine::Ref<engine::Camera> mMainCamera;
};
