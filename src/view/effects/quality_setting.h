#pragma once

// How much the scene shows on weak phones.
class VRN_QualitySetting {
public:
    static bool IsLowQuality() { return sIsLowQuality; }
    static void SetLowQuality(bool low);  // fires GE_CC_GameGraphicSetting

private:
    static inline bool sIsLowQuality = false;
};
