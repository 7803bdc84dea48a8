#include "view/camera/free_camera_mgr.h"

#include "core/common_setting.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "navigation/maps/map_mgr.h"
#include "script/config/config_data_mgr.h"
#include "view/camera/camera_follow.h"
#include "view/camera/camera_mgr.h"

void FreeCameraMgr::Init() {
    if (std::exchange(mIsInit, true)) return;
    events_.On(GE_AFTER_LOADSCENE, this, &FreeCameraMgr::OnSceneLoaded);
    const CommonSetting& settings = *CommonSetting::Instance();
    mMinDistance = settings.GetFloatValue("CAMERA_MIN_DISTANCE");
    mMaxDistance = settings.GetFloatValue("CAMERA_MAX_DISTANCE");
    mMinHeight = settings.GetFloatValue("CAMERA_MIN_HEIGHT");
    mMaxHeight = settings.GetFloatValue("CAMERA_MAX_HEIGHT");
}

void FreeCameraMgr::OnSceneLoaded() {
    const CameraFollow* follow = VRN_CameraMgr::Follow();
    engine::SceneObject* camera = follow ? follow->object() : nullptr;
    // Maps with the same scene keep the camera, which the player may have turned.
    if (std::exchange(camera_, camera) != camera && follow) {
        mHeight = follow->m_height;
        mDistance = follow->m_initDistance;
        mAngle = follow->m_rotationAngle;
    }
    RestCameraControl();
    // The player can't turn the camera back here. But a lost connection loads the same map again, and that must
    // keep the view, which a script may have set.
    const int map = MapMgr::Instance()->EnterMapId;
    if (std::exchange(map_, map) != map && !IsHorizontalOn()) ResetCamera();
}

void FreeCameraMgr::ResetCamera() {
    CameraFollow* follow = VRN_CameraMgr::Follow();  // not always the one from the start: boss fights replace it
    if (!follow || !camera_) return;
    follow->SetHeight(mHeight);
    follow->SetDistance(mDistance);
    follow->SetRotationY(mAngle);
}

void FreeCameraMgr::SetCameraControl(bool bHor, bool bVert, bool bScale) { allowed_ = {bHor, bVert, bScale}; }

void FreeCameraMgr::RestCameraControl() {
    const LuaTable map = ConfigDataMgr::Instance()->Map().GetMapConfig(MapMgr::Instance()->EnterMapId);
    const bool free = map && map.GetOr<int>("camera_free") == 1;
    SetCameraControl(free, false, free);
}
