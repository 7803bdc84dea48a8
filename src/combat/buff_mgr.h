#pragma once
#include <unordered_map>

#include "combat/combat_records.h"
#include "core/event_mgr.h"

// Brings the server's buffs to their actors, `CoreEntry::gBuffMgr()`. A buff may come before its actor: it waits.
class BuffMgr : public engine::Component {
public:
    void OnBegin() override;
    void OnTick() override;

    void AddBuff(const std::shared_ptr<BuffData>& buffData, CActorObject* TargetObj);
    void RemoveBuff(std::int64_t buffId, CActorObject* TargetObj);
    void UpdateBuff(const std::shared_ptr<BuffData>& buff);  // those at work keep what they have
    void CheckCacheBuff();
    void ForgetWaiting(std::int64_t targetID);  // the server tells all of an actor's buffs anew

    static void Describe(engine::Class<BuffMgr>& c);

private:
    void OnSceneBegin();
    std::vector<std::shared_ptr<BuffData>>::iterator Waiting(std::int64_t buffId);

    std::unordered_map<std::int64_t, ActorRef> buffList;  // who has it, by the server's number of the buff
    std::vector<std::shared_ptr<BuffData>> cacheBuff;     // in order of arrival
    float mLastTime = 0;                                  // seconds until those that wait are looked at
    Listeners events_;
};
