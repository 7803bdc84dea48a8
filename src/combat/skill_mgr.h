#pragma once
#include "combat/combat_records.h"
#include "lua/lua_handle.h"

// Starts the skills that the player and the server cast, and brings their results to the actors:
// `CoreEntry::gSkillMgr()`.
class VRN_SkillMgr : public engine::Component {
public:
    engine::Ref<engine::SceneObject> m_beSelectTagFriend;  // the ring under a selected NPC

    void OnBegin() override;
    void OnRemove() override;
    void OnSkillDamage(const std::shared_ptr<VRN_DamageParam>& damageParam);
    void CastSpecialSkill(CActorObject* actor, int skillID);
    // `effectID` is a row of effects.
    bool IsSkillDamageRange(int effectID, engine::Node* srcTransform, engine::Node* dstTransform, float dstRadius);
    LuaTable GetSkillActon(int nSkillID);
    static std::string GetEffectPath(CActorObject* actor, int skillId, const LuaTable& action, int lv);
    LuaTable GetSkillEffect(int nSkillID, int nIndex);
    engine::SceneObject* GetSelectTag(bool att);  // the ring under the target: may it be attacked?
    void HideSelectTag();
    void OnBuffDamage(const std::shared_ptr<VRN_DamageParam>& damageParam, float phyAttackPercent,
                      float magicAttackPercent, float addedValue, int skillAttrib);

    static void Describe(engine::Class<VRN_SkillMgr>& c);
};
