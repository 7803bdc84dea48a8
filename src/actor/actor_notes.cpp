// Notes on actors for scripts: effects of buffs, skill cooldowns, and what the player does by itself.
#include "activities/quests/task_mgr.h"
#include "actor/actor_object.h"
#include "core/core_entry.h"
#include "engine/objects/frame.h"
#include "navigation/agents/auto_fight_mgr.h"

// ---- effects of buffs, which end after `time`

void CActorObject::SetBuffDamageReduction(int reduction, float time) {
    m_BuffDamageReduction = reduction;
    if (reduction != 0) RestartCall<&CActorObject::SetBuffDamageReduction0>(time);
}
void CActorObject::SetBuffDamageReduction0() { m_BuffDamageReduction = 0; }

void CActorObject::SetBuffDuelActor(engine::SceneObject* actor, float time) {
    m_BuffDuelActor = actor ? actor->Get<CActorObject>() : nullptr;
    if (actor) RestartCall<&CActorObject::SetBuffDuelActorNull>(time);
}
void CActorObject::SetBuffDuelActorNull() { m_BuffDuelActor = nullptr; }

void CActorObject::SetBuffDamageTransfer(engine::SceneObject* actor, float time) {
    m_BuffDamageTransfer = actor ? actor->Get<CActorObject>() : nullptr;
    if (actor) RestartCall<&CActorObject::SetBuffDamageTransferNull>(time);
}
void CActorObject::SetBuffDamageTransferNull() { m_BuffDamageTransfer = nullptr; }

// ---- other notes

void CActorObject::UpdateAutoState() {
    if (!CoreEntry::gAutoAIMgr()->AutoFight()) return;
    m_Player_atuostate = TaskMgr::Instance()->RunTaskType == 0 ? M_PLAYER_AUTO_GUAJI : M_PLAYER_AUTO_TASK;
}
void CActorObject::SetAutostate(int nType) { m_Player_atuostate = PLAYER_AUTO_STATE(nType); }

void CActorObject::SetCoolDownTime(int skillID) { m_castSkillCDMap[skillID] = float(engine::Clock::Now()); }
void CActorObject::ClearAllSkillCD() {
    for (auto& [skill, begin] : m_castSkillCDMap) begin = 0;
}

void CActorObject::ResetBehit() {
    CancelCalls<&CActorObject::ResetBehit>();
    bUserBehit = true;
}
