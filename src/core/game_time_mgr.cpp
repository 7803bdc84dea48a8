#include "core/game_time_mgr.h"

#include "core/core_entry.h"
#include "engine/frame.h"
#include "engine/single.h"

float VRN_GameTimeMgr::TimeScale() const { return engine::Clock::Scale(); }

void VRN_GameTimeMgr::SetTimeScale(float scale) {
    m_timeScale = scale;
    engine::Clock::SetScale(m_globalScale * m_timeScale);
}

bool VRN_TimeScaleTool::SetValue(float value) {
    if (m_isBeSet) return false;
    CoreEntry::gTimeMgr()->SetTimeScale(value);
    m_isBeSet = true;
    engine::OnResetSingles([] { m_isBeSet = false; });
    return true;
}

void VRN_TimeScaleTool::ResetValue() {
    CoreEntry::gTimeMgr()->SetTimeScale(1);
    m_isBeSet = false;
}
