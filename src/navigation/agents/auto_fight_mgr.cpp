/*
 * Switches auto-fight on and off and drives its behavior tree from tick to tick. Requests to start
 * or stop meet in Switch, which records how the fight began, resets and runs the tree and fires
 * GE_AUTO_FIGHT. OnTick then updates the tree unless the fight is suspended or the player has an
 * order to carry out. A map load ends a fight that was bound to its dungeon.
 */
#include "navigation/agents/auto_fight_mgr.h"

#include "actor/kinds/main_player.h"
#include "core/game_event.h"
#include "engine/interface/input.h"
#include "engine/objects/class.h"
#include "engine/objects/frame.h"
#include "navigation/agents/auto_fight_nodes.h"

void AutoFightAIMgr::BuildTree() {
    auto root = std::make_unique<VRN_ParallelNode>();
    root->AddAction(std::make_unique<VRN_RepeatNode>(NewPotionBranch(), 0, 5.0f));
    root->AddAction(std::make_unique<VRN_RepeatNode>(NewFightBranch(), 0, 0.0f));
    if (m_FightBehavior) m_FightBehavior->SetRunning(false);
    m_FightBehavior = std::move(root);
}

const std::shared_ptr<Settings>& AutoFightAIMgr::Config() {
    if (!m_Config) ReloadConfig();
    return m_Config;
}

void AutoFightAIMgr::OnWake() { events_.On(GE_BEGIN_LOADSCENE, this, &AutoFightAIMgr::OnMap); }

void AutoFightAIMgr::StartByItself() {
    if (!m_AutoFight) Switch(true, 0, {.endsWithMap = CPlayerObject::IsInDungeon()});
}

void AutoFightAIMgr::StrikeBack(std::int64_t attacker) {
    Switch(true, 0, {.endsWithMap = CPlayerObject::IsInDungeon(), .strikesBack = true, .attackers = {attacker}});
}

// Switching off also clears begun_, so later map loads do nothing until a new fight is bound to
// its map.
void AutoFightAIMgr::OnMap() {
    if (begun_.endsWithMap) SetAutoFight(false);
}

void AutoFightAIMgr::Switch(bool fights, int by, Beginning begun) {
    begun_ = std::move(begun);  // first: the fight begins with a search, which may have to spare players
    if (fights == m_AutoFight) return;
    if (!m_FightBehavior) BuildTree();
    m_AutoFight = fights;
    if (fights) {
        m_SuspendDelayCount = 0;
        // The reset has to come before SetRunning: a search made at the start would lose its
        // result if the nodes were cleared afterwards.
        m_FightBehavior->DoReset();
    }
    m_FightBehavior->SetRunning(fights);
    Fire(GE_AUTO_FIGHT, [&](EventParameter& p) { p.intParameter = fights, p.intParameter1 = by; });
}

void AutoFightAIMgr::SetIsSuspend(bool value) {
    m_IsSuspend = value;
    if (!value) {
        m_SuspendDelayCount = SuspendDelay;
    } else if (m_AutoFight) {
        // Copied first, because switching off overwrites begun_. The restarted fight would
        // otherwise forget its attackers and its bond to the map.
        Beginning begun = begun_;
        SetAutoFight(false);
        Switch(true, 0, std::move(begun));
    }
}

bool AutoFightAIMgr::IsTouching() { return !engine::Input::Touches().empty(); }

void AutoFightAIMgr::OnTick() {
    const auto fight = m_FightBehavior;  // a copy, because an update may replace the tree
    if (IsTouching()) m_LastOPTime = float(engine::Clock::RealTime());
    if (!fight || !fight->IsRunning() || m_IsSuspend) return;
    if (MainPlayer() && MainPlayer()->HasOrder()) return;  // the next cast would drop the order
    // With a delay of 1 and ticks of 0.4 seconds the count goes 0.6, 0.2, -0.2, so the fourth tick
    // is the first to update the tree.
    if (m_SuspendDelayCount > 0)
        m_SuspendDelayCount -= float(engine::Clock::Delta());
    else
        fight->DoUpdate();
}

void AutoFightAIMgr::Describe(engine::Class<AutoFightAIMgr>& c) {
    c.Name("AutoFightAIMgr").Base<engine::Component>();
    MEMBERS(c, Method, ReloadConfig, MoorPhSetAuto, BuildTree);
    MEMBERS(c, Property, LastOPTime);
    MEMBERS(c, Static, IsTouching);
    MEMBERS(c, StaticField, SuspendDelay);
    c.Property("Config", &AutoFightAIMgr::Config)
        .Property("AutoFight", &AutoFightAIMgr::AutoFight, &AutoFightAIMgr::SetAutoFight)
        .Property("IsSuspend", &AutoFightAIMgr::IsSuspend, &AutoFightAIMgr::SetIsSuspend);
}
