#pragma once
#include "actor/actor_ref.h"
#include "actor/state_parameter.h"
#include "assets/pools/effect_pools.h"
#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "engine/objects/routine.h"
#include "lua/lua_handle.h"

class VRN_Bullet;
class VRN_CompositedSkillCell;
class VRN_ISkillCell;
struct VRN_ISkillCellData;

enum SkilCellActionType : int {
    SE_NONE = 0,
    SE_DESTROY_ACTION_EFX = 1,
    SE_STOP_CARRYOFF_TARGET = 2,
    SE_STOP_SHAKE_CAMERA = 3,
};

// All that belongs to one cast. The object is pooled: who outlives the cast holds a `CastRef`.
struct SkillCast {
    int number = 0;  // new with each cast, 0 when it is over
    ActorRef m_actor;
    ActorRef m_hitActor;
    int m_skillID = 0;
    LuaTable m_skillDesc, m_skilleffect;
    PlayingEffect m_actionEfx, m_actionEfx2;
    float m_overTime = 0;  // seconds from the beginning of the cast stage to the end
    bool IsOver = false;
    std::string m_strActionName;  // the caster's clip
    float m_speed = 1;
    float m_startPlayTimeSet = 0;  // where in the clip it begins
    std::vector<engine::Ref<engine::SceneObject>> m_skillCellObjectlist;
    std::vector<ActorRef> m_AttackList;  // struck by its projectiles
    engine::Ref<VRN_CompositedSkillCell> compositedSkillCell;
    float m_prepareKeepTime = 0;
    bool m_bIsAoe = true;
    bool m_onlyShowSkillScope = false;          // nothing is cast: a preview, or the pools are filled
    bool shouldUpdatePositionToCastObj = true;  // the skill's object goes with the caster
    std::vector<engine::Ref<VRN_Bullet>> attachingBulletList;
    engine::Ref<engine::SceneObject> warning;  // of a boss
    bool canBeBroke = true;
    bool hidesCaster = false;
    bool SubSkill = false;  // a step of another cast: the caster stays in that one
};

// One cast of a skill: a pooled object that plays the skill's steps (its cells), the caster's clip, sounds and
// effects. First comes the prepare stage, where the skill has one, then the cast stage; it ends by itself, or is
// broken by what happens to the caster.
class VRN_SkillBase : public engine::Component, public SkillCast {
public:
    void Init(CActorObject* attackObj, CActorObject* beHitObj, int skillID, bool onlyShowSkillScope);
    void CastSkill();
    void SkillEnd();
    void BreakSkill(const StateRequest& stateParm);  // at once; its object goes back to the pool
    void BreakPrepareSkill() { CancelCalls<&VRN_SkillBase::CastSkill>(); }
    bool CanBreakSkill(const StateRequest&) const { return canBeBroke; }
    bool CanMove() const { return false; }
    bool IsSubSkill(int skillId) const;
    float GetCurActionTime() const;
    CActorObject* GetSelTarget() const;
    engine::Node* FindChildTransform(std::string_view name) const;  // of the caster
    void AttachABullet(VRN_Bullet* bullet);
    VRN_ISkillCell* TakeCell(const std::string& templatePath);  // from the pool, as a step of this cast
    void SendEvent(SkilCellActionType eventType);
    void HideSelf();
    void ShowSkillScope();
    void Preload(CActorObject* own, int skillID, int transferLv);  // fills the pools with what the skill needs
    void Syncm_transform();                                        // to the caster, while it follows it

    void OnActivate() override;
    void OnDeactivate() override;
    void OnLateTick() override { Syncm_transform(); }
    static void Describe(engine::Class<VRN_SkillBase>& c);

private:
    using CellDatas = std::vector<std::unique_ptr<VRN_ISkillCellData>>;
    enum class Stage { Prepare, Cast, Preview };
    void BeginCast(CActorObject* attackObj, int skillID, bool onlyShowSkillScope);
    void Start();
    void TakeCells(const CellDatas& cells, Stage stage);
    void AutoLookatTarget();
    bool HoldsCaster() const;                    // he is still in this cast
    const VRN_SkillBase* OtherOfCaster() const;  // the cast that he is in instead
    void SkillAnimationIsOver();
    void OnHideScope(EventArg event);
    void EndBullets();
    void DestroyEfx();
    void GiveBack();

    // ---- skill_show.cpp
    void PlayClips(const LuaTable& action);
    engine::Routine ShowEffects(LuaTable action);
    PlayingEffect PlaceEffect(std::string path, const LuaTable& action, const char* boneKey, engine::Vec3 point);
    void WarnOfBoss();
    void DoWarningEnd();
    Listeners events_;
};

// The cast that somebody belongs to: none once it is over.
class CastRef {
public:
    CastRef() = default;
    CastRef(std::nullptr_t) {}
    CastRef(VRN_SkillBase* skill) : skill_(skill), number_(skill ? skill->number : 0) {}
    VRN_SkillBase* Get() const {
        VRN_SkillBase* skill = skill_.Get();
        return skill && skill->number == number_ ? skill : nullptr;
    }
    VRN_SkillBase* operator->() const {
        if (VRN_SkillBase* skill = Get()) return skill;
        throw engine::NullReference("the cast is over");
    }
    explicit operator bool() const { return Get() != nullptr; }

private:
    engine::Ref<VRN_SkillBase> skill_;
    int number_ = 0;
};
