#include "view/quality_setting.h"

#include "core/core_entry.h"
#include "core/event_mgr.h"

void VRN_QualitySetting::SetLowQuality(bool low) {
    sIsLowQuality = low;
    NOT_BUILT();  // effects and materials don't follow yet
    Fire(GE_CC_GameGraphicSetting);
}
