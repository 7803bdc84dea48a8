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

// One cast of a skill: a pooled object that plays the skill's steps (its cells), the caster's clip, sounds and
// effects. A prepare stage comes first, if the skill has one, then the cast stage. The cast ends by itself, or is
// broken off when the caster has to do something else.
class VRN_SkillBase : public engine::Component {
public:
    ActorRef m_actor;
    ActorRef m_hitActor;
    int m_skillID = 0;
    LuaTable m_skillDesc, m_skilleffect;
    engine::Ref<VRN_EffectAttachPool> m_actionEfx, m_actionEfx2;
    float m_overTime = 0;  // length of the cast stage in seconds; the cast ends 0.2 seconds later
    bool IsOver = false;
    std::vector<std::int64_t> targets;  // server ids: the caster's `m_TargetList` when the cast began
    std::string m_strActionName;        // the animation clip that the caster plays
    float m_speed = 1;
    float m_startPlayTimeSet = 0;  // seconds into the clip at which it starts to play
    std::vector<engine::Ref<engine::SceneObject>> m_skillCellObjectlist;
    // Actors that its projectiles have already hit. The projectiles share the list, because they outlive the cast.
    std::shared_ptr<std::vector<ActorRef>> m_AttackList = std::make_shared<std::vector<ActorRef>>();
    engine::Ref<VRN_CompositedSkillCell> compositedSkillCell;
    float m_prepareKeepTime = 0;
    bool m_bIsAoe = true;
    bool m_onlyShowSkillScope = false;          // no real cast: shows the skill's range, or only fills the pools
    bool shouldUpdatePositionToCastObj = true;  // the skill's object follows the caster
    std::vector<engine::Ref<VRN_Bullet>> attachingBulletList;
    // The mark on the ground: it warns of a boss's attack, or shows where the player aims.
    engine::Ref<engine::SceneObject> warning;
    bool canBeBroke = true;
    bool SubSkill = false;  // cast as a step of another cast, which stays the caster's current one
    // The dash that the local player has requested from the server. `target` is null when it had none.
    struct AskedDash {
        engine::Vec3 goal{0};
        ActorRef target;
    };
    std::optional<AskedDash> askedDash;

    void Init(CActorObject* attackObj, CActorObject* beHitObj, int skillID, bool onlyShowSkillScope);
    void CastSkill();
    void SkillEnd();
    void ReleaseLastingCells();                      // those whose steps go on after the end of the cast
    void BreakSkill(const StateRequest& stateParm);  // ends the cast at once, unless the skill is unbreakable
    void BreakPrepareSkill(std::string clip);  // ends the cast once its caster has played the clip; "" for none
    bool CanBreakSkill(const StateRequest&) const { return canBeBroke; }
    bool CanMove() const { return false; }
    bool IsSubSkill(int skillId) const;
    float GetCurActionTime() const;
    CActorObject* GetSelTarget() const;
    engine::Node* FindChildTransform(std::string_view name) const;  // a node of the caster's model
    void AttachABullet(VRN_Bullet* bullet);
    VRN_ISkillCell* TakeCell(const std::string& templatePath);  // from the pool, as a step of this cast
    void SendEvent(SkilCellActionType eventType);
    void ShowSkillScope();
    void Preload(CActorObject* own, int skillID, int transferLv);  // fills the pools with its cells and effects
    void Syncm_transform();  // moves the object to the caster while it follows it

    void OnActivate() override;
    void OnDeactivate() override { RemoveWarning(); }
    void OnLateTick() override;
    static void Describe(engine::Class<VRN_SkillBase>& c);

private:
    using CellDatas = std::vector<std::unique_ptr<VRN_ISkillCellData>>;
    enum class Stage { Prepare, Cast, Preview };
    void Start();
    void TakeCells(const CellDatas& cells, Stage stage);
    void AutoLookatTarget();
    bool HoldsCaster() const;                    // this is the caster's current cast
    const VRN_SkillBase* OtherOfCaster() const;  // the caster's current cast, if it is another one
    void EndPrepareStage();
    void SkillAnimationIsOver();
    void EndBullets();
    void DestroyEfx();
    std::array<std::string, 2> Clips() const;  // that the caster and its weapons play; empty before the cast stage
    void GiveBack();

    // ---- defined in skill_show.cpp
    void PlayClips(const LuaTable& action);
    engine::Routine ShowEffects(LuaTable action);
    engine::Ref<VRN_EffectAttachPool> PlaceEffect(std::string path, const LuaTable& action, const char* boneKey,
                                                  engine::Vec3 point);
    void WarnOfBoss();
    void RemoveWarning();
};
