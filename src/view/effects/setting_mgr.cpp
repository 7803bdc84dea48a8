#include "view/effects/setting_mgr.h"

#include <cmath>

#include "engine/services/device.h"
#include "engine/show/material.h"
#include "lua/script_fn.h"
#include "view/effects/quality_setting.h"
#include "world/player_display_mgr.h"

namespace {
// Returns `value` when the scripts don't define the function, or when it fails: no setting may prevent the start.
int Ask(const char* function, int value) {
    engine::Guard(function, [&] { value = ScriptFn<int()>(function).Or(value); });
    return value;
}
}  // namespace

void SettingMgr::InitDeviceQuality() {
    using Display = VRN_PlayerDisplayMgr;
    ScriptFn<void()>("QualityManager.InitDeviceQuality").Try();
    SetQuality(Ask("QualityManager.GetQuality", qualityLv));
    SetActorDisplayNum(Ask("QualityManager.GetDisplayNum", displayNum));
    Display::MAX_VISIBLE_NUM = Ask("QualityManager.GetMaxNum", Display::MAX_VISIBLE_NUM);
    Display::MAX_VISIBLE_RADUIS = Ask("QualityManager.GetMaxRadius", Display::MAX_VISIBLE_RADUIS);
    Display::MAX_SHOW_RADUIS = Ask("QualityManager.GetMaxModelRadius", Display::MAX_SHOW_RADUIS);
}

void SettingMgr::SetQuality(int level) {
    qualityLv = level;
    engine::Device().castShadows = level > 2;  // below, figures have only a blob under them
}

void SettingMgr::SetPicSetting(int level) {
    SetQuality(level);
    VRN_QualitySetting::SetLowQuality(level == 1);
}

void SettingMgr::SetActorDisplayNum(int count) {
    displayNum = count;
    VRN_PlayerDisplayMgr::MAX_SHOW_NUM = count;
}

int SettingMgr::GetPhoneQuality() const {
    const int megabytes = engine::Device().memoryMegabytes;
    return megabytes > 2100 ? 3 : megabytes < 1667 ? 1 : 2;
}

void SettingMgr::SetScreenResolution() {
    // Starts from the native size, because an earlier call may have scaled the current one.
    ScreenWidth = engine::Device().nativeWidth;
    ScreenHeight = engine::Device().nativeHeight;
    const int quality = GetPhoneQuality();
    setDesignContentScale(quality - 1);
    engine::GlobalProperties().Set("maximumLOD", quality == 1 ? 500 : 1000);
}

void SettingMgr::setDesignContentScale(int level) {
    const float scale = level == 0 ? 0.75f : 1.0f;
    engine::Device().SetScreenSize(int(std::ceil(float(ScreenWidth) * scale)),
                                   int(std::ceil(float(ScreenHeight) * scale)));
}
