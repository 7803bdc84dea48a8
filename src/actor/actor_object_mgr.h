#pragma once
#include <array>
#include <vector>

#include "core/event_mgr.h"
#include "engine/objects/object.h"

class CActorObject;
class CPlayerObject;

// All actors of the scene by kind, `CoreEntry::gActorMgr()`. The lists of one kind are the registry's own: walk a
// copy where actors may come or go.
class ActorObjectMgr : public engine::Component {
public:
    using ActorList = std::vector<engine::Ref<CActorObject>>;

    engine::Ref<CPlayerObject> MainPlayer;

    void OnBegin() override;
    void OnTick() override;
    void AddActorObj(CActorObject* actor);

    CActorObject* GetActorByServerID(std::int64_t serverID);  // players, monsters, NPCs, pets
    CActorObject* GetPlayerActorByServerID(std::int64_t serverID) { return GetByServerID(mPlayerList, serverID); }
    CActorObject* GetActorByEntityID(int entityID);
    CActorObject* GetActorByConfigID(int cfgid);
    CActorObject* GetBoss();

    ActorList GetAllActors();  // a new list
    ActorList& GetAllPlayerActors() { return mPlayerList; }
    ActorList& GetAllMonsterActors() { return mMonsterList; }
    ActorList& GetAllNPCActors() { return mNPCList; }
    ActorList& GetAllPetActors() { return mPetList; }
    ActorList& GetAllRobotActors() { return mRobotPlayerList; }

    bool RemoveActor(CActorObject* actor);   // the first one with its server id
    void Forget(const CActorObject& actor);  // exactly this one
    bool RemoveActorByServerID(std::int64_t serverID);
    bool RemoveActorByEntityID(int entityID);
    void ClearActor();  // the main player stays known

    // In the list of one kind.
    static CActorObject* GetByServerID(ActorList& list, std::int64_t serverID);
    static CActorObject* GetByEntityID(ActorList& list, int entityID);
    static bool RemoveByServerID(ActorList& list, std::int64_t serverID);
    static bool RemoveByEntityID(ActorList& list, int entityID);
    void OnClearnData() { ClearActor(); }

    void OnSwitchLineClear();
    void AutoSelectTarget(float distance);
    void AddBehitEffectTime(float time);
    bool BehitEffectLimit();  // enough hit effects live already

    static void Describe(engine::Class<ActorObjectMgr>& c);

private:
    ActorList* ListOf(CActorObject* actor);
    // Those whom the server knows, in the order of search.
    std::array<ActorList*, 4> ServerLists() { return {&mPlayerList, &mMonsterList, &mNPCList, &mPetList}; }

    ActorList mPlayerList, mNPCList, mMonsterList, mPetList, mRobotPlayerList;
    std::vector<double> m_BehitEffectTime;  // until when each lives, in real time
    int m_BehitEffectLimit = 10;
    Listeners events_;
};
