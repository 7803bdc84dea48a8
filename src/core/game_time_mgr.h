#pragma once
#include "engine/objects/object.h"

// The game's time scale, `CoreEntry::gTimeMgr()`: the product of a global and a local factor.
class VRN_GameTimeMgr : public engine::Component {
public:
    float GlobalScale() const { return m_globalScale; }
    void SetGlobalScale(float scale) { m_globalScale = scale; }  // takes effect with the next `SetTimeScale`
    float TimeScale() const;
    void SetTimeScale(float scale);

    static void Describe(engine::Class<VRN_GameTimeMgr>& c);

private:
    float m_globalScale = 1;
    float m_timeScale = 1;
    bool m_isBeSet = false;  // set by `VRN_TimeScaleTool` and not yet reset
    friend struct VRN_TimeScaleTool;
};

// Sets the time scale for short pauses after a hit and for slow motion. Only one such effect runs at a time.
struct VRN_TimeScaleTool {
    // Returns false, and changes nothing, while another effect runs.
    static bool SetValue(float value);
    static void ResetValue();

    static void Describe(engine::Class<VRN_TimeScaleTool>& c);
};
