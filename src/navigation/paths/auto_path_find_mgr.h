#pragma once
#include <utility>

#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/objects/object.h"

// Sends the main player to a place in any map for the scripts and tells them when he is there,
// `CoreEntry::gAutoPathFindMgr()`. Map 0 is the current one.
class AutoPathFindMgr : public engine::Component {
public:
    // 0: he stands within `distance` of the target; 1: his walk ended elsewhere.
    using FinishAction = engine::Delegate<void(int finishType, EventParameterPtr extendData)>;

    void OnWake() override;
    void OnTick() override;

    // Both take over `extendData` and hand its numbers and its text to the action. False: a teleport is under way.
    // With `clearFinishAction` an action that still waits is dropped, otherwise it hears that its walk has ended.
    bool AutoMoveToPos(engine::Vec3 targetPos, int mapId, FinishAction action, EventParameterPtr extendData,
                       float distance, bool clearFinishAction);
    bool AutoFlyToPos(engine::Vec3 targetPos, int mapId, FinishAction action, EventParameterPtr extendData,
                      float distance);
    void Finish(int finishType);

    // While the player gets another body: the old one's walk ends, but not his way, if the new one takes it up.
    class ChangeOfBody {
    public:
        explicit ChangeOfBody(AutoPathFindMgr& mgr)
            : mgr_(mgr), outer_(std::exchange(mgr.m_IsChangingBody, true)) {}
        ~ChangeOfBody() {
            mgr_.m_IsChangingBody = outer_;
            if (!outer_) mgr_.OnPathFindStateChange();
        }
        ChangeOfBody(const ChangeOfBody&) = delete;

    private:
        AutoPathFindMgr& mgr_;
        bool outer_;
    };

    // The point before `pos`, by `r` on each axis, as seen from `from`.
    static engine::Vec3 GetNearPoint(engine::Vec3 from, engine::Vec3 pos, float r);

    static void Describe(engine::Class<AutoPathFindMgr>& c);

private:
    void Start(engine::Vec3 targetPos, int mapId, FinishAction action, EventParameterPtr extendData,
               float distance);
    void OnPathFindStateChange();
    void Forget();
    bool IsThere() const;
    engine::Vec3 BeforeTarget() const;  // where he is sent: a step short of the target

    bool m_IsAutoFinding = false;
    int m_TargetMapId = 0;
    engine::Vec3 m_TargetPos{0};
    FinishAction m_Action;
    EventParameter m_ExtendData;
    bool m_LastPathFindState = false;
    bool m_IsChangingBody = false;
    float m_Distance = 1.5f;
    Listeners events_;
};
