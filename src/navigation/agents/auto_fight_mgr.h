#pragma once
#include <set>

#include "core/event_mgr.h"
#include "engine/objects/object.h"
#include "navigation/agents/auto_fight_settings.h"
#include "navigation/agents/behavior_nodes.h"

// Auto-fight: fights for the local player. It drinks potions, looks for enemies, walks there and casts skills.
// Reached by `CoreEntry::gAutoAIMgr()`.
class AutoFightAIMgr : public engine::Component {
public:
    static inline float SuspendDelay = 1;  // seconds between the end of a suspension and the next step

    void OnWake() override;
    void OnTick() override;

    const std::shared_ptr<Settings>& Config();  // loaded by the first call
    void ReloadConfig() { m_Config = Settings::LoadSettings(); }

    bool AutoFight() const { return m_AutoFight; }
    void SetAutoFight(bool fights) { Switch(fights, 0, {}); }  // a change fires GE_AUTO_FIGHT
    void MoorPhSetAuto(bool fights) { Switch(fights, 100, {}); }
    // Switches it on without the player's wish. If this happens in a dungeon, it ends with the dungeon's map.
    void StartByItself();
    // Like `StartByItself`, but attacks other players only if they have struck the player, or if the player
    // selects them. Actors are given by their server ids.
    void StrikeBack(std::int64_t attacker);
    void OnStruck(std::int64_t attacker) {
        if (begun_.strikesBack) begun_.attackers.insert(attacker);
    }
    bool Spares(std::int64_t player) const { return begun_.strikesBack && !begun_.attackers.contains(player); }
    bool OutlastsMap() const { return m_AutoFight && !begun_.endsWithMap; }
    bool IsSuspend() const { return m_IsSuspend; }
    void SetIsSuspend(bool value);                     // a fight that is suspended starts again with a new search
    float LastOPTime() const { return m_LastOPTime; }  // time of the last touch, in real time
    static bool IsTouching();
    void BuildTree();

    static void Describe(engine::Class<AutoFightAIMgr>& c);

private:
    std::shared_ptr<Settings> m_Config;
    std::shared_ptr<VRN_BaseActionNode> m_FightBehavior;
    bool m_AutoFight = false;
    // How the current fight began.
    struct Beginning {
        bool endsWithMap = false;
        bool strikesBack = false;
        std::set<std::int64_t> attackers{};  // server ids of those who have struck the player
    };
    void Switch(bool fights, int by, Beginning begun);
    void OnMap();

    Beginning begun_;
    bool m_IsSuspend = false;
    float m_SuspendDelayCount = 0;
    float m_LastOPTime = 0;
    Listeners events_;
};
