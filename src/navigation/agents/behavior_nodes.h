#pragma once
#include <algorithm>
#include <memory>
#include <vector>

#include "engine/objects/ref.h"

// Behaviour trees that are built in code. A parent starts and stops its children through `SetRunning`, resets them
// before each iteration and updates them once a tick.
enum class BehaviorState : int { Stop = 0, Running = 1, Success = 2, Failure = 3 };  // Stop: ended without result

class VRN_BaseActionNode : public engine::Object {
public:
    bool IsRunning() const { return m_IsRunning; }
    virtual void SetRunning(bool value) {
        if (value == m_IsRunning) return;
        m_IsRunning = value;
        value ? DoStart() : DoStop();
    }
    virtual void DoReset() {}  // called before each iteration
    virtual void DoStart() {}
    virtual void DoStop() {}
    virtual BehaviorState DoUpdate() { return m_IsRunning ? BehaviorState::Running : BehaviorState::Stop; }

protected:
    bool m_IsRunning = false;
};
using BehaviorNode = std::unique_ptr<VRN_BaseActionNode>;

class VRN_CompositeNode : public VRN_BaseActionNode {
public:
    const std::vector<BehaviorNode>& Children() const { return m_Children; }
    void AddAction(BehaviorNode node) { m_Children.push_back(std::move(node)); }
    void RemoveAction(const VRN_BaseActionNode* node) {
        const auto found = std::ranges::find(m_Children, node, &BehaviorNode::get);
        if (found != m_Children.end()) m_Children.erase(found);
    }
    void DoReset() override {
        for (const auto& child : m_Children) child->DoReset();
    }

protected:
    std::vector<BehaviorNode> m_Children;
};

// Runs its children one after the other, as long as they succeed.
class VRN_SequenceNode : public VRN_CompositeNode {
public:
    void SetRunning(bool value) override;
    void DoReset() override;
    BehaviorState DoUpdate() override;

private:
    std::size_t m_Index = 0;
    int starts_ = 0;  // counts starts and stops, to notice those that a child causes in its update
};

// Runs all its children at the same time.
class VRN_ParallelNode : public VRN_CompositeNode {
public:
    enum ParallelMode { And = 0, Or = 1 };
    ParallelMode Mode = Or;
    void SetRunning(bool value) override;
    BehaviorState DoUpdate() override;
};

// Repeats one node. An iteration ends when the node returns anything but `Running`.
class VRN_RepeatNode : public VRN_BaseActionNode {
public:
    VRN_RepeatNode(BehaviorNode node, int number, float gap) : Target(std::move(node)), Number(number) {
        SetGapTime(gap);
    }
    BehaviorNode Target;
    int Number;  // number of iterations; below 1: no limit
    int Count() const { return m_Count; }
    float GapTime() const { return m_GapTime; }  // seconds between two iterations
    void SetGapTime(float value) { m_GapTime = std::max(0.0f, value); }
    float GapCount() const { return m_GapCount; }

    void SetRunning(bool value) override;
    void DoReset() override;
    BehaviorState DoUpdate() override;

private:
    bool GoesOn() const { return Number < 1 || m_Count < Number; }
    void Restart();
    int m_Count = 0;
    int starts_ = 0;  // counts starts and stops, to notice those that the target causes in its update
    float m_GapTime = 0;
    float m_GapCount = 0;
};

class VRN_WaitNode : public VRN_BaseActionNode {
public:
    explicit VRN_WaitNode(float duration) : Duration(duration) {}
    float Duration;
    float Count() const { return m_Count; }
    void DoReset() override { m_Count = 0; }
    BehaviorState DoUpdate() override;

private:
    float m_Count = 0;
};
