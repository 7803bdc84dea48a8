#include "combat/skill_cast_mgr.h"

#include "actor/actor_object_mgr.h"
#include "actor/kinds/main_player.h"
#include "core/core_entry.h"
#include "core/game_event.h"
#include "core/heard.h"
#include "core/log_mgr.h"
#include "engine/objects/class.h"
#include "engine/objects/frame.h"
#include "messages/skills.h"
#include "script/config/config_data_mgr.h"

namespace {
float Now() { return float(engine::Clock::Now()); }
int GroupOf(const LuaTable& skill) { return skill.GetOr<int>("group_cd_id"); }
void TellSkill(GameEvent ge, int skillId) {
    Fire(ge, [&](EventParameter& p) {
        p.intParameter = skillId;
        p.goParameter = CoreEntry::gActorMgr()->MainPlayer->object();
    });
}
}  // namespace

void SkillCDData::Confirm(int length) {
    iCDCoolTime = expected = length;
    if (length < 1) return;
    bInCDCoolState = true;
    fBeginTime = Now();
}

bool VRN_SkillCastMgr::LoadSrv(VRN_ModuleMgr& IModuleSrv) {
    IModuleSrv.GSkillCastMgr = this;
    return true;
}

void VRN_SkillCastMgr::InitializeSrv() {
    events_.On(GE_SKILL_MAGICCOLLDOWN, this, &VRN_SkillCastMgr::OnMagicCollDown);
    events_.On(GE_SC_CASTSKILL, this, &VRN_SkillCastMgr::OnMagicCastSkilll);
}

// The game's time stands still during a phone call, for example, but cooldowns go on at the server. Moves their
// beginnings back by the length of the pause.
void VRN_SkillCastMgr::OnPause(bool paused) {
    const double now = engine::Clock::RealTime(), began = std::exchange(pausedAt_, now);
    if (paused) return;
    const auto move = [away = float(now - began)](float& begin) {
        if (begin != 0) begin -= away;
    };
    for (auto& [skill, own] : m_skillCDCoolDict) move(own.fBeginTime), move(own.fClientBegin);
    for (auto& [group, shared] : m_SkillShareCDMap) move(shared.begin);
    if (CPlayerObject* player = MainPlayer()) {
        for (auto& [skill, begin] : player->m_castSkillCDMap) move(begin);
        for (auto& [group, shared] : player->m_SkillShareCDMap) move(shared.fSkillTime);
    }
}

// ---- casting

void VRN_SkillCastMgr::CastSkill(int skillId) {
    if (!MayRequest(skillId)) return;
    LogMgr::LogWarning("CastSkill:{0}", skillId);
    TellSkill(GE_NOTIFY_CAST_SKILL, skillId);
    constexpr int kCastsToStart = 3;
    bool& started = CoreEntry::flags.GameStart;
    if (started) return;
    started = gameStartCount >= kCastsToStart;
    gameStartCount = started ? 0 : gameStartCount + 1;
}

bool VRN_SkillCastMgr::MayRequest(int skillId) {
    if (InCDCoolState(skillId)) return false;
    const SkillCDData* own = Find(skillId);
    if (!own || own->fClientBegin <= own->fBeginTime) return true;
    // Plain attacks don't wait for an answer: a held attack button would strike more slowly.
    if (GetCurSkillDesc(skillId).GetOr<int>("showtype") == SkillDataConfig::kNormalAttack) return true;
    constexpr int kLongest = 2000;  // milliseconds; the request may be lost with the connection
    return !Cooldown{own->fClientBegin, std::min(own->expected, kLongest)}.Runs(Now());
}

void VRN_SkillCastMgr::ShowSkillScope(int skillId) {
    if (!InCDCoolState(skillId)) TellSkill(GE_NOTIFY_SHOW_SKILL_SCOPE, skillId);
}
// Hides the mark during a cooldown, too: one may have begun while the player was aiming.
void VRN_SkillCastMgr::HideSkillScope(int skillId) {
    if (MainPlayer()) TellSkill(GE_NOTIFY_HIDE_SKILL_SCOPE, skillId);
}

// ---- reading cooldowns

const SkillCDData* VRN_SkillCastMgr::Find(int skillID) const {
    const auto known = m_skillCDCoolDict.find(skillID);
    return known == m_skillCDCoolDict.end() ? nullptr : &known->second;
}
Cooldown VRN_SkillCastMgr::OfGroup(int group) const {
    const auto known = m_SkillShareCDMap.find(group);
    return known == m_SkillShareCDMap.end() ? Cooldown() : known->second;
}
Cooldown VRN_SkillCastMgr::SharedBy(int skillID) { return OfGroup(GetGroup_cd_idBySkillID(skillID)); }

bool VRN_SkillCastMgr::InCDCoolState(int skillId) {
    return !MainPlayer() || IsInCoolDownTime(skillId) || IsInShareCDTime(skillId);
}
bool VRN_SkillCastMgr::IsInCoolDownTime(int skillID) const {
    const SkillCDData* own = Find(skillID);
    return own && own->Confirmed().Runs(Now());
}
bool VRN_SkillCastMgr::InCDClientCoolState(int skillID) const {
    const SkillCDData* own = Find(skillID);
    return own && own->Asked().Runs(Now());
}
bool VRN_SkillCastMgr::IsInShareCDTime(int nSkillID) {
    return GetGroup_cd_idBySkillID(nSkillID) != 0 && SharedBy(nSkillID).Runs(Now());
}

std::shared_ptr<SkillCDData> VRN_SkillCastMgr::GetSkillCDData(int, int skillId) const {
    const SkillCDData* own = Find(skillId);
    return own ? std::make_shared<SkillCDData>(*own) : nullptr;
}
int VRN_SkillCastMgr::GetSkillCDTime(int skillId) const { return Find(skillId) ? Find(skillId)->iCDCoolTime : 0; }
float VRN_SkillCastMgr::GetSkillCDBegin(int skillId) const {
    return Find(skillId) ? Find(skillId)->fBeginTime : 0;
}
float VRN_SkillCastMgr::QuerySkillCDOverTime(int skillID) const {
    return Find(skillID) ? Find(skillID)->Confirmed().Left(Now()) : 0;
}
int VRN_SkillCastMgr::GetShareSkillCDTime(int skillID) { return SharedBy(skillID).length; }
int VRN_SkillCastMgr::GetShareSkillCDTime(const LuaTable& skillDesc) { return OfGroup(GroupOf(skillDesc)).length; }
float VRN_SkillCastMgr::GetShareSkillCDBegin(int skillId) { return SharedBy(skillId).begin; }
float VRN_SkillCastMgr::QueryShareCDOverTime(int skillID) { return SharedBy(skillID).Left(Now()); }

int VRN_SkillCastMgr::GetGroup_cd_idBySkillID(int skillId) {
    if (const auto known = m_ShareCDCfgCache.find(skillId); known != m_ShareCDCfgCache.end()) return known->second;
    const LuaTable row = GetCurSkillDesc(skillId);
    return row ? m_ShareCDCfgCache[skillId] = GroupOf(row) : 0;
}
LuaTable VRN_SkillCastMgr::GetCurSkillDesc(int skillID) {
    return skillID < 1 ? LuaTable() : ConfigDataMgr::Instance()->Skill().GetSkillConfig(skillID);
}

// ---- starting cooldowns

void VRN_SkillCastMgr::UpdateClientCDTime(int skillId) {
    SkillCDData& own = m_skillCDCoolDict[skillId];
    own.expected = GetCurSkillDesc(skillId).GetOr<int>("cd");
    if (own.expected < 1) return;
    own.bInCDCoolState = true;
    own.fClientBegin = Now();
}

void VRN_SkillCastMgr::OnMagicCastSkilll(const MsgData_sCastMagic& failed) {
    if (const auto own = m_skillCDCoolDict.find(failed.SkillID); own != m_skillCDCoolDict.end())
        own->second.fClientBegin = 0;
}

void VRN_SkillCastMgr::OnMagicCollDown(const MsgData_sCooldown& cooldown) {
    const int skill = cooldown.SkillID;
    SkillCDData& own = m_skillCDCoolDict[skill];
    own.Confirm(cooldown.CD);
    const engine::Ref<CPlayerObject> player = CoreEntry::gActorMgr()->MainPlayer;
    if (!player || !own.bInCDCoolState || player->serverID != cooldown.CasterID) return;

    player->SetCoolDownTime(skill);
    SetShareCoolDownTime(skill, cooldown.GroupID, cooldown.GroupCD);
    player->SetShareCoolDownTime(skill, cooldown.GroupID, cooldown.GroupCD);
    const int entity = player->m_nEntity;
    Fire(GE_EU_ONSKILLCOOLDOWN, [&](EventParameter& p) { p.intParameter1 = skill, p.intParameter2 = entity; });
    if (!player) return;  // a listener has removed the player
    Fire(GE_RESPOND_CAST_SKILL_SUCCESS, [&](EventParameter& p) {
        p.intParameter = skill;
        p.intParameter1 = player->m_curCastSkillID;
        p.intParameter2 = entity;
        p.goParameter = player->object();
    });
}

void VRN_SkillCastMgr::OnSkillCDList(const MsgData_sSkillCDList& list) {
    for (const auto& item : list.items) m_skillCDCoolDict[item->skillID].Confirm(item->cdTime);
}

void VRN_SkillCastMgr::SetShareCoolDownTime(int skillID, int GroupId, int GroupCD) {
    const int group = GetGroup_cd_idBySkillID(skillID);
    if (GroupId != group)
        engine::LogInfo(
            engine::Format("服务器技能cd组与客户端cd组不一致skillid:{0} 服务器：groupId:{1}  客户端groupid:{2}",
                           skillID, GroupId, group));
    m_SkillShareCDMap[group] = {Now(), GroupCD};
}

void VRN_SkillCastMgr::UpdateSkillCD() {
    const CPlayerObject* player = MainPlayer();
    if (!player) return;
    const int entity = player->m_nEntity;
    const auto all = m_skillCDCoolDict;
    for (const auto& [skill, own] : all)
        if (own.bInCDCoolState)
            Fire(GE_EU_ONSKILLCOOLDOWN,
                 [&, skill = skill](EventParameter& p) { p.intParameter1 = skill, p.intParameter2 = entity; });
}

void VRN_SkillCastMgr::OnCleanupUserData(const engine::Rest&) {
    m_skillCDCoolDict.clear();
    m_SkillShareCDMap.clear();
}

void VRN_SkillCastMgr::Enable() {
    CancelCalls<&VRN_SkillCastMgr::UpdateCD>();
    CallEvery<&VRN_SkillCastMgr::UpdateCD>(0, 1);
}
void VRN_SkillCastMgr::Disable() { CancelCalls<&VRN_SkillCastMgr::UpdateCD>(); }
void VRN_SkillCastMgr::UpdateCD() {
    std::erase_if(m_SkillShareCDMap, [](const auto& group) { return group.second.Left(Now()) <= 0; });
}

// ---- skill buttons

bool VRN_SkillCastMgr::SetBtnSkillID(int nEntityID, int btnIndex, int skillID) {
    if (btnIndex < 1) return false;
    Fire(GE_EU_ONSETSKILLID, [&](EventParameter& p) {
        p.intParameter = btnIndex;
        p.intParameter1 = skillID;
        p.intParameter2 = nEntityID;
    });
    return true;
}

void VRN_SkillCastMgr::PressButton(int buttonIndex) {
    m_PressButtonHandle = false;
    Fire(GE_EU_ONPRESS_SKILLBUTTON, buttonIndex);
}

static void TellPressing(int button, bool pressing) {
    Fire(GE_EU_ONPROCESSING_SKILLBUTTON, [&](EventParameter& p) {
        p.intParameter = button;
        p.objParameter = engine::Value(pressing);
    });
}
void VRN_SkillCastMgr::PressingButton(int buttonIndex) { TellPressing(buttonIndex, true); }
void VRN_SkillCastMgr::PressedButton(int buttonIndex) { TellPressing(buttonIndex, false); }

void VRN_SkillCastMgr::Describe(engine::Class<VRN_SkillCastMgr>& c) {
    using M = VRN_SkillCastMgr;
    c.Name("VRN_SkillCastMgr").Base<engine::Component>();
    MEMBERS(c, Method, CastSkill, ShowSkillScope, HideSkillScope, InCDCoolState, IsInCoolDownTime,
            InCDClientCoolState, IsInShareCDTime, GetSkillCDTime, GetSkillCDBegin, QuerySkillCDOverTime,
            GetShareSkillCDBegin, QueryShareCDOverTime, GetGroup_cd_idBySkillID, GetCurSkillDesc,
            UpdateClientCDTime, SetShareCoolDownTime, UpdateSkillCD, OnCleanupUserData, ClearSkillCD, Enable,
            Disable, UpdateCD, SetBtnSkillID, PressButton, PressingButton, PressedButton, IsPressButtonHandled,
            SetPressButtonHandled);
    c.Method("GetShareSkillCDTime", static_cast<int (M::*)(int)>(&M::GetShareSkillCDTime))
        .Method("GetShareSkillCDTime", static_cast<int (M::*)(const LuaTable&)>(&M::GetShareSkillCDTime));
    c.Method(  // returns whether there is a record, and the record
        "GetSkillCDData", [](M& casts, int entityID, int skillId) {
            auto data = casts.GetSkillCDData(entityID, skillId);
            return std::tuple(data != nullptr, data);
        });
    c.Method("OnMagicCastSkilll", &Heard<&M::OnMagicCastSkilll>)
        .Method("OnMagicCollDown", &Heard<&M::OnMagicCollDown>)
        .Method("OnSkillCDList", &Heard<&M::OnSkillCDList>);
}
