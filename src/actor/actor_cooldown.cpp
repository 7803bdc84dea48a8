// Skill cooldowns. The cast module (VRN_SkillCastMgr) keeps the local player's. In addition, each actor records
// the cooldowns that groups of its skills share.
#include "actor/actor_object.h"
#include "combat/skill_cast_mgr.h"
#include "core/log_mgr.h"
#include "engine/objects/frame.h"

namespace {

VRN_SkillCastMgr* Casts() { return VRN_ModuleMgr::MM()->GSkillCastMgr.Get(); }
int GroupOf(const LuaTable& skill) { return skill.GetOr<int>("group_cd_id"); }
float Left(const ShareCDData& group) {  // milliseconds left; negative once it is over
    return float(group.cdTime) - (float(engine::Clock::Now()) - group.fSkillTime) * 1000;
}

}  // namespace

// ---- always the local player's cooldowns, whichever actor these are called on

bool CActorObject::IsInCoolDownTime(int skillID) { return !Casts() || Casts()->InCDCoolState(skillID); }
bool CActorObject::IsInClientCoolDownTime(int skillID) { return Casts() && Casts()->InCDClientCoolState(skillID); }
float CActorObject::QuerySkillCDOverTime(int skillID) {
    return Casts() ? Casts()->QuerySkillCDOverTime(skillID) : 0;
}
float CActorObject::GetSkillCDBegin(int skillId) { return Casts() ? Casts()->GetSkillCDBegin(skillId) : 0; }

// ---- how long a skill's cooldown lasts, in milliseconds

int CActorObject::GetSkillCDTime(int nSkillID) { return GetSkillCDTime(GetCurSkillDesc(nSkillID)); }
int CActorObject::GetSkillCDTime(const LuaTable& skillDesc) {
    return engine::TruncToInt(float(skillDesc.GetOr<int>("cd")) * SkillCDScale);
}

// ---- cooldowns shared by a group of skills

const ShareCDData* CActorObject::ShareCDOf(const LuaTable& skillDesc) const {
    if (!skillDesc) return nullptr;
    const auto group = m_SkillShareCDMap.find(GroupOf(skillDesc));
    return group == m_SkillShareCDMap.end() ? nullptr : &group->second;
}

void CActorObject::SetShareCoolDownTime(int skillID, int GroupId, int GroupCD) {
    const LuaTable row = GetCurSkillDesc(skillID);
    if (!row) return;
    const int group = GroupOf(row);
    if (GroupId != group)
        LogMgr::Log("服务器技能cd组与客户端cd组不一致skillid:{0} 服务器：groupId:{1}  客户端groupid:{2}", skillID,
                    GroupId, group);
    m_SkillShareCDMap[group] = {skillID, float(engine::Clock::Now()), GroupCD};
}

bool CActorObject::IsInShareCDTime(int nSkillID) {
    const ShareCDData* group = ShareCDOf(GetCurSkillDesc(nSkillID));
    return group && Left(*group) >= 0;
}
float CActorObject::QueryShareCDOverTime(int skillID) {
    const ShareCDData* group = ShareCDOf(GetCurSkillDesc(skillID));
    return group ? std::max(Left(*group), 0.0f) : 0;
}
float CActorObject::GetShareSkillCDBegin(int skillId) {
    const ShareCDData* group = ShareCDOf(GetCurSkillDesc(skillId));
    return group ? group->fSkillTime : 0;
}
int CActorObject::GetShareSkillCDTime(const LuaTable& skillDesc) {
    const ShareCDData* group = ShareCDOf(skillDesc);
    return group ? group->cdTime : 0;
}
void CActorObject::UpdateShareCDOverTime() {
    std::erase_if(m_SkillShareCDMap, [](const auto& group) { return Left(group.second) <= 0; });
}
