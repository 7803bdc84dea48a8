#pragma once
#include "engine/objects/object.h"

// The game's time scale, `CoreEntry::gTimeMgr()`: always a global factor times a local one.
class VRN_GameTimeMgr : public engine::Component {
public:
    float GlobalScale() const { return m_globalScale; }
    void SetGlobalScale(float scale) { m_globalScale = scale; }  // counts from the next SetTimeScale on
    float TimeScale() const;
    void SetTimeScale(float scale);

    static void Describe(engine::Class<VRN_GameTimeMgr>& c);

private:
    float m_globalScale = 1;
    float m_timeScale = 1;
    bool m_isBeSet = false;  // held by a VRN_TimeScaleTool
    friend struct VRN_TimeScaleTool;
};

// Hit-stop and slow motion: one holder at a time.
struct VRN_TimeScaleTool {
    static bool SetValue(float value);  // false while somebody holds it
    static void ResetValue();

    static void Describe(engine::Class<VRN_TimeScaleTool>& c);
};
