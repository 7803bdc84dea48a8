#include "navigation/agents/behavior_nodes.h"

#include "engine/objects/frame.h"

using enum BehaviorState;

// ---- sequence

void VRN_SequenceNode::SetRunning(bool value) {
    ++starts_;
    VRN_BaseActionNode::SetRunning(value);
    for (std::size_t i = 0; i < m_Children.size(); ++i) m_Children[i]->SetRunning(value && i == 0);
}

void VRN_SequenceNode::DoReset() {
    VRN_CompositeNode::DoReset();
    m_Index = 0;
}

BehaviorState VRN_SequenceNode::DoUpdate() {
    if (m_Index >= m_Children.size()) return Stop;
    const int starts = starts_;
    const BehaviorState state = m_Children[m_Index]->DoUpdate();
    if (starts != starts_) return m_IsRunning ? Running : Stop;
    if (state != Success) return state;
    m_Children[m_Index]->SetRunning(false);
    if (++m_Index == m_Children.size()) return Success;
    m_Children[m_Index]->SetRunning(true);
    return Running;
}

// ---- parallel

void VRN_ParallelNode::SetRunning(bool value) {
    m_IsRunning = value;
    for (const auto& child : m_Children) child->SetRunning(value);
}

BehaviorState VRN_ParallelNode::DoUpdate() {
    int results[4] = {};  // number of children in each state
    for (const auto& child : m_Children)
        if (child->IsRunning()) ++results[int(child->DoUpdate())];
    const int succeeded = results[int(Success)], failed = results[int(Failure)];
    if (results[int(Running)]) return Running;
    if (!succeeded && !failed) return Stop;
    return (Mode == And ? !failed : succeeded > 0) ? Success : Failure;
}

// ---- repeat

void VRN_RepeatNode::SetRunning(bool value) {
    ++starts_;
    VRN_BaseActionNode::SetRunning(value);
    if (Target) Target->SetRunning(value);
}

void VRN_RepeatNode::DoReset() {
    m_Count = 0;
    if (Target) Target->DoReset();
}

void VRN_RepeatNode::Restart() {
    Target->SetRunning(false);  // it may have been started while this node paused
    Target->DoReset();
    Target->SetRunning(true);
}

BehaviorState VRN_RepeatNode::DoUpdate() {
    if (!Target) return Stop;
    if (m_GapCount > 0) {
        m_GapCount -= float(engine::Clock::Delta());
        if (m_GapCount <= 0) {
            m_GapCount = 0;
            Restart();
        }
        return Running;
    }
    if (!Target->IsRunning()) return Stop;
    const int starts = starts_;
    const BehaviorState state = Target->DoUpdate();
    if (starts != starts_) return m_IsRunning ? Running : Stop;
    if (state == Running) return Running;
    Target->SetRunning(false);
    ++m_Count;
    if (!GoesOn()) return Stop;
    if (m_GapTime > 0)
        m_GapCount = m_GapTime;
    else
        Restart();
    return Running;
}

// ---- wait

BehaviorState VRN_WaitNode::DoUpdate() {
    m_Count += float(engine::Clock::Delta());
    return m_Count >= Duration ? Success : Running;
}
