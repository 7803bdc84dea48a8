#pragma once
#include <array>
#include <map>
#include <optional>

#include "actor/actor_ref.h"
#include "actor/entity.h"
#include "actor/state_parameter.h"
#include "core/event_mgr.h"
#include "core/event_parameter.h"
#include "lua/lua_handle.h"

namespace engine {
class AudioSource;
class ClipPlayer;
class Material;
class TweenPosition;
}  // namespace engine
class BaseAttr;
class Buff;
class IActorState;
class VRN_AnimationCurveBase;
class VRN_AnimationMgr;
class VRN_GravityMotionBase;
class VRN_IMove;
class VRN_IMoveBase;
class VRN_MaterialQuality;
class VRN_PlayerHP;
enum class BuffEffectType : int;
struct BuffData;
struct MsgData_sClientAttr;
struct MsgData_sSceneObjHoneYanLevel;
struct VRN_BehitParam;
struct VRN_CurveMoveParam;
struct VRN_DisarmParam;
struct VRN_DizzyParam;
struct VRN_FearParam;
struct VRN_LimitParam;
struct VRN_SheepParam;
struct VRN_TimerStateParam;

// Why an actor is hidden. The reasons are bits: the actor is shown again when none is left.
enum class HiddenBy : unsigned { Scripts = 1, Stealth = 2, Polymorph = 4, Cast = 8, DisplayLimit = 16 };

// Who owns a monster or an object to gather.
enum ObjBelongType : int {
    Belong_None = 0,
    Belong_Player = 1,
    Belong_Player_Atk = 2,
    Belong_Guild = 3,
    Belong_Guild_Atk = 4,
    Belong_Player_See = 5,
    Belong_Server = 6,
    Belong_Server_Atk = 7,
};

// What a player who plays by itself does: it runs quests, or fights on the spot.
enum PLAYER_AUTO_STATE : int { M_PLAYER_AUTO_TASK = 0, M_PLAYER_AUTO_GUAJI = 1 };

// A creature that one of the actor's skills summoned.
struct SummonData {
    int SummonID = 0;
    int entityid = 0;
    float lifeTime = 0;  // seconds; the largest float: no limit
    float startTime = 0;
    bool deadthToKill = false;
};

// The cooldown that the skills of a group share.
struct ShareCDData {
    int nSkillID = 0;
    float fSkillTime = 0;  // when the cooldown began, in seconds of game time
    int cdTime = 0;        // milliseconds
};

// Anything that moves and fights in a scene: players, monsters, NPCs, pets, robots. Each kind derives from it. The
// functions are grouped by the file that implements them.
class CActorObject : public CEntity {
public:
    static constexpr float MinChangeInterval = 5;  // seconds between two changes from one skill to another
    static constexpr float AUDIO_MIN_SOUND = 2.1f, AUDIO_MAX_SOUND = 50;

    std::shared_ptr<BaseAttr> m_BaseAttr;
    std::shared_ptr<VRN_AnimationCurveBase> m_animationCurveBase;
    std::shared_ptr<VRN_PlayerHP> mHealth;
    std::vector<std::shared_ptr<Buff>> buffList;
    engine::Ref<VRN_IMoveBase> m_move;
    engine::Ref<VRN_IMove> m_AutoMove;
    bool m_bAutoMove = false;
    engine::Ref<VRN_GravityMotionBase> m_gravityMotionBase;

    // Identity
    int m_TeamType = 0;  // 1: local player, its summons and all pets, 2: NPCs, 3: all others
    int mBelongType = Belong_None;
    std::int64_t mBelongID = 0;
    int mFaction = 0;
    bool m_bIsTower = false;
    bool m_bSummonMonster = false;
    int m_bodyType = 0;

    // Moving and gathering
    bool m_bRunToAttack = false;
    bool m_bRunToCollect = false;
    bool m_RunEndure = false;
    bool m_IgnoredGravityMotion = false;
    float collectTime = 0;

    // Casting
    bool m_IsInAttack = false;  // in the stance after an attack
    int m_curCastSkillID = 0;
    int m_RuncastSKillID = 0;
    ActorRef m_SelectTargetObject;
    // Server ids of the targets of the last cast whose effects need any. Filled only after the cells of the cast
    // were created: they begin a moment later, so that they find it complete.
    std::vector<std::int64_t> m_TargetList;
    float m_actionStartPlayTime = 0;
    float NormalAttackSpeedScale = 1;
    float NoramalAttackEffectDelayTime = 0;
    std::vector<SummonData> m_skillSummonList;

    // Hits and control effects
    ActorRef m_hitActorObject;
    std::shared_ptr<VRN_BehitParam> m_behitParam;
    std::int64_t m_curHP = 0;  // HP left after the damage that `OnDamage` has counted
    bool m_bUseBehitColor = false;
    std::shared_ptr<VRN_LimitParam> m_limitParam;  // the newest limit: it replaces the one before
    std::shared_ptr<VRN_SheepParam> m_SheepParam;
    std::shared_ptr<VRN_FearParam> m_FearParam;
    bool m_bStealthState = false;
    bool m_bCharmState = false;

    // Looks
    bool mVisiable = true;  // false while there is a reason to hide it
    bool isRideAni = false;

    // Notes for scripts. The client keeps them up to date but never reads them: don't remove them as unused.
    PLAYER_AUTO_STATE m_Player_atuostate = M_PLAYER_AUTO_TASK;
    std::map<int, float> m_castSkillCDMap;  // by skill: when its last cooldown began, in seconds of game time
    bool bUserBehit = true;
    bool m_IsGod = false;
    int m_BuffDamageReduction = 0;
    ActorRef m_BuffDuelActor;
    ActorRef m_BuffDamageTransfer;        // takes damage in this actor's place
    engine::Ref<engine::Node> mSelfBone;  // the actor's own skeleton; null until it rides or changes its clothes

    // ---- actor_core.cpp
    void Init(int resID, int configID, std::int64_t serverID, const std::string& strEnterAction,
              bool isNpc = false, bool isSimple = false) override;
    void NavigateTo(engine::Vec3) override {}
    void DoDamage(int, bool, const std::shared_ptr<VRN_BehitParam>&) override {}
    void SetSpeed(float) override {}
    void OnWake() override;
    void OnTick() override;
    void OnRemove() override;
    // Continues the life of another body of the same actor: takes its place, values, buffs and selection. Recycles
    // that body.
    virtual void TakeOver(CActorObject& old);
    bool RecoverCollider();
    engine::Node* GetChildTransform(std::string_view name) const;  // searches active nodes only
    engine::Node* GetChestSocket() const { return GetChildTransform("E_Spine"); }
    engine::Node* GetCenterSocket() const;
    void CheckNormalAttackNum();
    float GetBehaviorDeltaTime() const;
    void OnPostInit() {}
    virtual void SelectTarget(CActorObject*) {}
    virtual CActorObject* AutoSelTarget(float /*fSelectDist*/) { return nullptr; }
    virtual void SetTarget(CActorObject* target) { m_SelectTargetObject = target; }
    virtual void OnSelectTarget(CActorObject* /*oldobj*/, CActorObject* /*newobj*/) {}
    virtual bool IsCanAttack(CActorObject*) { return true; }
    // Whether a skill of this actor hits the target. `aim` says whom the skill is for, as a `SkillFactionType`.
    virtual bool IsSkillFor(int aim, CActorObject* target) { return IsSkillAim(aim, target); }
    // The selected actor, if the skill is for it. Null: the skill is cast where the caster stands.
    virtual CActorObject* TargetOf(const LuaTable& /*skill*/) { return GetSelTarget(); }
    virtual float GetDeathDuration() { return 0; }
    virtual void ChangePKStatus(int) {}
    virtual void OnExitState(ACTOR_STATE) {}
    virtual float GetSpeed();  // 4 while the actor has no attributes
    bool IsMainPlayer() const { return m_ActorType == AT_LOCAL_PLAYER; }
    bool IsLocalPlayer() const { return IsMainPlayer(); }
    bool IsRiding() const { return mMount && mOnHorse; }
    bool IsWing() const { return mWing.Alive(); }
    BaseAttr* mBaseAttr() const { return m_BaseAttr.get(); }
    BaseAttr& Attr() const;            // throws before `Init`
    void SetBaseAttr(BaseAttr& attr);  // shares the set instead of copying it
    VRN_PlayerHP* Health() const { return mHealth.get(); }
    std::int64_t curHp() const;
    std::int64_t maxHp() const;
    void SetCurHp(std::int64_t value);
    void SetMaxHp(std::int64_t value);
    const LuaTable& ModelConfig() const { return m_ModelConfig; }
    bool IsInQiJue() const { return m_bIsInQiJue; }
    void SetQiJue(bool value) { m_bIsInQiJue = value; }
    bool bHitTurn() const { return m_iHitTurn == 0; }

    // ---- actor_states.cpp
    // Requests a new state. The rules for players and bosses, the current state or a limit may refuse it.
    bool RequestChangeState(const StateRequest& request);
    void RequestChangeState(ACTOR_STATE state);  // does nothing when it is in that state already
    bool ChangeState(ACTOR_STATE state);
    void VRN_EnterState(const StateRequest& request);  // enters the state without any checks
    IActorState* GetActorState(ACTOR_STATE state) const;
    bool TestCanDo(const StateParameter& request) const;  // false when a limit forbids it
    bool TestCanDo(int skillID) const;
    bool CanChangeState(const StateRequest& request);
    bool CanMove();
    void StateMove();
    IActorState* mActorState() const { return m_IActorState.Get(); }
    ACTOR_STATE curActorState() const;
    bool IsDeath() const { return curActorState() == AS_DEATH; }
    bool IsNonControl() const;  // also true when it has no state
    // Returns the actor's component for a state class: `actor->State<AttackState>()`. Null when this kind of actor
    // has no such state.
    template <class S>
    S* State() const {
        return static_cast<S*>(GetActorState(S::Id));
    }
    // Makes these states available to the actor, as components on its model: `AddStates<RunState, StandState>()`.
    template <class... S>
    void AddStates() {
        (AddState(S::Id, *engine::ComponentTypeOf<S>()), ...);
    }
    void ReleaseStates();  // ends everything that the states have started

    // ---- actor_move.cpp
    virtual void SetMoveSpeed(float fSpeed);
    virtual bool MoveToActor(CActorObject* actor, bool bChangeState);
    virtual bool MoveToPos(engine::Vec3 position, bool bChangeState);
    virtual std::vector<engine::Vec3> GetRestPathPos();
    virtual bool CanArrived(engine::Vec3 position);
    virtual void MoveToDir(engine::Vec3 direction);
    virtual void StopMove(bool isSendEvent);
    void FaceTo(engine::Vec3 position);
    bool ProcessMoveDirWhenCannotMove(engine::Vec3 direction);
    void SetServerPosition(float x, float z);
    void OnChangeDir(float radians);
    bool AutoPathFind() const { return m_AutoPathFind; }
    void SetAutoPathFind(bool value);
    bool NavGate() const { return m_bNavGate; }  // whether `NavigateTo` leads it
    void SetNavGate(bool value);

    // ---- actor_clips.cpp
    virtual void PlayAction(const std::string& strAction, bool isCrossFade = true);
    virtual void StopAction(const std::string& strAction);
    virtual void StopAll();
    virtual bool IsPlayingAction(const std::string& strAction);
    virtual float GetActionLength(const std::string& strAction);
    virtual void SetActionSpeed(const std::string& strAction, float speed);
    virtual void SetSkillActionSpeed(const std::string& strAction, float speed, const LuaTable& skillDesc);
    virtual void SetActionTime(const std::string& strAction, float timeValue);
    virtual bool IsHadAction(const std::string& strAction);
    virtual bool IsHadAction(const std::string& strAction, engine::ClipPlayer* animation);
    float GetLeftActionTime(const std::string& strAction);
    float GetCurActionTime(const std::string& strAction);
    std::string GetCurPlayAction();
    void PlaySound(const std::string& strClip);   // effects: a skill, a jump, running
    void PlaySound2(const std::string& strClip);  // voices, and the sounds of hits
    void StopSound();
    void StopSound2();
    bool IsPlayingSound();

    // ---- actor_relations.cpp
    virtual void UpdatePetAttr(const MsgData_sSceneObjHoneYanLevel&) {}
    virtual void UpdateAttr(const std::vector<std::shared_ptr<MsgData_sClientAttr>>& attrs);
    virtual void OnUpdateOtherAttr(int /*type*/, double /*value*/) {}
    virtual void StartRevive();
    void GetUp();                 // leaves the death state
    virtual void StopRevive() {}  // nothing to stop: `StartRevive` revives at once
    void ForceToRevive() override;
    virtual void DoRevive();
    void ForceToRebirth() override;
    using CEntity::Recover;
    void Recover(bool needResetPos);
    bool IsSameCamp();
    bool IsSkillAim(int AimType, CActorObject* target);
    bool IsAimActorType(CActorObject* target);
    bool IsAimActorType(int faction1, int faction2);
    bool CheckBelong(CActorObject* target);

    // ---- actor_cast.cpp
    CActorObject* GetSelTarget() override;
    CActorObject* Aim() const;  // the selected target; in the arena always the opponent
    void OnRunToAttack(int skillID);
    void OnCastSkill(int skillID);
    void OnCastSkill(int nSkill, std::int64_t CasterID, std::int64_t TargetID, double PosX, double PosY);
    bool CanCastSkill(int skillID);
    int CheckSkillTarget(int skillID);
    bool CanCastFrom(engine::Vec3 place, int skillID);  // false for most skills in the target's safe areas
    int CheckSkillChange(int nSrcID);
    void ChooseSkillTarget();
    void DelayCastSkill();
    void CastAnySkill(int skillID);
    bool RunForAttack(float attackDistance, CActorObject* target);
    void SkillEnd(int skillID);
    void BreakSkillWhenAttack(int skillID);
    void BreakSkillWhenHit(int skillID);
    void OnShowSkillScope(int skillID);
    void OnHideSkillScope(int skillID);
    CActorObject* GetAttackObj(bool bChangeTarget);
    int GetSelTargetID();
    LuaTable GetCurSkillDesc(int skillID);
    LuaTable GetCurSkillDesc();
    bool IsHadLearnSkill(int) { return true; }
    float GetSkillAttackDist(int skillID, CActorObject* target);
    bool IsInEndure();
    bool ComposeSkillCanCastSkill(float changeTime);
    bool CanChangeAttack();
    void SelectNpc(CActorObject* npc, bool bSet);
    void TurnAround(float angle);
    void TurnAround(engine::Vec3 direction);
    void OnAttachAnimation(int, const std::string&, bool) {}

    // ---- actor_hit.cpp
    void OnSkillBeHit(std::shared_ptr<VRN_BehitParam> behitParam);
    bool OnDamage(int hp, int skillID, bool bIsMainPlayer, const std::shared_ptr<VRN_BehitParam>& behitParam);
    void OnHitBack(CActorObject* attack, int MotionSpeed, float PosX, float PosY, float MotionTime);
    // `attackObj` and `behitParam` may be null.
    void OnDead(int skillID, CActorObject* attackObj, std::shared_ptr<VRN_BehitParam> behitParam = nullptr);
    void LieDead();  // for a death that isn't new: fires no events and plays no sound
    void DoSuck(const std::shared_ptr<VRN_BehitParam>& behitParam);
    void DoBonce(const std::shared_ptr<VRN_BehitParam>& behitParam) { DoSuck(behitParam); }
    void Suicide();
    void OnPlayBehitEfx(int skillID);
    void GetEffect(const std::string& path, engine::Node* obj);
    engine::Node* GetBehitEfxTransform(int skillID);
    engine::Vec3 GetBehitEfxPosition();
    void PreloadCommonObj();
    void RecoverHealth(float protectTime);  // prevents damage for that many seconds
    void ResetRecoverHealth();
    static std::shared_ptr<engine::Material> BehitBrightenMaterial();
    void SetBrightenShader();
    void CancelBrightenShader();
    void SetBrightenColor();
    void CancleBrightenColor();
    bool ChangeShader(const std::string& shaderPath);
    bool AddShader(const std::string& shaderPath);
    bool RemoveShader(const std::string& shaderPath);
    void RemoveShader();
    bool CancelCollider();
    bool IsHitDownState();

    // ---- actor_control.cpp
    void OnEnterDizzy(const std::shared_ptr<VRN_DizzyParam>& param);
    void OnEnterLimit(const std::shared_ptr<VRN_LimitParam>& param);
    void EndLimit(const std::shared_ptr<VRN_LimitParam>& limit);
    void OnEnterSheep(const std::shared_ptr<VRN_SheepParam>& param);
    void OnEnterFear(const std::shared_ptr<VRN_FearParam>& param);
    void SetTimerStateParam(const StateRequest& stateParam, const std::shared_ptr<VRN_TimerStateParam>& param);
    void OnResetTimerState(ACTOR_STATE stateFlag);
    void OnEnterDisarm(const std::shared_ptr<VRN_DisarmParam>& param);
    void DisarmExitState();
    void OnEnterCharm(float time);
    void CharmExitState();
    void OnStealthState(bool bStealth, bool bAlwayHide);
    bool IsInStealthState(CActorObject*) const { return m_bStealthState; }
    bool CheckIfBossNotQiJue() const { return m_ActorType == AT_BOSS && !m_bIsInQiJue; }
    bool CheckIfNotBossOrInQijue() const { return !CheckIfBossNotQiJue(); }

    // ---- actor_cooldown.cpp
    bool IsInCoolDownTime(int skillID);
    bool IsInClientCoolDownTime(int skillID);
    float QuerySkillCDOverTime(int skillID);
    float GetSkillCDBegin(int skillId);
    int GetSkillCDTime(int nSkillID);
    int GetSkillCDTime(const LuaTable& skillDesc);
    void SetShareCoolDownTime(int skillID, int GroupId, int GroupCD);
    bool IsInShareCDTime(int nSkillID);
    float QueryShareCDOverTime(int skillID);
    void UpdateShareCDOverTime();
    float GetShareSkillCDBegin(int skillId);
    int GetShareSkillCDTime(const LuaTable& skillDesc);

    // ---- actor_notes.cpp: the notes for scripts. Times are in seconds.
    void SetBuffDamageReduction(int reduction, float time);
    void SetBuffDamageReduction0();
    void SetBuffDuelActor(engine::SceneObject* actor, float time);
    void SetBuffDuelActorNull();
    void SetBuffDamageTransfer(engine::SceneObject* actor, float time);
    void SetBuffDamageTransferNull();
    void UpdateAutoState();
    void SetAutostate(int nType);
    void SetCoolDownTime(int skillID);
    void ClearAllSkillCD();
    void ResetBehit();

    // ---- actor_buffs.cpp
    std::vector<std::shared_ptr<Buff>>& GetBufflist() { return buffList; }
    std::shared_ptr<Buff> GetBuff(std::int64_t buffId);
    std::shared_ptr<Buff> GetBuffWithCfgId(int configId);
    void Addbuff(const std::shared_ptr<BuffData>& buffdata, CActorObject* target, bool isShowTip);
    void AddbuffWithTempParameter(const std::shared_ptr<BuffData>& buffdata, CActorObject* target,
                                  int tempParameter, bool isShowTip);
    void SetFlyText(const std::string& text, int isGood);
    void UpdateBuff(const std::shared_ptr<BuffData>& buffdata);
    bool RemoveBuff(std::int64_t iBuffId);
    bool RemoveSpecialTypeBuff(BuffEffectType type, int num);
    bool RemoveBuff(int iType, int count);
    bool ReplaceBuffWithType(int iBuffId, CActorObject* giver, int tempParameter);
    bool ResetBuffState();
    void BuffOnDie();
    void BuffOnStealth(bool bStealth);
    void ExitBuff(const std::shared_ptr<Buff>& buff);
    void ClearBuff();

    // ---- actor_curves.cpp
    void UseCurveData1(const std::string& strClipName, float hitBackDistance, bool bHitBack);
    int UseCurveData2(const std::string& strClipName, float hitBackDistance,
                      std::shared_ptr<VRN_CurveMoveParam> param);
    int UseCurveData3(const std::string& strClipName, engine::Vec3 dstPos,
                      std::shared_ptr<VRN_CurveMoveParam> param);
    void UseCurveData(const std::string& strClipName, engine::Vec3 dstPos);
    void ExitAnimationCurveMove(int uuid);
    void ExitAnimationCurveMove();
    float GetAnimationCurveLength(const std::string& strClipName);
    bool IsCanCurveMove() const { return m_canCurveMove; }
    void CanotCurveMove();
    void CanCurveMove() { m_canCurveMove = true; }

    // ---- actor_input.cpp
    int GetNormalAttack();
    int SwitchNormalAttack(int index);
    int GetNextNormalAttack(int& currentIndex);
    void AddLimitParam(const std::shared_ptr<VRN_LimitParam>& v);
    void RemoveLimiParam(std::shared_ptr<VRN_LimitParam> v);
    std::shared_ptr<VRN_LimitParam> ForbidToUseSkill();
    void AllowToUseSkill(std::shared_ptr<VRN_LimitParam> tag);
    bool CanBeControlledByInput() const { return CanNotBeControlledByInputCounter == 0; }
    void ReqirueCanNotBeControlledByInput();
    void ReleaseCanNotBeControlledByInput();
    void ReqirueCanNotBeControlledByInputFromNormalAttack();
    void ReleaseCanNotBeControlledByInputFromNormalAttack();

    // ---- actor_visibility.cpp
    void SetHidden(HiddenBy reason, bool hidden);
    bool IsHiddenBy(HiddenBy reason) const { return hiddenBy & unsigned(reason); }
    // Hide and show the actor for the scripts. `SetVisiable` also shows parts that were hidden separately, such as
    // a mount.
    void HideSelf() override;
    void ShowSelf() override;
    virtual void SetVisiable();
    virtual void SetInvisiable();
    void OnChangeGrphicQuality();
    void RecycleObj() override;
    void ShowEffect();
    void HideEffect();
    void ShowHorse();
    void HideHorse();
    void ShowWing();
    void HideWing();
    void ShowMagic();
    void HideMagic();
    void SetToRecycle();
    void SetToRecycleDelay();
    void BeginRecycleSelf();
    void EndRecycleSelf();
    void HideBody();
    void ShowBody();
    void DisableInWorld();
    void EnableInWorld();
    void DisableAttachingEffect();
    void EnableAttachingEffect();
    void FallDown();
    void DobehitedFly(float time, float distance, CActorObject* attacker);

    // ---- actor_mount.cpp
    virtual void ReqRideHorse();
    void FuckHorse(int skin);  // while a map is loading, waits for the end of the load
    void LoadMount(int skin);
    void GetUpHorse(int skin);
    void GetDownHorse(bool ani);  // does nothing visible while a cutscene plays a clip
    void Dismount(bool ani);
    bool IsShowAnimation(bool bUp);
    void DoRideAnimation(bool bUp);
    void ResetRideAnimation();
    void MountRun();
    void DestroyMount();  // first attaches the rider's skeleton to the model again
    void EndRideAnimation();
    bool InPKShow() const;  // true for other players on maps that show them with simple models
    void SetShadow(engine::SceneObject* go, int modelID, float cameraSize);

    // ---- actor_equip.cpp
    void ChangeWeapon(int id);
    void PlayWeaponAction(const std::string& rightClip, const std::string& leftClip);
    void ChangeWing(int id);
    void ChangeClothes(int id);
    void WearDownloaded();  // puts on clothes, a weapon and a wing whose models were missing before
    void WearSameAs(const CActorObject& other);  // clothes, weapon and wing
    void PlayOnFootClip();  // plays the clip of an actor that isn't riding: it stands, runs or flies
    static engine::SkinnedRenderer* GetSkinnedMeshRenderer(engine::Node* transform);
    static void SetBones(engine::SceneObject& goBodyPart, engine::SceneObject& goAvatarPart,
                         engine::SceneObject& root, engine::SceneObject* boneRoot);
    static void MeterialSet(engine::Node& self, engine::Node& to);
    static VRN_MaterialQuality* GetMateialSetting(engine::Node* transform);
    static engine::Node* RecursiveFindChild(const engine::Node* t, std::string_view name);

    // ---- actor_decor.cpp
    virtual void LoadFootPrint();
    virtual void LoadFootPrintEffect(const std::string& PfxNamePath);
    void ChangeFaBao(int id);
    void ChangeLord(int lordId);
    void ChangeMinglun(int id);
    void ChangeZhenFa(int id);
    void FootPrintStye(int id);
    void ChangeHeroTitle(int id);
    void ChangeFaction(int iCamp);
    void ChangeMonsterBelong(int nBelongType, std::int64_t nBelongID);

    static void Describe(engine::Class<CActorObject>& c);

protected:
    virtual bool StaysSeen() const { return false; }  // true when only stealth may hide it
    virtual void ShowMeshes(bool shown);
    void ShowParts();

    // Current state and stances
    engine::Ref<IActorState> m_IActorState;  // the current state
    ACTOR_STATE lastState = AS_NONE;         // state of the last accepted request, except the first after a spawn
    bool m_IsInFight = false;
    float m_OutFightCD = 0;  // seconds left, like `m_FlyCD` and `m_AttackCD`
    bool m_IsInFly = false;
    float m_FlyCD = 0;
    float m_AttackCD = 0;

    LuaTable m_ModelConfig;  // row of the model
    bool isUpperAndBasePart = false;
    engine::Ref<engine::Node> upperPart, basePart;
    engine::Ref<engine::Component> m_actorAI;  // the behaviour agent

    // Moving
    bool m_isJoystickMove = false;
    bool m_AutoPathFind = false;
    bool m_bNavGate = false;
    int CanNotBeControlledByInputCounter = 0;
    bool CanBeControlledByInputFromNormalAttack = true;
    bool m_canCurveMove = true;
    int m_useCurveMoveUUID = 0;

    // Casting
    LuaTable m_curSkillDesc;
    float lastChangeSkillTime = 0;
    std::map<int, ShareCDData> m_SkillShareCDMap;
    float SkillCDScale = 1;

    // Hits and control effects
    int m_iHitTurn = 0;
    int m_curBeHitSkillID = 0;
    bool m_isRecoverHealth = false;
    bool mIsBehitBrighten = false;
    std::shared_ptr<engine::Material> mDefaultMaterial;
    std::shared_ptr<VRN_DizzyParam> m_dizzyParam;
    std::vector<std::shared_ptr<VRN_LimitParam>> actorLimitList;  // limits that scripts add to it
    bool m_bDisarmState = false;
    bool m_bIsInQiJue = false;

    // Looks
    std::string m_curActionName;
    unsigned hiddenBy = 0;    // bits of `HiddenBy`
    bool mShowEffect = true;  // whether the effects at its centre may be shown
    bool mShowHorse = true;
    bool mShowWing = true;
    bool mShowMagic = true;
    bool mOnHorse = false;
    bool mInWing = false;
    bool isRideUp = false;
    int rideSkin = 0;
    std::optional<int> rideRequest;  // the last skin, or 0, that `FuckHorse` got while a map was loading
    engine::Ref<engine::TweenPosition> rideTween;
    bool m_RideOnOutFight = false;
    float m_LastFootTime = 0;

    // Parts attached to the model
    engine::Ref<engine::SceneObject> mMount;
    engine::Ref<engine::Node> mMountBack;
    int mCurRideSkin = 0;
    int mCurRideSound = 0;
    float mRideTime = 0;

    engine::Ref<engine::Node> mRightHand, mLeftHand;
    engine::Ref<engine::SceneObject> mRightWeapon, mLeftWeapon;
    engine::Ref<engine::ClipPlayer> mRightWeaponAni, mLeftWeaponAni;
    int mCurWeapon = -1;
    engine::Ref<engine::Node> mBackHolder;
    engine::Ref<engine::SceneObject> mWing;
    int mCurWing = 0;
    int mClothes = 0;
    int missingWeapon = 0, missingWing = 0, missingClothes = 0;  // models that it will put on when they arrive

    engine::Ref<engine::SceneObject> mFaBao;
    int mCurFaBaoID = 0, mCurFaBaoModeId = 0;
    engine::Ref<engine::SceneObject> m_LordGo;
    int m_LordId = 0;
    engine::Ref<engine::SceneObject> mMinglun;
    int mCurMinglunID = 0, mCurMinglunModelID = 0;
    engine::Ref<engine::SceneObject> mZhenFa;
    std::string _FootPint, _strPfxNamePath, _strPfxNamePath_new;
    int m_FootPrint = 0;
    engine::Ref<engine::Node> mHolder;
    engine::Ref<engine::SceneObject> footEffect;

    std::shared_ptr<VRN_AnimationMgr> m_AnimationMgr;
    int normaAttackNum = -1;
    engine::Ref<engine::AudioSource> m_audioSource, m_audioSourceBody;
    std::vector<engine::Ref<engine::Collider>> m_allCollider;
    engine::Ref<engine::Node> m_behitEfxTransform, m_behitEfxPosition;

private:
    void ShowCenter();
    void OnMoveEnd(EventArg event);
    void OnActorDeath(EventArg event);
    void RideAfterLoad();
    void Enter(const StateRequest& request);  // the caller has already left the previous state
    void GiveBackMagicKey();
    void GiveBackFateWheel();
    void UseMagicKey(int skillID, const LuaTable& row);
    void RequestCast();
    void EnterControl(ACTOR_STATE state, const std::shared_ptr<VRN_TimerStateParam>& param);
    void ForbidAttacks(bool forbidden);
    const ShareCDData* ShareCDOf(const LuaTable& skillDesc) const;
    int StartCurveMove(const std::string& strClipName, engine::Vec3 dstPos,
                       const std::shared_ptr<VRN_CurveMoveParam>& param);
    void AddState(ACTOR_STATE id, const engine::ComponentType& type);
    // By state id; null when this kind of actor lacks the state.
    std::array<engine::Ref<IActorState>, AS_COUNT> m_states;
    Listeners events_;
};
