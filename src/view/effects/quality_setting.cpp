/*
 * Stores the new quality first, so that the effects, materials and event listeners told afterwards
 * already read it.
 */
#include "view/effects/quality_setting.h"

#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "view/effects/quality_parts.h"

void VRN_QualitySetting::SetLowQuality(bool low) {
    sIsLowQuality = low;
    VRN_EffectQuality::OnChange();
    VRN_MaterialQuality::OnChange();
    Fire(GE_CC_GameGraphicSetting);
}
