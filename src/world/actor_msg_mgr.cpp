/*
 * Turns the server's reports about objects in the scene into actors and entities, spread over
 * several frames. `OnEnterScene` reads a record, and `Enter` queues it, holds it back or hands it
 * to another manager. Once the scene is loaded, `OnTick` works through the queue, and the row in
 * `kObjectKinds` says how a type is created. Records stay in `mSceneDataList` after the creation,
 * for queries and new bodies. Messages about an object that isn't there yet wait under its id
 * until it is. Leaving takes an object out of the lists, but a dying actor stays until its death
 * has ended.
 */
#include "world/actor_msg_mgr.h"

#include <algorithm>

#include "activities/dungeons/fuben_msg_mgr.h"
#include "actor/actor_object_mgr.h"
#include "actor/kinds/main_player.h"
#include "actor/kinds/other_player.h"
#include "actor/player_data.h"
#include "actor/states/actor_state.h"
#include "assets/package_cache.h"
#include "combat/buff_mgr.h"
#include "combat/combat_records.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/game_time_mgr.h"
#include "core/log_mgr.h"
#include "core/missing_content.h"
#include "core/ui_util.h"
#include "engine/objects/frame.h"
#include "engine/services/log.h"
#include "engine/services/text.h"
#include "messages/items.h"
#include "messages/scene.h"
#include "navigation/maps/map_mgr.h"
#include "navigation/maps/map_types.h"
#include "script/config/config_data_mgr.h"
#include "world/actor_loader.h"
#include "world/entity_mgr.h"
#include "world/move_msg_hub.h"
#include "world/preload_pool.h"

namespace {

// One instance for each record type gives the table plain function pointers with the same
// signature, although the records differ.
template <class Record>
std::shared_ptr<MsgData> Read(NetReadBuffer& in) {
    std::shared_ptr<MsgData> record = MakeRecord<Record>();
    record->unpack(in);
    return record;
}

// The cast isn't checked at run time, so the caller must already know the record's type, from its
// `EntityType` or its row in `kObjectKinds`.
template <class Record>
Record& As(const std::shared_ptr<MsgData>& record) {
    return static_cast<Record&>(*record);
}

// How the client treats each type of object that the server reports. A new type needs only a row here.
struct ObjectKind {
    EntityType type;
    // When this is null, `OnEnterScene` ignores the object silently, while a type without a row is
    // reported as broken.
    std::shared_ptr<MsgData> (*read)(NetReadBuffer&);  // its enter message; null for types that aren't shown
    void (*create)(ActorLoader&, const std::shared_ptr<MsgData>& record);
    void (*remove)(std::int64_t id) = nullptr;  // null for actors: some still have to play their death
};

// Fits only loader methods that take the record by const reference. `LoadOtherPlayer` takes a
// shared pointer, so players need `CreateOtherPlayer` instead.
template <class Record>
using Load = engine::SceneObject* (ActorLoader::*)(const Record&);

// The row of a type whose objects a function of the loader creates.
template <class Record, Load<Record> load>
constexpr ObjectKind Loaded(EntityType type, void (*remove)(std::int64_t id) = nullptr) {
    // `load` is a template argument, so the lambda captures nothing and can convert to the plain
    // function pointer in the row.
    const auto create = [](ActorLoader& loader, const std::shared_ptr<MsgData>& record) {
        (loader.*load)(As<Record>(record));
    };
    return {type, Read<Record>, create, remove};
}

// `find` and `forget` must belong to the same kind of entity. The entity is looked up first,
// because after `forget` the id no longer leads to it, and it is recycled last, when the manager
// has let go of it.
template <CEntity* (EntityMgr::*find)(std::int64_t), bool (EntityMgr::*forget)(std::int64_t)>
void Remove(std::int64_t id) {
    EntityMgr& entities = *CoreEntry::gEntityMgr();
    CEntity* entity = (entities.*find)(id);
    (entities.*forget)(id);
    if (entity) entity->RecycleObj();
}

// Passes shared ownership on, so the loader can keep the record beyond this call.
void CreateOtherPlayer(ActorLoader& loader, const std::shared_ptr<MsgData>& record) {
    loader.LoadOtherPlayer(std::static_pointer_cast<MsgData_sSceneObjectEnterHuman>(record));
}
// A drop gets no actor or entity here. Listeners receive the whole record with the event and show
// it themselves.
void ShowDrop(ActorLoader&, const std::shared_ptr<MsgData>& record) {
    Fire(GE_OBJ_ITEM_ENTER, [&](EventParameter& p) { p.objParameter = engine::Value(record); });
}
// Listeners may also get ids that they don't know, because `Enter` discards the drops of other
// players without announcing them.
void RemoveDrop(std::int64_t id) { Fire(GE_OBJ_ITEM_LEAVE, id); }

constexpr ObjectKind kObjectKinds[] = {
    {EntityType::EnEntType_Item, Read<MsgData_sSceneObjectEnterItem>, ShowDrop, RemoveDrop},
    {EntityType::EnEntType_Player, Read<MsgData_sSceneObjectEnterHuman>, CreateOtherPlayer},
    Loaded<MsgData_sSceneObjectEnterMonster, &ActorLoader::LoadMonster>(EntityType::EnEntType_Monster),
    Loaded<MsgData_sSceneObjectEnterNPC, &ActorLoader::LoadNPC>(EntityType::EnEntType_NPC),
    Loaded<MsgData_sSceneObjectEnterPet, &ActorLoader::LoadPet>(EntityType::EnEntType_Pet),
    Loaded<MsgData_sSceneObjectEnterBiaoChe, &ActorLoader::LoadBiaoChe>(EntityType::EnEntType_BiaoChe),
    Loaded<MsgData_sSceneObjectEnterPatrolObj, &ActorLoader::LoadPatrol>(EntityType::EnEntType_Patrol),
    Loaded<MsgData_sSceneObjectEnterStaticObj, &ActorLoader::LoadStaticObj>(
        EntityType::EnEntType_StaticObj,
        Remove<&EntityMgr::GetPortalByServerID, &EntityMgr::RemovePortalByServerID>),
    Loaded<MsgData_sSceneObjectEnterCollection, &ActorLoader::LoadCollection>(
        EntityType::EnEntType_GatherObj,
        Remove<&EntityMgr::GetCollectionByServerID, &EntityMgr::RemoveCollectionByServerID>),
    Loaded<MsgData_sSceneObjectEnterTrap, &ActorLoader::LoadTrap>(
        EntityType::EnEntType_Trap, Remove<&EntityMgr::GetTrapByServerID, &EntityMgr::RemoveTrapByServerID>),
    {EntityType::EnEntType_Duke, nullptr, nullptr},
};

// Null means that the type has no row. The result points into the constant table, so it stays
// valid.
const ObjectKind* KindOf(EntityType type) {
    const auto kind = std::ranges::find(kObjectKinds, type, &ObjectKind::type);
    return kind == std::end(kObjectKinds) ? nullptr : kind;
}

// Returns the name of the player with this id, or of the master of the pet with this id. Also finds players beyond
// the limit, who have no actor.
std::string NameOfPlayer(const VRN_ActorMsgMgr& scene, std::int64_t id) {
    auto record = scene.GetEntityData(id);
    // `pet` points into the record that the next assignment may release. That works because
    // `Owner` is read before `record` is replaced.
    if (const auto* pet = dynamic_cast<const MsgData_sSceneObjectEnterPet*>(record.get()))
        record = scene.GetEntityData(pet->Owner);
    // A null record passes through the cast as null, so an unknown id, or a pet whose master is
    // unknown, gives an empty name.
    const auto* player = dynamic_cast<const MsgData_sSceneObjectEnterHuman*>(record.get());
    return player ? UiUtil::GetNetString(player->RoleName) : "";
}

// Returns null when the object isn't in the scene.
CEntity* Present(std::int64_t id) {
    // Actors are asked first, so an actor wins if an entity has the same id. Drops aren't looked
    // up here at all.
    if (CActorObject* actor = CoreEntry::gActorMgr()->GetActorByServerID(id)) return actor;
    EntityMgr& entities = *CoreEntry::gEntityMgr();
    if (CEntity* collection = entities.GetCollectionByServerID(id)) return collection;
    if (CEntity* portal = entities.GetPortalByServerID(id)) return portal;
    return entities.GetTrapByServerID(id);
}

}  // namespace

void VRN_ActorMsgMgr::OnBegin() {
    events_.On(GE_BEGIN_LOADSCENE, this, &VRN_ActorMsgMgr::OnSceneBeforeLoading);
    events_.On(GE_AFTER_LOADSCENE, this, &VRN_ActorMsgMgr::OnSceneLoaded);
    events_.On(GE_OBJ_ENTER_SCENE, this, &VRN_ActorMsgMgr::OnEnterScene);
    events_.On(GE_OBJ_LEAVE_SCENE, this, &VRN_ActorMsgMgr::OnLeaveScene);
    events_.On(GE_OBJ_CLEAR, this, &VRN_ActorMsgMgr::OnClearObj);
    events_.On(GE_OBJ_CLEAR_ALL, this, &VRN_ActorMsgMgr::OnClearAllObj);
    events_.On(GE_SC_OBJ_DEAD, this, &VRN_ActorMsgMgr::OnObjectDead);
    events_.On(GE_ASSET_DOWNLOAD_COMPLETE, this, &VRN_ActorMsgMgr::ReplaceDefaultModels);
    ListenToUpdates();
}

// ---- objects enter the scene

void VRN_ActorMsgMgr::OnEnterScene(EventArg event) {
    // `Need` is used because the event is meaningless without its buffer.
    const auto in = event->objParameter.Need<std::shared_ptr<NetReadBuffer>>();
    // The head is read only to learn the id, type and map. The position is then set back, because
    // the full record is unpacked from the same start.
    const auto start = in->pos;
    MsgData_sSceneObjectEnterHead head;
    head.unpack(*in);
    in->pos = start;
    // Must come before the test for presence. Otherwise the dying actor would still count as
    // present, and the new object would be taken for a repetition and not appear.
    EndLeave(head.Guid);
    const auto type = EntityType(head.ObjType);
    const auto isThisOne = [&](const SceneObj& entry) { return entry.id == head.Guid; };
    // An object can be known in two stages: still queued, or already created. In both cases the
    // repeated record is dropped and only its type is compared.
    if (std::any_of(mSceneCache.begin(), mSceneCache.end(), isThisOne) || Present(head.Guid))
        return CheckType(head.Guid, type);
    // Objects of another map are refused before anything is stored about them.
    if (const auto map = MapMgr::Instance()->GetCurMapUID(); head.Mapid != map)
        return engine::LogWarning(engine::Format(
            "An object doesn't appear: its Mapid is {0}, but the map's MapUID is {1}", head.Mapid, map));
    if (!GetEntityData(head.Guid)) messages_.erase(head.Guid);  // they are about its earlier life
    // The type comes from the network, so it may have no row. `Spawn` relies on this check and
    // doesn't repeat it.
    const ObjectKind* kind = KindOf(type);
    if (!kind) return TellBroken(engine::Format("An object doesn't appear: there is no ObjType {0}", int(type)));
    if (kind->read) Enter(type, kind->read(*in), head.Guid);
}

// The server may send an object again, but another object must not have the same id.
void VRN_ActorMsgMgr::CheckType(std::int64_t id, EntityType type) const {
    // The record list is asked first. If no source knows the id, `present` keeps the value of
    // `type` and nothing is reported.
    const auto known = std::ranges::find(mSceneDataList, id, &SceneObj::id);
    EntityType present = type;
    if (known != mSceneDataList.end())
        present = known->type;
    else if (id == PlayerData::Instance()->RoleID)  // the list has neither the local player nor portals
        present = EntityType::EnEntType_Player;
    else if (CoreEntry::gEntityMgr()->GetPortalByServerID(id))
        present = EntityType::EnEntType_StaticObj;
    if (present != type)
        TellBroken(engine::Format(
            "An object with ObjType {0} doesn't appear, because an object with ObjType {1} already has its Guid",
            int(type), int(present)));
}

// Removes a dying actor at once when its object enters the scene again.
void VRN_ActorMsgMgr::EndLeave(std::int64_t id) {
    // The list is emptied before the loop and refilled with the actors that stay, so removing an
    // actor can't disturb the iteration.
    for (const ActorRef& actor : std::exchange(mLeaveCache, {}))
        if (actor && actor->serverID == id)
            engine::Guard("removing an actor", [&] { RemoveActor(*actor.Get()); });
        else
            mLeaveCache.push_back(actor);
}

void VRN_ActorMsgMgr::Enter(EntityType type, std::shared_ptr<MsgData> record, std::int64_t id) {
    // An actor may come into sight some time after its death. Then it lies there, and doesn't die again when the
    // server repeats its death. It lies down before a revival is applied that has arrived meanwhile.
    const auto lieDownIfDead = [&](const auto& es) {
        // With `MaxHp` 100 and `CurHp` 0 the actor lies down. With `MaxHp` 0 the record says
        // nothing about death, and the actor stands.
        if (es.MaxHp > 0 && es.CurHp <= 0)
            WhenPresent<CActorObject>(id, {GE_OBJ_ENTER_SCENE, 0}, [](auto& actor) { actor.LieDead(); });
    };
    switch (type) {
        case EntityType::EnEntType_StaticObj:
            // Portals skip the queue and are created at once, even while `OnTick` is still waiting
            // for the scene. They aren't entered in `mSceneDataList` either, so `GetEntityData`
            // finds no record for them.
            return Spawn({type, id, std::move(record)});
        case EntityType::EnEntType_Player: {
            auto human = std::static_pointer_cast<MsgData_sSceneObjectEnterHuman>(record);
            // Done before the player may be held back: the message then waits under the id until
            // the player gets an actor.
            lieDownIfDead(*human);
            if (mIsPvp && !HasRoomForPlayer()) return HoldBack(std::move(human), id);
            // This player may have been waiting since an earlier report. Without this, the old
            // record would stay in `mBackPlayers` although the player is now queued.
            FreePlaceOf(id);
            break;
        }
        case EntityType::EnEntType_Monster:
            lieDownIfDead(As<MsgData_sSceneObjectEnterMonster>(record));
            if (map_types::HoldsMonstersBack(CoreEntry::flags.gCurrentMapDesc.GetOr<int>("type"))) {
                // A monster that is held back is neither queued nor present, so a repeated report
                // gets this far. The test keeps its record from being listed twice.
                if (!GetEntityData(id)) mSceneDataList.push_back({type, id, record});
                // The monster doesn't enter `mSceneCache` now. It is queued when `CreateMonster`
                // is called with its record.
                FubenMsgMgr::Instance()->AddMonster(
                    std::static_pointer_cast<MsgData_sSceneObjectEnterMonster>(record));
                return;
            }
            break;
        case EntityType::EnEntType_Item: {
            const auto& item = As<MsgData_sSceneObjectEnterItem>(record);
            // Drops that belong to someone else leave no trace: no record, no event and no place
            // in the queue.
            if (item.Owner != PlayerData::Instance()->RoleID) return;
            CacheSceneObj(type, id, record);
            // This event goes out at once, whereas `GE_OBJ_ITEM_ENTER` follows only when `OnTick`
            // reaches the drop in the queue.
            Fire(GE_ITEM_DROP, [&](EventParameter& p) {
                p.intParameter = item.ConfigID;
                p.intParameter1 = item.Count;
                p.longParameter = item.Source;
            });
            return;
        }
        default:
            break;
    }
    CacheSceneObj(type, id, std::move(record));
}

// Both lists share one record. The queue's entry goes when the object is created, the other one
// when the object leaves or the scene is cleared.
void VRN_ActorMsgMgr::CacheSceneObj(EntityType type, std::int64_t id, std::shared_ptr<MsgData> record) {
    mSceneCache.push_back({type, id, record});
    mSceneDataList.push_back({type, id, std::move(record)});
}

// ---- players beyond the limit

bool VRN_ActorMsgMgr::HasRoomForPlayer() const {
    // The list also contains the local player.
    const int there = int(CoreEntry::gActorMgr()->GetAllPlayerActors().size()) - 1;
    // Queued players count as well, or a burst of reports in one frame would exceed the limit.
    // With a limit of 50, 45 listed players and 6 queued ones, 44 + 6 = 50 isn't below 50, so the
    // next player waits.
    return there + GetCacheNumber(EntityType::EnEntType_Player) < mMaxPlayerNum;
}

// A player takes the place that was freed last, or a new one at the end when there is no free
// place. A player who already waits keeps the first record.
void VRN_ActorMsgMgr::HoldBack(Human player, std::int64_t id) {
    for (const Human& waiting : mBackPlayers)
        if (waiting && waiting->Guid == id)
            return engine::LogError(engine::Format("玩家已经在缓存中 guid:{0}", engine::ToText(id)));
    if (freePlaces_.empty()) {
        mBackPlayers.push_back(std::move(player));
    } else {
        mBackPlayers[freePlaces_.back()] = std::move(player);
        freePlaces_.pop_back();
    }
}

// The place is emptied, not erased, because `freePlaces_` holds indices and erasing would shift
// the places behind it. Does nothing for an id that isn't waiting.
void VRN_ActorMsgMgr::FreePlaceOf(std::int64_t id) {
    const auto place = std::ranges::find_if(mBackPlayers, [&](const Human& p) { return p && p->Guid == id; });
    if (place == mBackPlayers.end()) return;
    *place = nullptr;
    freePlaces_.push_back(std::size_t(place - mBackPlayers.begin()));
}

// Queues at most one waiting player per call, the one with the lowest place, which needn't be the
// one who has waited longest because places are reused.
void VRN_ActorMsgMgr::PromotePlayer() {
    if (!mIsPvp || !HasRoomForPlayer()) return;
    for (std::size_t place = 0; place < mBackPlayers.size(); ++place) {
        Human player = std::exchange(mBackPlayers[place], nullptr);
        if (!player) continue;
        freePlaces_.push_back(place);
        // The place has already been freed, so a player who has an actor by now simply drops out
        // of the waiting list.
        if (Present(player->Guid)) continue;
        // Copied first, because the arguments of a call have no fixed order and `player` might be
        // moved from before its `Guid` is read.
        const std::int64_t id = player->Guid;
        return CacheSceneObj(EntityType::EnEntType_Player, id, std::move(player));
    }
}

// Keeps the records of waiting players up to date, so that an actor created later starts where the
// player is now.
void VRN_ActorMsgMgr::UpdateActorPos(std::int64_t id, int x, int y, int dir) {
    for (const Human& waiting : mBackPlayers)
        if (waiting && waiting->Guid == id) {
            waiting->PosX = x;
            waiting->PosY = y;
            waiting->Dir = dir;
        }
}

// ---- frame

void VRN_ActorMsgMgr::OnTick() {
    // While a scene loads, reports collect in the queue and messages wait.
    if (!bSceneLoaded) return;
    VRN_MoveMsgHub::Instance()->Update();
    const double start = engine::Clock::RealTime();
    double sum = 0;
    while (!mSceneCache.empty()) {
        // Tested before each object, with `sum` starting at 0, so slow creations still let the
        // queue advance. If objects are finished 1, 2 and 3 units after the start, `sum` is 1, 3
        // and 6: a limit of 5 stops before the fourth. New bodies and removals then wait for a
        // frame that empties the queue.
        if (sum > mMaxPrcessingTime) return DeliverMessages();
        // Taken out of the queue before the creation, so the entry isn't tried again in the next
        // frame, whatever `Create` does.
        const SceneObj entry = std::move(mSceneCache.front());
        mSceneCache.pop_front();
        engine::Guard("creating an object of the scene", [&] { Create(entry); });
        sum += engine::Clock::RealTime() - start;  // since the start: earlier objects count again
    }
    // Only one new body in each frame, to keep it short. Dead actors get theirs when they are revived.
    const auto next =
        std::ranges::find_if(mModelCache, [](const auto& actor) { return actor && !actor->IsDeath(); });
    // Clears the place in the list, so each listed actor is tried once until
    // `ReplaceDefaultModels` builds the list again.
    if (next != mModelCache.end()) ChangeBody(*std::exchange(*next, nullptr));
    DeliverMessages();
    // Actors whose death is still playing go back into the list. References that have become null
    // are dropped here.
    for (const ActorRef& actor : std::exchange(mLeaveCache, {})) {
        if (!actor) continue;
        const IActorState* state = actor->mActorState();
        if (state && !state->IsDeathEnd())
            mLeaveCache.push_back(actor);
        else
            engine::Guard("removing an actor", [&] { RemoveActor(*actor.Get()); });
    }
}

void VRN_ActorMsgMgr::Create(const SceneObj& entry) {
    // The object must exist before the target is restored, since the selection works on the actor.
    Spawn(entry);
    // Behind the messages that have waited: the target may have died or revived meanwhile.
    if (entry.id == lostTarget_)
        WhenPresent<CActorObject>(entry.id, {GE_SELECT_TARGET, 0}, [](auto& target) {
            CPlayerObject* player = MainPlayer();
            // Tested only when the message is handled: a target that the player has chosen in the
            // meantime has priority, and a dead one isn't selected.
            if (player && !player->m_SelectTargetObject && !target.IsDeath()) player->SelectTarget(&target);
        });
}

// Adds to the queue only, because `Enter` listed the record when it held the monster back.
void VRN_ActorMsgMgr::CreateMonster(const std::shared_ptr<MsgData_sSceneObjectEnterMonster>& monster) {
    mSceneCache.push_back({EntityType::EnEntType_Monster, monster->Guid, monster});
}

// The type must have a row with a `create` function. `OnEnterScene` ensures this: it passes on
// only types with a `read` function, and their rows have both.
void VRN_ActorMsgMgr::Spawn(const SceneObj& entry) {
    KindOf(entry.type)->create(*CoreEntry::gSceneLoader(), entry.record);
}

// ---- new bodies

void VRN_ActorMsgMgr::ChangeBody(CActorObject& old) {
    ActorObjectMgr& actors = *CoreEntry::gActorMgr();
    const std::int64_t id = old.serverID;
    const auto entry = std::ranges::find(mSceneDataList, id, &SceneObj::id);
    if (entry == mSceneDataList.end()) return;
    // The old actor is taken out of the manager first, so that the lookup after `Spawn` can find
    // only the new one under this id.
    actors.Forget(old);
    // The entry is copied into the lambda, because the iterator would become invalid if the
    // creation changed `mSceneDataList`.
    engine::Guard("creating a new body", [&, entry = *entry] { Spawn(entry); });
    // The old actor hands its state over only if the creation worked. Otherwise it is registered
    // again and stays in the scene with its default model.
    if (CActorObject* now = actors.GetActorByServerID(id))
        now->TakeOver(old);
    else
        actors.AddActorObj(&old);
}

// Actors with a default model get a new body in one of the next frames, if their own model is available now.
void VRN_ActorMsgMgr::ReplaceDefaultModels() {
    // The list is built anew from all actors, so an actor that still waits from an earlier
    // download isn't entered twice.
    mModelCache.clear();
    for (const ActorRef& actor : CoreEntry::gActorMgr()->GetAllActors()) {
        if (!actor) continue;
        actor->WearDownloaded();
        // The local player, for example, has no record from which a new body could be created.
        if (!CoreEntry::gObjPoolMgr()->StandInID(actor->object()) || !GetEntityData(actor->serverID)) continue;
        const LuaTable row = ConfigDataMgr::Instance()->Common().GetModelConfig(actor->m_resID);
        if (ABMgr::Instance()->TemplateIsReady(row.GetOr<std::string>("skl"))) mModelCache.push_back(actor);
    }
}

// ---- messages about objects that aren't in the scene yet

CEntity* VRN_ActorMsgMgr::Receiver(std::int64_t id) const {
    // While messages wait for an id, its object counts as absent even if it exists. New messages
    // thus queue up behind the older ones and can't overtake them.
    return messages_.contains(id) ? nullptr : Present(id);
}

void VRN_ActorMsgMgr::Receive(std::int64_t id, Message message) {
    if (CEntity* object = Receiver(id)) return message.handler(*object);
    std::vector<Message>& waiting = messages_[id];
    // Only the latest message of a topic counts, and it moves to the end: after topics A, B and A
    // again, B is handled first and then the new A.
    std::erase_if(waiting, [&](const Message& older) { return older.topic == message.topic; });
    waiting.push_back(std::move(message));
}

void VRN_ActorMsgMgr::DeliverMessages() {
    if (messages_.empty()) return;
    // Works on a copy of both managers' objects, since handlers may add or remove some.
    auto objects = CoreEntry::gEntityMgr()->GetAllEntities();
    for (const ActorRef& actor : CoreEntry::gActorMgr()->GetAllActors()) objects.push_back(actor);
    for (const auto& object : objects) {
        const std::int64_t id = object ? object->serverID : 0;
        if (!messages_.contains(id) || !Present(id)) continue;  // the number of a camp may be an actor's id
        // Keeps the entry until the end, so that messages that a handler causes wait for the next frame.
        for (const Message& message : std::exchange(messages_[id], {}))
            engine::Guard("a message about an object", [&] {
                // Looked up again for every message, because the handler before it may have
                // removed the object or given the id a new one.
                if (CEntity* receiver = Present(id)) message.handler(*receiver);
            });
        // If a handler has erased the entry, the index operator creates it again, empty, and it is
        // erased here. Messages that arrived during the loop keep it alive.
        if (messages_[id].empty()) messages_.erase(id);
    }
}

// ---- objects die

void VRN_ActorMsgMgr::OnObjectDead(const std::shared_ptr<MsgData_sObjDeadInfo>& death) {
    // The lambda holds the shared record, which may be needed long after this call if the actor
    // isn't there yet.
    WhenPresent<CActorObject>(death->ID, {GE_SC_OBJ_DEAD, 0}, [=, this](CActorObject& actor) {
        actor.StopRevive();
        actor.SetCurHp(0);  // `OnDead` does nothing when the actor already lies there
        if (actor.IsMainPlayer()) killer_ = NameOfPlayer(*this, death->KillerID);
        auto damage = std::make_shared<VRN_DamageParam>();
        // Null when the killer has no actor, for example a player beyond the limit. `killer_` can
        // still have that player's name, as it comes from the record.
        damage->attackActor = CoreEntry::gActorMgr()->GetActorByServerID(death->KillerID);
        damage->behitActor = &actor;
        damage->skillID = death->KillerSkillID;
        auto hit = std::make_shared<VRN_BehitParam>();
        hit->damgageInfo = damage;
        actor.OnDead(death->KillerSkillID, damage->attackActor.Get(), hit);
    });
}

// ---- objects leave the scene

void VRN_ActorMsgMgr::OnLeaveScene(const MsgData_sSceneObjectLeaveNotify& leave) {
    const auto id = std::int64_t(leave.ObjectID);
    VRN_MoveMsgHub::Instance()->Forget(id);
    // The player may be waiting without an actor, in which case there is nothing more to remove
    // than this place.
    FreePlaceOf(id);
    const auto forget = [&](auto& list) {
        const auto at =
            std::find_if(list.begin(), list.end(), [&](const SceneObj& entry) { return entry.id == id; });
        if (at != list.end()) list.erase(at);
    };
    forget(mSceneDataList);
    // Without this, an object that leaves before its turn would still be created, and nothing
    // would remove it afterwards.
    forget(mSceneCache);
    FubenMsgMgr::Instance()->RemoveMonster(id);
    messages_.erase(id);
    CoreEntry::gBuffMgr()->ForgetWaiting(id);  // otherwise the same player's next actor would get the buffs
    if (!bSceneLoaded) return PromotePlayer();

    const ObjectKind* kind = KindOf(EntityType(leave.ObjectType));
    // Objects that aren't actors have no death to play, so they go at once.
    if (kind && kind->remove) return kind->remove(id);
    CActorObject* actor = CoreEntry::gActorMgr()->GetActorByServerID(id);
    if (!actor) return PromotePlayer();  // it may have left `mSceneCache`
    const IActorState* state = actor->mActorState();
    if (state && !state->IsDeathEnd()) {
        const ActorRef dying(actor);
        // The server may report the same departure again while the actor is dying. It must be in
        // the list only once.
        if (std::find(mLeaveCache.begin(), mLeaveCache.end(), dying) == mLeaveCache.end())
            mLeaveCache.push_back(dying);
        // `OnTick` removes the actor when its death has ended. Until then no waiting player is
        // moved up in its place.
        return;
    }
    RemoveActor(*actor);
    PromotePlayer();
}

void VRN_ActorMsgMgr::RemoveActor(CActorObject& actor) {
    // The id and the kind are read before the recycling, because the events that follow need them
    // and the actor shouldn't be used any more by then.
    const std::int64_t id = actor.serverID;
    const bool isPlayer = dynamic_cast<VRN_COtherPlayer*>(&actor);
    actor.RecycleObj();
    Fire(GE_ACTOR_REMOVE, id);
    if (isPlayer) Fire(GE_OTHERPLAYER_LEAVE, id);
}

// ---- changes of the scene

void VRN_ActorMsgMgr::ClearCaches() {
    VRN_MoveMsgHub::Instance()->ClearCacheMoveHandlerPos();
    mSceneCache.clear();
    mSceneDataList.clear();
    messages_.clear();
    mLeaveCache.clear();
    mModelCache.clear();
    mBackPlayers.clear();
    // Must be cleared together with `mBackPlayers`: leftover indices would point past the end of
    // the empty list.
    freePlaces_.clear();
    ForgetTarget();
}

void VRN_ActorMsgMgr::OnSceneBeforeLoading() {
    bSceneLoaded = false;
    ClearCaches();
    // The limit matters only where this is true. On other maps `mMaxPlayerNum` keeps its old
    // value, which isn't consulted there.
    mIsPvp = MapMgr::Instance()->IsPKShow();
    if (!mIsPvp) return;
    const LuaTable map = ConfigDataMgr::Instance()->Map().GetMapConfig(MapMgr::Instance()->EnterMapId);
    // A map without a row gets a limit of 50 players.
    mMaxPlayerNum = map ? map.GetOr<int>("maxPersons") : 50;
}

// After a lost connection the server sends all objects again. The player's target stays selected if it returns
// soon: a target that has died meanwhile may appear again much later.
void VRN_ActorMsgMgr::OnClearObj() {
    constexpr double kSoon = 5;
    const CPlayerObject* player = MainPlayer();
    const CActorObject* target = player ? player->m_SelectTargetObject.Get() : nullptr;
    // If nothing is selected now, the target lost before is kept, so a second clearing before its
    // return doesn't forget it.
    const std::int64_t lost = target ? target->serverID : lostTarget_;
    Clear(true);
    VRN_TimeScaleTool::ResetValue();  // the boss whose clip would end the slow motion is gone
    // Set only after `Clear`, which forgets the target through `ClearCaches`.
    lostTarget_ = lost;
    RestartCall<&VRN_ActorMsgMgr::ForgetTarget>(kSoon);
}

void VRN_ActorMsgMgr::Clear(bool keepMainPlayer) {
    ClearCaches();
    ActorObjectMgr& actors = *CoreEntry::gActorMgr();
    CActorObject* player = keepMainPlayer ? actors.MainPlayer.Get() : nullptr;
    // The managers are emptied before anything is recycled, and the loops run over copies. The
    // player is left out of the recycling and registered again afterwards.
    const auto there = actors.GetAllActors();
    actors.ClearActor();
    for (const auto& actor : there)
        if (actor && actor.Get() != player) engine::Guard("removing an actor", [&] { actor->RecycleObj(); });
    if (player) actors.AddActorObj(player);
    EntityMgr& entities = *CoreEntry::gEntityMgr();
    const auto things = entities.GetAllEntities();
    entities.ClearObjs();
    for (const auto& thing : things)
        if (thing) engine::Guard("removing an object of the scene", [&] { thing->RecycleObj(); });
}

// ---- queries

std::shared_ptr<MsgData> VRN_ActorMsgMgr::GetEntityData(std::int64_t id) const {
    // Returns null for objects without a stored record, such as portals. Players beyond the limit
    // are found in the second list, although they have no actor.
    for (const SceneObj& entry : mSceneDataList)
        if (entry.id == id) return entry.record;
    for (const Human& waiting : mBackPlayers)
        if (waiting && waiting->Guid == id) return waiting;
    return nullptr;
}

// Counts only what still waits for its creation, not objects that already exist.
int VRN_ActorMsgMgr::GetCacheNumber(EntityType type) const {
    return int(
        std::count_if(mSceneCache.begin(), mSceneCache.end(), [&](const SceneObj& e) { return e.type == type; }));
}
