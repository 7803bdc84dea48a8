#include "combat/skill_cast_mgr.h"

#include "engine/class.h"
#include "engine/log.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

bool VRN_SkillCastMgr::LoadSrv(VRN_ModuleMgr& IModuleSrv) {
    IModuleSrv.GSkillCastMgr = this;
    return true;
}

void VRN_SkillCastMgr::InitializeSrv() { NOT_BUILT(); }

void VRN_SkillCastMgr::CastSkill(int skillId) { NOT_BUILT(); }

void VRN_SkillCastMgr::ShowSkillScope(int skillId) { NOT_BUILT(); }

void VRN_SkillCastMgr::HideSkillScope(int skillId) { NOT_BUILT(); }

bool VRN_SkillCastMgr::InCDCoolState(int skillId) {
    NOT_BUILT();
    return {};
}

bool VRN_SkillCastMgr::IsInCoolDownTime(int skillID) const {
    NOT_BUILT();
    return {};
}

bool VRN_SkillCastMgr::InCDClientCoolState(int skillID) const {
    NOT_BUILT();
    return {};
}

bool VRN_SkillCastMgr::IsInShareCDTime(int nSkillID) {
    NOT_BUILT();
    return {};
}

std::shared_ptr<SkillCDData> VRN_SkillCastMgr::GetSkillCDData(int entityID, int skillId) const {
    NOT_BUILT();
    return {};
}

int VRN_SkillCastMgr::GetSkillCDTime(int skillId) const {
    NOT_BUILT();
    return {};
}

float VRN_SkillCastMgr::GetSkillCDBegin(int skillId) const {
    NOT_BUILT();
    return {};
}

float VRN_SkillCastMgr::QuerySkillCDOverTime(int skillID) const {
    NOT_BUILT();
    return {};
}

int VRN_SkillCastMgr::GetShareSkillCDTime(int skillID) {
    NOT_BUILT();
    return {};
}

int VRN_SkillCastMgr::GetShareSkillCDTime(const LuaTable& skillDesc) {
    NOT_BUILT();
    return {};
}

float VRN_SkillCastMgr::GetShareSkillCDBegin(int skillId) {
    NOT_BUILT();
    return {};
}

float VRN_SkillCastMgr::QueryShareCDOverTime(int skillID) {
    NOT_BUILT();
    return {};
}

int VRN_SkillCastMgr::GetGroup_cd_idBySkillID(int skillId) {
    NOT_BUILT();
    return {};
}

LuaTable VRN_SkillCastMgr::GetCurSkillDesc(int skillID) {
    NOT_BUILT();
    return {};
}

void VRN_SkillCastMgr::UpdateClientCDTime(int skillId) { NOT_BUILT(); }

void VRN_SkillCastMgr::OnMagicCastSkilll(const MsgData_sCastMagic& failed) { NOT_BUILT(); }

void VRN_SkillCastMgr::OnMagicCollDown(const MsgData_sCooldown& cooldown) { NOT_BUILT(); }

void VRN_SkillCastMgr::OnSkillCDList(const MsgData_sSkillCDList& list) { NOT_BUILT(); }

void VRN_SkillCastMgr::SetShareCoolDownTime(int skillID, int GroupId, int GroupCD) { NOT_BUILT(); }

void VRN_SkillCastMgr::UpdateSkillCD() { NOT_BUILT(); }

void VRN_SkillCastMgr::OnCleanupUserData() { NOT_BUILT(); }

void VRN_SkillCastMgr::Enable() { NOT_BUILT(); }

void VRN_SkillCastMgr::Disable() { NOT_BUILT(); }

void VRN_SkillCastMgr::UpdateCD() { NOT_BUILT(); }

bool VRN_SkillCastMgr::SetBtnSkillID(int nEntityID, int btnIndex, int skillID) {
    NOT_BUILT();
    return {};
}

void VRN_SkillCastMgr::PressButton(int buttonIndex) { NOT_BUILT(); }

void VRN_SkillCastMgr::PressingButton(int buttonIndex) { NOT_BUILT(); }

void VRN_SkillCastMgr::PressedButton(int buttonIndex) { NOT_BUILT(); }

void VRN_SkillCastMgr::Describe(engine::Class<VRN_SkillCastMgr>& c) {
    c.Name("VRN_SkillCastMgr").Base<engine::Component>();
}
