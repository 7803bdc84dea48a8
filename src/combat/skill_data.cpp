/*
 * Keeps the local player's learnt skills in step with the server and answers questions about them.
 * Requests go out with just a skill id; nothing changes locally until the reply arrives. Each
 * reply first updates the maps and then fires a game event, so listeners read the new state.
 * `Skills` holds one skill for each group, and `mSpare` holds further ones that move up when their
 * group falls empty. The cooldown list is passed on to the cast manager and not stored here.
 */
#include "combat/skill_data.h"

#include "actor/actor_object_mgr.h"
#include "actor/kinds/player_object.h"
#include "actor/player_data.h"
#include "combat/skill_cast_mgr.h"
#include "core/core_entry.h"
#include "core/event_mgr.h"
#include "core/game_event.h"
#include "core/log_mgr.h"
#include "core/missing_content.h"
#include "messages/skills.h"
#include "net/manager.h"
#include "script/config/config_data_mgr.h"
#include "world/preload_pool.h"

namespace {
SkillDataConfig& Config() { return ConfigDataMgr::Instance()->Skill(); }
int Profession() { return PlayerData::Instance()->BaseAttr.Prof(); }

int In(const auto& map, int key) {
    // Uses `find` and not `[]`, so that a mere question adds no entry to the map.
    const auto found = map.find(key);
    return found == map.end() ? 0 : found->second;
}

template <class Request>
void Ask(int skill) {
    Request request;
    request.ID = skill;
    CoreEntry::netMgr()->send(request);
}
}  // namespace

// Bound at construction, while the other handlers wait for `RegisterNetMsg`.
SkillData::SkillData() { events_.On(GE_SKILL_CDLIST, this, &SkillData::OnSkillCDList); }

void SkillData::RegisterNetMsg() {
    events_.On(GE_CLEANUP_USER_DATA, this, &SkillData::OnCleanupUserData);
    NetMgr& net = *CoreEntry::netMgr();
    net.bind(this, &SkillData::OnSkillList);
    net.bind(this, &SkillData::OnSkillLearn);
    net.bind(this, &SkillData::OnSkillLevelUp);
    net.bind(this, &SkillData::OnSkillAdd);
    net.bind(this, &SkillData::OnSkillRemove);
}

int SkillData::GetSkill(int gid) const { return In(Skills, gid); }
int SkillData::GetSkillLv(int id) const { return In(mSkillLv, id); }

std::vector<int> SkillData::GetNormalAttack() const {
    const auto* skills = Config().GetNormalAttack(Profession());
    return skills ? *skills : std::vector<int>();
}

std::vector<int> SkillData::GetSkillList() const {
    std::vector<int> skills;
    if (const auto* groups = Config().GetSkillList(Profession()))
        for (const int group : *groups) skills.push_back(GetSkill(group));
    return skills;
}

float SkillData::GetSkillCD(int skillID) const {
    // Without a cast manager no cooldown can be running, so the answer is 0.
    const auto& casts = VRN_ModuleMgr::MM()->GSkillCastMgr;
    return casts ? casts->QuerySkillCDOverTime(skillID) : 0;
}

void SkillData::SendLearnRequest(int id) { Ask<MsgData_cSkillLearn>(id); }
void SkillData::SendLevelUpRequest(int id) { Ask<MsgData_cSkillLevelUp>(id); }
void SkillData::SendFastLevelUpRequest(int id) { Ask<MsgData_cSkillFastLevelUp>(id); }

// ---- messages from the server

void SkillData::Learn(int id, int level) {
    // A missing row is only reported. The skill is still recorded below, because the server has
    // the say on what is learnt.
    if (!Config().GetSkillConfig(id) && !Config().GetPassiveSkillConfig(id))
        TellMissing(engine::Format("neither t_skill nor t_passiveskill has a row {0}", id));
    mSkillLv[id] = level;
    const int group = Config().GetSkillGroup(id);
    // `try_emplace` keeps the first skill of a group. If group 7 holds 701 and 702 arrives, group
    // 7 still shows 701 and 702 goes to `mSpare`.
    if (Skills.try_emplace(group, id).second) return;
    LogMgr::LogError("技能组重复 id:{0} gid:{1}", id, group);
    mSpare.push_back(id);
}

void SkillData::OnSkillList(const MsgData_sSkillListResult& list) {
    mIsTold = true;
    Skills.clear();
    mSpare.clear();
    for (const auto& skill : list.Skills) Learn(skill->ID, skill->Level);
    // Comes after the loop, so that `Skills` is complete when the pool is set up and when
    // listeners hear of the list.
    CoreEntry::gObjPoolMgr()->initSkillPool();
    Fire(GE_SKILL_LIST, EventParameter::Get());
}

void SkillData::OnSkillLearn(const MsgData_sSkillLearnResult& result) {
    if (result.Result == 0) Learn(result.ID, result.Level);
    // Fired for a refusal too: listeners must look at the result code, where 0 means success.
    Fire(GE_SKILL_LEARN, [&](EventParameter& p) { p.intParameter = result.Result, p.intParameter1 = result.ID; });
}

void SkillData::OnSkillLevelUp(const MsgData_sSkillLevelUp& result) {
    if (result.Result == 0) {
        // The old skill may have been a spare. Left in the list, it could come back when its group
        // falls empty.
        std::erase(mSpare, result.OldID);
        const int group = Config().GetSkillGroup(result.OldID);
        if (group == Config().GetSkillGroup(result.NewID)) {  // replaced in place, which keeps the groups' order
            Skills[group] = result.NewID;
            mSkillLv[result.NewID] = result.Level;
        } else {
            Skills.erase(group);
            Learn(result.NewID, result.Level);
        }
        // The player's own bindings still name the old skill id. They are renewed before the event
        // below goes out; there may be no player object yet.
        if (const auto& player = CoreEntry::gActorMgr()->MainPlayer) {
            player->ReBindSkill();
            player->RebindSkillButton();
        }
    }
    Fire(GE_SKILL_LEVEL_UP, [&](EventParameter& p) {
        p.intParameter = result.Result;
        p.intParameter1 = result.OldID;
        p.intParameter2 = result.NewID;
    });
}

void SkillData::OnSkillAdd(const MsgData_sSkillAdd& added) {
    Learn(added.ID, added.Level);
    Fire(GE_SKILL_ADD, added.ID);
}

void SkillData::OnSkillRemove(const MsgData_sSkillRemove& removed) {
    mSkillLv.erase(removed.ID);
    std::erase(mSpare, removed.ID);
    const int group = Config().GetSkillGroup(removed.ID);
    // Losing a spare must not empty its group, so the group goes only when it shows the removed
    // skill.
    if (GetSkill(group) == removed.ID) Skills.erase(group);
    // Fills just the groups that have no skill. With group 7 showing 701 and 702 spare, removing
    // 701 empties the group and this puts 702 there.
    for (const int id : mSpare) Skills.try_emplace(Config().GetSkillGroup(id), id);
    Fire(GE_SKILL_REMOVE, removed.ID);
}

// The message may arrive before the first map, which creates the modules: create them here.
void SkillData::OnSkillCDList(const MsgData_sSkillCDList& list) {
    VRN_ModuleMgr& modules = *VRN_ModuleMgr::MM();
    if (!modules.GSkillCastMgr) modules.Initialize();
    // Tested again because the manager may still be null after `Initialize`; the list is then
    // dropped.
    if (modules.GSkillCastMgr) modules.GSkillCastMgr->OnSkillCDList(list);
}

void SkillData::OnCleanupUserData() {
    // From here until the next skill list, `IsTold` lets callers tell "not known yet" from "has no
    // skills".
    mIsTold = false;
    Power = 0;
    Skills.clear();
    mSpare.clear();
}
