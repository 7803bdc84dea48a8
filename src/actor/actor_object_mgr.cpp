#include "actor/actor_object_mgr.h"

#include <algorithm>

#include "actor/kinds/monster_object.h"
#include "actor/kinds/npc_object.h"
#include "actor/kinds/other_player.h"
#include "actor/kinds/pet_object.h"
#include "actor/kinds/player_object.h"
#include "actor/kinds/robot_player.h"
#include "core/common_setting.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "engine/objects/frame.h"
#include "engine/services/log.h"

namespace {

using ActorList = ActorObjectMgr::ActorList;

auto Find(ActorList& list, auto matches) {
    return std::ranges::find_if(list, [&](const auto& actor) { return actor && matches(*actor); });
}

CActorObject* First(ActorList& list, auto matches) {
    auto it = Find(list, matches);
    return it == list.end() ? nullptr : it->Get();
}

bool RemoveFirst(ActorList& list, auto matches) {
    auto it = Find(list, matches);
    if (it == list.end()) return false;
    list.erase(it);
    return true;
}

auto HasServerID(std::int64_t id) {
    return [id](const CActorObject& actor) { return actor.serverID == id; };
}
auto HasEntityID(int id) {
    return [id](const CActorObject& actor) { return actor.m_nEntity == id; };
}
auto HasConfigID(int id) {
    return [id](const CActorObject& actor) { return actor.m_ConfigID == id; };
}

}  // namespace

void ActorObjectMgr::OnBegin() {
    events_.On(GE_CLEANUP_USER_DATA, this, &ActorObjectMgr::OnClearnData);
    m_BehitEffectLimit = CommonSetting::Instance()->GetIntValue("BEHIT_COUNT_LIMIT");
}

void ActorObjectMgr::OnTick() {
    if (m_BehitEffectTime.empty()) return;
    std::erase_if(m_BehitEffectTime, [now = engine::Clock::RealTime()](double end) { return end <= now; });
}

ActorList* ActorObjectMgr::ListOf(CActorObject* actor) {
    if (dynamic_cast<CPlayerObject*>(actor) || dynamic_cast<VRN_COtherPlayer*>(actor)) return &mPlayerList;
    if (dynamic_cast<CMonsterObject*>(actor)) return &mMonsterList;
    if (dynamic_cast<CNpcObject*>(actor)) return &mNPCList;
    if (dynamic_cast<CPetObject*>(actor)) return &mPetList;
    if (dynamic_cast<VRN_CRobotPlayer*>(actor)) return &mRobotPlayerList;
    return nullptr;
}

void ActorObjectMgr::AddActorObj(CActorObject* actor) {
    ActorList* list = ListOf(actor);
    if (list && std::ranges::find(*list, actor) == list->end()) list->push_back(actor);
}

CActorObject* ActorObjectMgr::GetByServerID(ActorList& list, std::int64_t id) {
    return First(list, HasServerID(id));
}
CActorObject* ActorObjectMgr::GetByEntityID(ActorList& list, int id) { return First(list, HasEntityID(id)); }
bool ActorObjectMgr::RemoveByServerID(ActorList& list, std::int64_t id) {
    return RemoveFirst(list, HasServerID(id));
}
bool ActorObjectMgr::RemoveByEntityID(ActorList& list, int id) { return RemoveFirst(list, HasEntityID(id)); }

CActorObject* ActorObjectMgr::GetActorByServerID(std::int64_t serverID) {
    for (ActorList* list : ServerLists())
        if (CActorObject* actor = GetByServerID(*list, serverID)) return actor;
    return nullptr;
}

CActorObject* ActorObjectMgr::GetActorByEntityID(int entityID) {
    for (ActorList* list : ServerLists())
        if (CActorObject* actor = GetByEntityID(*list, entityID)) return actor;
    return nullptr;
}

CActorObject* ActorObjectMgr::GetActorByConfigID(int cfgid) {
    if (cfgid == 0) return MainPlayer.Get();
    for (ActorList* list : {&mMonsterList, &mNPCList, &mPetList})
        if (CActorObject* actor = First(*list, HasConfigID(cfgid))) return actor;
    return nullptr;
}

CActorObject* ActorObjectMgr::GetBoss() {
    return First(mMonsterList, [](CActorObject& actor) { return static_cast<CMonsterObject&>(actor).IsBoss(); });
}

ActorList ActorObjectMgr::GetAllActors() {
    ActorList all;
    for (ActorList* list : {&mPlayerList, &mMonsterList, &mNPCList, &mPetList, &mRobotPlayerList})
        all.insert(all.end(), list->begin(), list->end());
    return all;
}

bool ActorObjectMgr::RemoveActor(CActorObject* actor) { return actor && RemoveActorByServerID(actor->serverID); }

void ActorObjectMgr::Forget(const CActorObject& actor) {
    for (ActorList* list : {&mPlayerList, &mMonsterList, &mNPCList, &mPetList, &mRobotPlayerList})
        std::erase_if(*list, [&](const auto& entry) { return entry == &actor; });
}

bool ActorObjectMgr::RemoveActorByServerID(std::int64_t serverID) {
    return std::ranges::any_of(ServerLists(), [&](auto* list) { return RemoveByServerID(*list, serverID); });
}

bool ActorObjectMgr::RemoveActorByEntityID(int entityID) {
    return std::ranges::any_of(ServerLists(), [&](auto* list) { return RemoveByEntityID(*list, entityID); });
}

void ActorObjectMgr::ClearActor() {
    for (ActorList* list : {&mPlayerList, &mMonsterList, &mNPCList, &mPetList, &mRobotPlayerList}) list->clear();
    m_BehitEffectTime.clear();
}

void ActorObjectMgr::OnSwitchLineClear() {
    engine::LogWarning("OnSwitchLineClearActor");
    Fire(GE_OBJ_CLEAR);
}

void ActorObjectMgr::AutoSelectTarget(float distance) {
    if (CPlayerObject* player = MainPlayer.Get()) player->SelectTarget(player->AutoSelTarget(distance));
}

void ActorObjectMgr::AddBehitEffectTime(float time) {
    m_BehitEffectTime.push_back(engine::Clock::RealTime() + time);
}

bool ActorObjectMgr::BehitEffectLimit() { return std::ssize(m_BehitEffectTime) >= m_BehitEffectLimit; }
