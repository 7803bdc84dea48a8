#pragma once
#include "engine/objects/object.h"
#include "navigation/agents/auto_fight_settings.h"
#include "navigation/agents/behavior_nodes.h"

// Fights for the local player, `CoreEntry::gAutoAIMgr()`: drinks potions, looks for enemies, walks there and
// casts.
class AutoFightAIMgr : public engine::Component {
public:
    static inline float SuspendDelay = 1;  // seconds until it goes on after a suspension

    void OnWake() override { BuildTree(); }
    void OnTick() override;

    const std::shared_ptr<Settings>& Config();  // loaded when first asked for
    void ReloadConfig() { m_Config = Settings::LoadSettings(); }

    bool AutoFight() const { return m_AutoFight; }
    void SetAutoFight(bool fights) { Switch(fights, 0); }  // a change fires GE_AUTO_FIGHT
    void MoorPhSetAuto(bool fights) { Switch(fights, 100); }
    bool IsSuspend() const { return m_IsSuspend; }
    void SetIsSuspend(bool value);                     // a fight that goes on begins anew after it
    float LastOPTime() const { return m_LastOPTime; }  // of the last touch, in real time
    static bool IsTouching();
    void BuildTree();

    static void Describe(engine::Class<AutoFightAIMgr>& c);

private:
    void Switch(bool fights, int by);

    std::shared_ptr<Settings> m_Config;
    std::shared_ptr<VRN_BaseActionNode> m_FightBehavior;
    bool m_AutoFight = false;
    bool m_IsSuspend = false;
    float m_SuspendDelayCount = 0;
    float m_LastOPTime = 0;
};
