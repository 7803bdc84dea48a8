#pragma once
#include <array>
#include <vector>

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
    CActorObject* GetPlayerActorByServerID(std::int64_t serverID);
    CActorObject* GetMonsterActorByServerID(std::int64_t serverID);
    CActorObject* GetNPCActorByServerID(std::int64_t serverID);
    CActorObject* GetPetActorByServerID(std::int64_t serverID);
    CActorObject* GetActorByEntityID(int entityID);
    CActorObject* GetPlayerActorByEntityID(int entityID);
    CActorObject* GetMonsterActorByEntityID(int entityID);
    CActorObject* GetNPCActorByEntityID(int entityID);
    CActorObject* GetPetActorByEntityID(int entityID);
    CActorObject* GetRobotActorByEntityID(int entityID);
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
    bool RemovePlayerActorByServerID(std::int64_t serverID);
    bool RemoveMonsterActorByServerID(std::int64_t serverID);
    bool RemoveNPCActorByServerID(std::int64_t serverID);
    bool RemovePetActorByServerID(std::int64_t serverID);
    bool RemoveActorByEntityID(int entityID);
    bool RemovePlayerActorByEntityID(int entityID);
    bool RemoveMonsterActorByEntityID(int entityID);
    bool RemoveNPCActorByEntityID(int entityID);
    bool RemovePetActorByEntityID(int entityID);
    void ClearActor();  // the main player stays known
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
};
