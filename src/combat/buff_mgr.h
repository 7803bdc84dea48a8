#pragma once
#include <unordered_map>

#include "combat/combat_records.h"
#include "core/event_mgr.h"

// Adds the server's buffs to their actors. Reached by `CoreEntry::gBuffMgr()`. A buff may arrive before its actor
// is created: it waits here.
class BuffMgr : public engine::Component {
public:
    void OnBegin() override;
    void OnTick() override;

    void AddBuff(const std::shared_ptr<BuffData>& buffData, CActorObject* TargetObj);
    void RemoveBuff(std::int64_t buffId, CActorObject* TargetObj);
    void UpdateBuff(const std::shared_ptr<BuffData>& buff);  // changes waiting buffs only
    void CheckCacheBuff();
    void ForgetWaiting(std::int64_t targetID);  // all waiting buffs of an actor

    static void Describe(engine::Class<BuffMgr>& c);

private:
    void OnSceneBegin();
    void ForgetAllWaiting() { cacheBuff.clear(); }
    std::vector<std::shared_ptr<BuffData>>::iterator Waiting(std::int64_t buffId);

    std::unordered_map<std::int64_t, ActorRef> buffList;  // the actor that has a buff, by the buff's server id
    std::vector<std::shared_ptr<BuffData>> cacheBuff;     // buffs that wait for their actor, in order of arrival
    float TimeGap = 0.2f;                                 // seconds between two checks for their actors
    float mLastTime = 0;                                  // seconds until the next check
    Listeners events_;
};
