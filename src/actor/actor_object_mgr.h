#pragma once
#include <array>
#include <vector>

#include "core/event_mgr.h"
#include "engine/objects/object.h"

class CActorObject;
class CPlayerObject;

// All actors of the scene, in one list for each kind: `CoreEntry::gActorMgr()`. The getters of single lists return
// the list itself. Loop over a copy when actors may be added or removed meanwhile.
class ActorObjectMgr : public engine::Component {
public:
    using ActorList = std::vector<engine::Ref<CActorObject>>;

    engine::Ref<CPlayerObject> MainPlayer;

    void OnBegin() override;
    void OnTick() override;
    void AddActorObj(CActorObject* actor);

    CActorObject* GetActorByServerID(std::int64_t serverID);  // a player, monster, NPC or pet
    CActorObject* GetPlayerActorByServerID(std::int64_t serverID) { return GetByServerID(mPlayerList, serverID); }
    CActorObject* GetActorByEntityID(int entityID);
    CActorObject* GetActorByConfigID(int cfgid);
    CActorObject* GetBoss();

    ActorList GetAllActors();  // a copy
    ActorList& GetAllPlayerActors() { return mPlayerList; }
    ActorList& GetAllMonsterActors() { return mMonsterList; }
    ActorList& GetAllNPCActors() { return mNPCList; }
    ActorList& GetAllPetActors() { return mPetList; }
    ActorList& GetAllRobotActors() { return mRobotPlayerList; }

    bool RemoveActor(CActorObject* actor);   // removes the first actor with the same server id
    void Forget(const CActorObject& actor);  // removes exactly this actor
    bool RemoveActorByServerID(std::int64_t serverID);
    bool RemoveActorByEntityID(int entityID);
    void ClearActor();  // empties the lists; `MainPlayer` stays set

    // Search or change one of the lists that the getters above return.
    static CActorObject* GetByServerID(ActorList& list, std::int64_t serverID);
    static CActorObject* GetByEntityID(ActorList& list, int entityID);
    static bool RemoveByServerID(ActorList& list, std::int64_t serverID);
    static bool RemoveByEntityID(ActorList& list, int entityID);
    void OnClearnData() { ClearActor(); }

    void OnSwitchLineClear();
    void AutoSelectTarget(float distance);
    void AddBehitEffectTime(float time);
    bool BehitEffectLimit();  // true when no further hit effect may be shown

    static void Describe(engine::Class<ActorObjectMgr>& c);

private:
    ActorList* ListOf(CActorObject* actor);
    // The lists of the actors that have a server id, in the order of search.
    std::array<ActorList*, 4> ServerLists() { return {&mPlayerList, &mMonsterList, &mNPCList, &mPetList}; }

    ActorList mPlayerList, mNPCList, mMonsterList, mPetList, mRobotPlayerList;
    std::vector<double> m_BehitEffectTime;  // end time of each hit effect, in real time
    int m_BehitEffectLimit = 10;
    Listeners events_;
};
