#pragma once
#include <utility>
#include <vector>

#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/objects/object.h"

// Sends the local player to a place on any map for the scripts, and calls them back on arrival. Reached by
// `CoreEntry::gAutoPathFindMgr()`. Map 0 is the current map.
class AutoPathFindMgr : public engine::Component {
public:
    // Called once for each walk or flight. `finishType` is 0 when the player is within `distance` of the target,
    // and 1 when the walk has ended elsewhere. A walk that can't start ends in the next frame.
    using FinishAction = engine::Delegate<void(int finishType, EventParameterPtr extendData)>;

    void OnWake() override;
    void OnTick() override;

    // Both take over `extendData` and pass its numbers and its text to the action; null: those of the last call.
    // They return false while a teleport is under way. `clearFinishAction` drops an action that still waits;
    // otherwise that action is called, because its walk has ended.
    bool AutoMoveToPos(engine::Vec3 targetPos, int mapId, FinishAction action, EventParameterPtr extendData,
                       float distance, bool clearFinishAction);
    bool AutoFlyToPos(engine::Vec3 targetPos, int mapId, FinishAction action, EventParameterPtr extendData,
                      float distance);
    void Finish(int finishType);

    // Exists while the player's model is replaced. The old model's walk ends, but the journey goes on if the new
    // model continues it.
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

    // Returns `pos`, moved towards `from` by `r` on both ground axes.
    static engine::Vec3 GetNearPoint(engine::Vec3 from, engine::Vec3 pos, float r);

    static void Describe(engine::Class<AutoPathFindMgr>& c);

private:
    // The call of an action. The scripts get a new object each time: they may keep it, or pass it back with the
    // next walk.
    struct End {
        FinishAction action;
        int finishType;
        EventParameterPtr data;
        void Tell() const;
    };
    End TakeAction(int finishType);

    void Start(engine::Vec3 targetPos, int mapId, FinishAction action, EventParameterPtr extendData,
               float distance);
    void OnPathFindStateChange();
    void OnTeleport(EventArg event);
    void Forget();
    bool IsThere() const;
    bool HasArrived() const;
    bool IsOnTheWay();
    engine::Vec3 BeforeTarget() const;  // one step short of the target

    std::vector<End> m_Replaced;  // of walks that a newer order has replaced: called in the next frame
    bool m_IsAutoFinding = false;
    float m_FlightTime = 0;  // seconds left for a flight to arrive after the server's answer; 0: no flight
    int m_TargetMapId = 0;
    engine::Vec3 m_TargetPos{0};
    FinishAction m_Action;
    EventParameter m_ExtendData;
    bool m_LastPathFindState = false;
    bool m_IsChangingBody = false;
    float m_Distance = 1.5f;
    Listeners events_;
};
