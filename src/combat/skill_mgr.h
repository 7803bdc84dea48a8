#pragma once
#include "combat/combat_records.h"
#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "lua/lua_handle.h"

struct MsgData_sAddBuffer;
struct MsgData_sAddBufferList;
struct MsgData_sCastBegan;
struct MsgData_sCastEffect;
struct MsgData_sCastEnd;
struct MsgData_sCastMoveEffect;
struct MsgData_sDelBuffer;
struct MsgData_sKnockBack;
struct MsgData_sUpdateBuffer;

// Starts the casts that the local player or the server asks for, and applies hits and buffs to the actors. Reached
// by `CoreEntry::gSkillMgr()`.
class VRN_SkillMgr : public engine::Component {
public:
    engine::Ref<engine::SceneObject> m_beSelectTagFriend;  // the ring under a selected NPC
    // By skill: the server ids of the actors on whom the local player's last cast shows its hits. Set
    // with the request: the server's answer may arrive before the cast begins.
    std::map<int, std::vector<std::int64_t>> ownTargets;

    void OnBegin() override;
    // Applies one hit, whether the server or this client reports it.
    void OnSkillDamage(const std::shared_ptr<VRN_DamageParam>& damageParam);
    void CastSpecialSkill(CActorObject* actor, int skillID);  // for skills that consist of effects and sounds
    // True when `dstTransform` is inside the area that row `effectID` of the skill effects describes.
    bool IsSkillDamageRange(int effectID, engine::Node* srcTransform, engine::Node* dstTransform, float dstRadius);
    LuaTable GetSkillActon(int nSkillID);  // the row that says how the skill looks
    static std::string GetEffectPath(CActorObject* actor, int skillId, const LuaTable& action, int lv);
    LuaTable GetSkillEffect(int nSkillID, int nIndex);
    engine::SceneObject* GetSelectTag(bool att);  // the ring under the target; `att`: it marks an enemy
    void HideSelectTag();
    // True when the ring under the model marks an enemy, but `att` is false, or the other way round.
    bool IsRingWrong(const engine::Node& model, bool att) const;
    void TakeOffRings(const engine::Node& model);  // call it before the model returns to its pool
    // Shows the damage of a buff. For scripts: what else they pass has no effect.
    void OnBuffDamage(const std::shared_ptr<VRN_DamageParam>& damageParam, const engine::Rest& = {});

    static void Describe(engine::Class<VRN_SkillMgr>& c);

private:
    void OnCastAsked(EventArg event);
    void OnShowScope(EventArg event);
    void OnHideScope(EventArg event);
    void OnOtherCastBegan(const MsgData_sCastBegan& cast);
    void OnOtherCastEnd(const MsgData_sCastEnd& cast);
    void OnMoveEffect(const MsgData_sCastMoveEffect& move);
    void OnSkillEffect(const MsgData_sCastEffect& effect);
    void OnKnockBack(const MsgData_sKnockBack& push);
    void OnAddBuff(const MsgData_sAddBuffer& added);
    void OnUpdateBuff(const MsgData_sUpdateBuffer& changed);
    void OnDelBuff(const MsgData_sDelBuffer& removed);
    void OnBuffList(const MsgData_sAddBufferList& all);

    void OnHurtByPlayer(CActorObject& attacker);
    void RemindOfPKMode();
    void StrikeBack(CActorObject& attacker);

    engine::Ref<engine::SceneObject> m_beSelectTagObj;
    bool m_ringAttacks = false;  // the current ring marks an enemy
    Listeners events_;
};
