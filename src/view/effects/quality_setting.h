#pragma once

// Whether the scene is shown in low quality, for weak phones.
class VRN_QualitySetting {
public:
    static bool IsLowQuality() { return sIsLowQuality; }
    static void SetLowQuality(bool low);  // fires GE_CC_GameGraphicSetting

private:
    static inline bool sIsLowQuality = false;
};
