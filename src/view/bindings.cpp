#include "engine/objects/class.h"
#include "view/camera/camera_mgr.h"
#include "view/camera/free_camera_mgr.h"
#include "view/effects/setting_mgr.h"

void SettingMgr::Describe(engine::Class<SettingMgr>& c) {
    using M = SettingMgr;
    c.Name("SettingMgr");
    MEMBERS(c, StaticProperty, Instance);
    c.Property("PicSetting", &M::PicSetting, &M::SetPicSetting);
    c.Property("ActorDisplayNum", &M::ActorDisplayNum, &M::SetActorDisplayNum);
    MEMBERS(c, Field, ScreenWidth, ScreenHeight);
    MEMBERS(c, Method, SetScreenResolution, setDesignContentScale, GetPhoneQuality);
}

void RegisterLooks(engine::Registry& registry);

void RegisterView(engine::Registry& registry) {
    RegisterLooks(registry);
    registry.Add<SettingMgr>();
    registry.Begin<VRN_CameraMgr>("VRN_CameraMgr")
        .Base<engine::Component>()
        .Property("MainCamera", &VRN_CameraMgr::MainCamera);
    auto freeCameraMgr = registry.Begin<FreeCameraMgr>("FreeCameraMgr");
    MEMBERS(freeCameraMgr, StaticProperty, Instance);
    MEMBERS(freeCameraMgr, Method, Init);
}
