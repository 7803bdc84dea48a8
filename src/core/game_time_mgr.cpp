/*
 * Multiplies two factors into the engine's clock scale and lends the local one to a single effect
 * at a time.
 */
#include "core/game_time_mgr.h"

#include "core/core_entry.h"
#include "engine/objects/frame.h"

float VRN_GameTimeMgr::TimeScale() const { return engine::Clock::Scale(); }

void VRN_GameTimeMgr::SetTimeScale(float scale) {
    m_timeScale = scale;
    engine::Clock::SetScale(m_globalScale * m_timeScale);
}

bool VRN_TimeScaleTool::SetValue(float value) {
    VRN_GameTimeMgr& time = *CoreEntry::gTimeMgr();
    if (time.m_isBeSet) return false;
    time.SetTimeScale(value);
    return time.m_isBeSet = true;
}

void VRN_TimeScaleTool::ResetValue() {
    VRN_GameTimeMgr& time = *CoreEntry::gTimeMgr();
    // Only the local factor returns to 1: with a global scale of 2, the clock then runs at 2.
    time.SetTimeScale(1);
    time.m_isBeSet = false;
}
