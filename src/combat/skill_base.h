#pragma once
#include "actor/actor_ref.h"
#include "engine/object.h"
#include "lua/lua_handle.h"
#include "world/state_parameter.h"

class VRN_Bullet;
class VRN_CompositedSkillCell;
class VRN_DamageCell;
class VRN_EffectAttachPool;
struct VRN_SkillClassDisplayDesc;

enum SkilCellActionType : int {
    SE_NONE = 0,
    SE_DESTROY_ACTION_EFX = 1,
    SE_STOP_CARRYOFF_TARGET = 2,
    SE_STOP_SHAKE_CAMERA = 3,
};

// All that belongs to one cast. The object is pooled: who outlives the cast remembers its number.
struct SkillCast {
    int number = 0;  // new with each `Init`
    ActorRef m_actor;
    ActorRef m_hitActor;
    int m_skillID = 0;
    LuaTable m_skillDesc, m_skilleffect;
    engine::Ref<engine::SceneObject> efxObj, efxObj2;
    engine::Ref<VRN_EffectAttachPool> m_actionEfx, m_actionEfx2;
    float m_overTime = 0;
    bool IsOver = false;
    std::string m_strActionName;
    float m_speed = 1;
    float m_startPlayTimeSet = 0;
    std::vector<engine::Ref<engine::SceneObject>> m_skillCellObjectlist;
    std::vector<ActorRef> m_AttackList;
    engine::Ref<VRN_CompositedSkillCell> compositedSkillCell;
    float m_prepareKeepTime = 0;
    bool m_bIsAoe = true;
    bool m_onlyShowSkillScope = false;
    bool shouldUpdatePositionToCastObj = true;
    std::vector<engine::Ref<VRN_Bullet>> attachingBulletList;
    bool canMove = false;
    bool canBeBroke = true;
    bool SubSkill = false;
};

// One cast of a skill: a pooled object that plays the skill's steps (its cells) and effects.
class VRN_SkillBase : public engine::Component, public SkillCast {
public:
    void Init(CActorObject* attackObj, CActorObject* beHitObj, int skillID, bool onlyShowSkillScope);
    void CastSkill();
    void SkillEnd();
    void BreakSkill(const StateRequest& stateParm);  // ends it at once; its object goes back to the pool
    void BreakPrepareSkill();
    bool CanBreakSkill(const StateRequest&) const { return canBeBroke; }
    bool CanBeBroke() const { return canBeBroke; }
    bool CanMove() const { return canMove; }
    bool IsSubSkill(int skillId) const;
    float GetCurActionTime() const;
    CActorObject* GetSelTarget() const;
    CActorObject* GetTargetFromSelector(VRN_DamageCell* cell) const;
    engine::Node* FindChildTransform(std::string_view name) const;
    void AttachABullet(VRN_Bullet* bullet);
    void AddSkillCell(engine::SceneObject* cell);
    void SendEvent(SkilCellActionType eventType);
    void SkillIsOver() { IsOver = true; }
    void HideSelf();
    void ShowSelf() {}
    void DoWarningEnd();
    void ShowSkillScope();
    void Preload(CActorObject* own, int skillID, int transferLv);
    void Syncm_transform();  // to the caster, while it follows it

    void OnLateTick() override;
    static void Describe(engine::Class<VRN_SkillBase>& c);
};

// The cast that somebody belongs to: none once the skill object plays another one.
class CastRef {
public:
    CastRef() = default;
    CastRef(VRN_SkillBase* skill) : skill_(skill), number_(skill ? skill->number : 0) {}
    VRN_SkillBase* Get() const {
        VRN_SkillBase* skill = skill_.Get();
        return skill && skill->number == number_ ? skill : nullptr;
    }
    explicit operator bool() const { return Get() != nullptr; }

private:
    engine::Ref<VRN_SkillBase> skill_;
    int number_ = 0;
};
