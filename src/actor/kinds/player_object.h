#pragma once
#include <functional>

#include "actor/actor_object.h"
#include "core/event_mgr.h"
#include "engine/objects/ordered_map.h"

namespace engine {
class CapsuleShape;
}

// The local player's actor, `CoreEntry::gActorMgr()->MainPlayer`.
class CPlayerObject : public CActorObject {
public:
    engine::OrderedMap<int, int> m_skillBindsDict;  // maps skill buttons to skills
    using CActorObject::m_SkillShareCDMap;          // for the cast module
    int m_loadIndex = 0;
    bool m_bWuDi = false;
    bool m_EditTest = false;
    bool m_bUseAI = false;
    float m_CancelPlayerTargetDis = 18;
    float m_CancelMonsterTargetDis = 18;
    float m_SkillSelectDis = 10;
    float AUTO_PLAYER_TIME = 8;
    float m_auto_player_time = 8;
    static inline std::string EqupChangeEffect = "Effect/skill/remain/fx_zhuangzhuangbei";

    // ---- player_setup.cpp
    void Init(int resID, int configID, std::int64_t entityID, const std::string& strEnterAction,
              bool isNpc = false, bool isSimple = false) override;
    void OnActivate() override;
    void OnTick() override;
    void OnRemove() override;
    void TakeOver(CActorObject& old) override;
    using CActorObject::Recover;
    void Recover() override {}
    void setMainPlayer(bool isMainPlayer);
    void InitAutoMove();
    void setAutoMove();
    void NavigateTo(engine::Vec3 pos) override;
    bool MoveToPos(engine::Vec3 pos, bool bChangeState) override;
    void StopMove(bool isSendEvent) override;
    // Carries out an order of the player: at once or, when the player strikes, lands on a map or poses after a
    // change of shape, right afterwards. `order` returns false when it can't be carried out. A waiting order
    // counts as an automatic walk. The next order or walk, `StopMove`, a new touch of the joystick, a cutscene and
    // the next load drop it.
    bool TakeOrder(std::function<bool()> order);
    bool HasOrder() const { return bool(m_order); }  // true while an order waits
    bool PlayerMoveToDir(engine::Vec3 dir);
    void PlayerStopMove();
    void ShowMoveArrow(engine::Vec3 pos);
    void HideMoveArrow();
    float GetColliderRadius() override;
    engine::Component* PlayerAgent();
    void InitPlayerPVPAgent();
    static bool IsInDungeon();
    bool NeedAIMode() { return false; }
    bool OnAccelerator();
    void setAudioListenerEnabled(engine::SceneObject*, bool) {}

    // ---- player_target.cpp
    void SelectTarget(CActorObject* selObject) override;
    void OnSelectTarget(CActorObject* oldobj, CActorObject* newobj) override;
    void UpdateSelectTarget();
    void MarkTarget();  // puts the ring around the selected target, or hides it when there is none
    // Returns the nearest possible target within `dis`, and sets `dis` to its distance.
    CActorObject* GetNearestActor(const std::vector<engine::Ref<CActorObject>>& objList, float& dis, bool direct,
                                  int mid);
    CActorObject* FindTarget(float dis, int mid);
    CActorObject* AutoSelTarget(float fSelectDist) override;
    void AutoCancelTarget();
    using CActorObject::CheckSkillTarget;
    CActorObject* CheckSkillTarget();
    CActorObject* GetSelTarget() override;
    bool IsCanAttack(CActorObject* obj) override;
    // Like `IsCanAttack`, but false for actors in a safe area.
    bool CanFight(CActorObject& actor);
    bool IsWanted(CActorObject& actor);  // whether a search for targets may find the actor, wherever it is
    // True when the player can attack the actor from where they stand, or a path leads there.
    bool CanReach(const CActorObject& actor) const;
    bool IsSkillFor(int aim, CActorObject* target) override;
    CActorObject* TargetOf(const LuaTable& skill) override;
    // Selects the nearest enemy, if the skill is for enemies and the selected actor isn't one.
    void ChooseTarget(const LuaTable& skill);
    void ReBindSkill();
    void RebindSkillButton();

    // ---- player_effects.cpp
    void DoRevive() override;
    void ForceToRevive() override;
    float GetDeathDuration() override { return 1; }
    void ChangePKStatus(int value) override;
    void OnExitState(ACTOR_STATE state) override;
    void StartRide();
    void ShowEquipChange();
    void ShowEnterEfx();
    void OnTaskFinish(EventArg event);
    void HideTaskEffect();
    void PlayerRunSound() {}
    const std::string& RideClip();
    const std::string& RunClip();

    static void Describe(engine::Class<CPlayerObject>& c);

private:
    void OnRecover(EventArg event);
    void OnResetHP();
    void OnLevelUp();
    void OnSceneloaded();
    void CheckRunSound();
    void CheckMountSound();
    void CheckIdleTimer();
    void Await(std::function<bool()> order);
    void CarryOutOrder();
    bool IsAppearing() const;  // true while the player lands on a map or poses in a new shape
    void DropOrder();
    void OnArrival() { m_LastMovePosition = engine::Vec3(INFINITY); }  // counts as a movement on each map

    Listeners events_;
    double lastTime = 0;
    engine::Ref<engine::CapsuleShape> m_ch;
    std::string mRideClip, mRunClip;
    int mLastRideID = 0;
    double lastCheckTime = 0;
    std::uint8_t RunType = 0;
    engine::Vec3 m_LastMovePosition{0};
    engine::Ref<engine::SceneObject> finishTaskEffectObj, equipEffect;
    engine::Vec3 mDestPos{0};
    std::function<bool()> m_order;  // waits until the player can carry it out
    engine::Ref<engine::SceneObject> arrowObj;
};
