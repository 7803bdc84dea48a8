#pragma once
#include <deque>
#include <functional>
#include <unordered_map>
#include <vector>

#include "actor/actor_ref.h"
#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/objects/object.h"

class CActorObject;
class CEntity;
struct MsgData;
struct MsgData_sMonsterBelong;
struct MsgData_sObjDeadInfo;
struct MsgData_sPlayerShowChanged;
struct MsgData_sRevive;
struct MsgData_sRoleAttrInfoNotify;
struct MsgData_sSceneObjHoneYanLevel;
struct MsgData_sSceneObjectEnterHuman;
struct MsgData_sSceneObjectEnterMonster;
struct MsgData_sSceneObjectLeaveNotify;
struct MsgData_sStateChanged;
struct MsgData_sTriggerTrap;
struct MsgData_sViewChangeInfoNotify;

enum class EntityType : int {
    EnEntType_None = 0,
    EnEntType_Item = 1,
    EnEntType_Monster = 2,
    EnEntType_NPC = 3,
    EnEntType_Player = 4,
    EnEntType_StaticObj = 5,
    EnEntType_GatherObj = 6,
    EnEntType_Trap = 9,
    EnEntType_Duke = 11,
    EnEntType_Pet = 12,
    EnEntType_BiaoChe = 13,
    EnEntType_Patrol = 14,
};

// Creates scene objects, a few in each frame, when the server reports that they enter, and removes them when they
// leave: `CoreEntry::gSceneObjMgr()`.
class VRN_ActorMsgMgr : public engine::Component {
public:
    static inline int mMaxPlayerNum = 50;  // limit of other players, on maps where players fight
    float mMaxPrcessingTime = 0.2f;        // seconds; limits how long `OnTick` creates objects

    void OnBegin() override;
    void OnTick() override;

    // Returns the record with which an object entered the scene. Null when it has left, and for portals.
    std::shared_ptr<MsgData> GetEntityData(std::int64_t id) const;
    void UpdateActorPos(std::int64_t id, int x, int y, int dir);  // only for players beyond the limit
    // Changes the records of other players. Their next actors are created from them.
    void EachPlayerRecord(const std::function<void(MsgData_sSceneObjectEnterHuman&)>& change);
    int GetCacheNumber(EntityType type) const;
    // Creates a monster of a dungeon whose monsters appear only after a countdown.
    void CreateMonster(const std::shared_ptr<MsgData_sSceneObjectEnterMonster>& monster);
    void OnLoginResumed();  // after a lost connection
    // Replaces the actor by a new one, created from its record, because its model has changed. When that fails,
    // the old actor stays.
    void ChangeBody(CActorObject& old);

private:
    struct SceneObj {
        EntityType type;
        std::int64_t id;
        std::shared_ptr<MsgData> record;
    };
    using Human = std::shared_ptr<MsgData_sSceneObjectEnterHuman>;
    using Topic = std::pair<GameEvent, int>;  // the message, and the number of the attribute or state, or 0
    struct Message {
        Topic topic;
        std::function<void(CEntity&)> handler;
    };

    // Calls `handler` with the object: now, or once it is in the scene. Players beyond the limit may wait for
    // minutes. Until then, a later message replaces the older one with the same topic.
    template <class T, class F>
    void WhenPresent(std::int64_t id, Topic topic, F handler) {
        Receive(id, {topic, [=](CEntity& object) {
                         if (auto* receiver = dynamic_cast<T*>(&object)) handler(*receiver);
                     }});
    }
    void Receive(std::int64_t id, Message message);
    CEntity* Receiver(std::int64_t id) const;  // null while messages for this object have to wait
    void DeliverMessages();

    // ---- actor_msg_mgr.cpp: objects enter, die and leave
    void OnSceneBeforeLoading();
    void OnSceneLoaded() { bSceneLoaded = true; }
    void OnEnterScene(EventArg event);
    void OnLeaveScene(const MsgData_sSceneObjectLeaveNotify& leave);
    void OnObjectDead(const std::shared_ptr<MsgData_sObjDeadInfo>& death);
    void ReplaceDefaultModels();
    void OnClearObj();
    void OnClearAllObj() { Clear(false); }

    void CheckType(std::int64_t id, EntityType type) const;
    void Enter(EntityType type, std::shared_ptr<MsgData> record, std::int64_t id);
    void CacheSceneObj(EntityType type, std::int64_t id, std::shared_ptr<MsgData> record);
    bool HasRoomForPlayer() const;
    void HoldBack(Human player, std::int64_t id);
    void FreePlaceOf(std::int64_t id);  // removes a waiting player
    void PromotePlayer();
    void Create(const SceneObj& entry);
    void Spawn(const SceneObj& entry);
    void ForgetTarget() { lostTarget_ = 0; }
    void EndLeave(std::int64_t id);
    void RemoveActor(CActorObject& actor);
    void ClearCaches();
    void Clear(bool keepMainPlayer);

    // ---- scene_updates.cpp: changes to objects that have entered the scene
    void ListenToUpdates();
    void OnTriggerTrap(const MsgData_sTriggerTrap& trap);
    void OnCampEnter(EventArg event);
    void OnCampLeave(EventArg event);
    void OnCampUpdate(EventArg event);
    void OnPlayerPKMode();
    void OnSceneObjHongyanLevel(const MsgData_sSceneObjHoneYanLevel& level);
    void OnSceneMonsterBelong(const MsgData_sMonsterBelong& belong);
    void OnRoleAttrInfo(const MsgData_sRoleAttrInfoNotify& attrs);
    void OnViewChange(const MsgData_sViewChangeInfoNotify& view);
    void OnPlayerShowChanged(const MsgData_sPlayerShowChanged& change);
    void OnStateChanged(const MsgData_sStateChanged& change);
    void OnRevive(const MsgData_sRevive& revive);
    void OnPlayerDeath(EventArg event);
    void AskForRevival(CActorObject& player);
    void RequestRevival();
    void NoticeMissedRevival(CActorObject& player, const MsgData_sRoleAttrInfoNotify& attrs);

    ActorRef revives_;  // the local player, while the server hasn't answered an automatic request to revive it
    ActorRef fallen_;   // the local player, dead after a lost connection, until the server reports its health
    bool mIsPvp = false;
    bool bSceneLoaded = false;
    // Players beyond the limit, who wait until another player leaves. Free places in this list are reused, the
    // latest first.
    std::vector<Human> mBackPlayers;
    std::vector<std::size_t> freePlaces_;
    std::vector<SceneObj> mSceneDataList;  // objects that wait in `mSceneCache` or for a countdown, or are created
    std::deque<SceneObj> mSceneCache;      // objects that are still to be created
    std::unordered_map<std::int64_t, std::vector<Message>> messages_;  // wait for their objects, oldest first
    std::vector<ActorRef> mModelCache;  // actors with a default model whose own model has been downloaded
    std::vector<ActorRef> mLeaveCache;  // actors that have left, but are still playing their death
    std::int64_t lostTarget_ = 0;       // the player's target, which a lost connection has removed; 0: none
    std::string killer_;                // name of the player who killed the local player last, in person or by pet
    Listeners events_;
};
