#pragma once
#include "combat/combat_records.h"
#include "combat/skill_cell.h"

// Cells that move things.

// The caster's dash, along the curves of its clip.
class VRN_CurveMoveCell : public SkillCell<VRN_MovePosAttackDesc> {
public:
    void OnEvent(SkilCellActionType eventType) override;
    void OnLateTick() override;
    void OnDeactivate() override;

private:
    void OnInit() override;
    void OnPreload() override;
    void StartStep() override;
    std::optional<float> DashLength();  // none: it stands too near
    void ShowEffect();

    std::shared_ptr<VRN_CurveMoveParam> m_param;
    int m_uuid = -1;
    bool m_needMove = false;  // the skill's object goes with the caster
    ActorRef locked_;         // whose input this cell holds
};

// Moves the skill's object, with all that hangs on it: stuck to an actor, along points, in circles. Points and
// offsets are in the frame that the caster had at the beginning.
class VRN_PositionCell : public SkillCell<VRN_PositionCellDesc> {
public:
    void OnLateTick() override;
    void OnTouchEnter(engine::Collider* other) override;

private:
    void OnInit() override;
    void StartToMove() { isStartMoving = true; }
    void Place();
    bool RidesOnTarget() const { return desc.AttachToActor && desc.SyncRotation; }
    const CActorObject* Target() const;
    void PutAt(engine::Vec3 position);
    engine::Vec3 InFrame(engine::Vec3 offset) const;
    engine::Vec3 GetPos(int index) const;  // of a point
    engine::Vec3 GetTargetPos() const;
    void SyncPosition();
    void Fly(float seconds);
    void Circle(float seconds);
    engine::Node& Moved() const { return *Skill()->node(); }
    const VRN_PointDesc* NextPoint() const;

    engine::Vec3 orgPos{0}, orgFront = engine::kForward, orgRight = engine::kRight;
    engine::Vec3 curMovingPos{0};
    int currentIndex = -1;  // the point that it has left
    std::size_t currentRotationIndex = 0;
    float rotatingTimer = 0, accumlatedRotatingDuration = 0, rotatingAngle = 0;
    bool isStartMoving = false;
    ActorRef target_;
};

// Throws the monsters before the skill's object over it, to the other side.
class VRN_ThrowCell : public SkillCell<VRN_OneDamageInfo> {
    void StartStep() override;
    void DoFocusAction();
};

// Calls creatures that fight for the caster.
class VRN_SummonCell : public SkillCell<VRN_SummonCellDesc> {
public:
    static void OnSummonDeath(int entityid);
    static void OnSummonUpdate(CActorObject* actor);       // every frame: one whose time is over
    static void OnSummonKillAll(CActorObject* actorBase);  // those that die with their master
    static void OnMasterLeaves(CActorObject* master);      // nobody would end them later

private:
    void StartStep() override;
    std::optional<engine::Vec3> PlaceOf(int index) const;
    void SummonAt(engine::Vec3 position);
    void SetUp(CActorObject& summon);
};

// Pulls actors towards it, or pushes them away.
class VRN_ForceFactoryCell : public SkillCell<VRN_ForceFactoryCellDesc> {
public:
    void ApplyForce(CActorObject* actor);
};
