#pragma once
#include <map>

#include "combat/cooldown.h"
#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "core/module_mgr.h"
#include "lua/lua_handle.h"

struct MsgData_sCastMagic;
struct MsgData_sCooldown;
struct MsgData_sSkillCDList;

// The cooldown of one skill. Its start times are in seconds of game time.
struct SkillCDData : engine::Shared {
    int iCDCoolTime = 0;  // milliseconds, as the server reports
    int iCDCountDown = 0;
    bool bCDEnable = false;
    bool bInCDCoolState = false;  // a cooldown has begun
    float fBeginTime = 0;         // when it began, as the server reports (magic keys: at the cast); 0: not yet
    float fClientBegin = 0;       // when this client last requested a cast; 0: never, or the server refused it
    int expected = 0;             // milliseconds; the cooldown to expect after this request

    Cooldown Confirmed() const { return {fBeginTime, iCDCoolTime}; }
    Cooldown Asked() const { return {fClientBegin, expected}; }
    void Confirm(int length);  // a length of 0 ends a running cooldown
};

// Casts the local player's skills and keeps their cooldowns, each skill's own and those that groups of skills
// share.
class VRN_SkillCastMgr : public VRN_IModuleBase {
public:
    bool LoadSrv(VRN_ModuleMgr& IModuleSrv) override;
    void InitializeSrv() override;
    void OnPause(bool paused) override;

    void CastSkill(int skillId);
    // False while the skill cools down, or the server hasn't answered the last request to cast it.
    bool MayRequest(int skillId);
    void ShowSkillScope(int skillId);
    void HideSkillScope(int skillId);

    // ---- cooldowns: lengths in milliseconds, start times in seconds of game time
    bool InCDCoolState(int skillId);  // also true while there is no local player
    bool IsInCoolDownTime(int skillID) const;
    bool InCDClientCoolState(int skillID) const;  // this client requested a cast less than one cooldown ago
    bool IsInShareCDTime(int nSkillID);
    std::shared_ptr<SkillCDData> GetSkillCDData(int entityID, int skillId) const;  // a copy; null when unknown
    int GetSkillCDTime(int skillId) const;
    float GetSkillCDBegin(int skillId) const;
    float QuerySkillCDOverTime(int skillID) const;
    int GetShareSkillCDTime(int skillID);
    int GetShareSkillCDTime(const LuaTable& skillDesc);
    float GetShareSkillCDBegin(int skillId);
    float QueryShareCDOverTime(int skillID);
    int GetGroup_cd_idBySkillID(int skillId);
    LuaTable GetCurSkillDesc(int skillID);

    void UpdateClientCDTime(int skillId);  // call it when a cast is requested
    void OnMagicCastSkilll(const MsgData_sCastMagic& failed);
    void OnMagicCollDown(const MsgData_sCooldown& cooldown);
    void OnSkillCDList(const MsgData_sSkillCDList& list);
    void SetShareCoolDownTime(int skillID, int GroupId, int GroupCD);
    void UpdateSkillCD();
    // For scripts, which may call it with an event. A change of roles keeps the cooldowns: the server's list at
    // the entry replaces them.
    void OnCleanupUserData(const engine::Rest& = {});
    void ClearSkillCD() {}

    void Enable();  // runs `UpdateCD` every second, while the player is on a map
    void Disable();
    void UpdateCD();

    // ---- skill buttons
    bool SetBtnSkillID(int nEntityID, int btnIndex, int skillID);
    void PressButton(int buttonIndex);
    void PressingButton(int buttonIndex);
    void PressedButton(int buttonIndex);
    bool IsPressButtonHandled() const { return m_PressButtonHandle; }
    void SetPressButtonHandled(bool handled) { m_PressButtonHandle = handled; }

    static void Describe(engine::Class<VRN_SkillCastMgr>& c);

private:
    const SkillCDData* Find(int skillID) const;
    Cooldown SharedBy(int skillID);
    Cooldown OfGroup(int group) const;
    std::map<int, int> m_ShareCDCfgCache;  // skill id to cooldown group
    std::map<int, SkillCDData> m_skillCDCoolDict;
    std::map<int, Cooldown> m_SkillShareCDMap;
    int gameStartCount = 0;            // casts so far; the fourth one sets `CoreFlags::GameStart`
    double pausedAt_ = 0;              // real time
    bool m_PressButtonHandle = false;  // a skill button has already handled this press
    Listeners events_;
};
