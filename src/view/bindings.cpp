#include "engine/objects/class.h"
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

void RegisterCameras(engine::Registry& registry);
void RegisterLooks(engine::Registry& registry);
void RegisterControls(engine::Registry& registry);

void RegisterView(engine::Registry& registry) {
    RegisterCameras(registry);
    RegisterLooks(registry);
    RegisterControls(registry);
    registry.Add<SettingMgr>();
}
