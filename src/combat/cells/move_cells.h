#pragma once
#include "combat/combat_records.h"
#include "combat/skill_cell.h"

// Cells that move the caster, the skill's object or other actors.

// Lets the caster dash along the curves of its clip.
class VRN_CurveMoveCell : public SkillCell<VRN_MovePosAttackDesc> {
public:
    void OnEvent(SkilCellActionType eventType) override;
    void OnDeactivate() override;

private:
    void OnPreload() override;
    void StartStep() override;
    engine::Vec3 DashEnd();             // the zero vector when the caster can't dash
    std::optional<float> DashLength();  // empty when the target is too near
    void ShowEffect();

    std::shared_ptr<VRN_CurveMoveParam> m_param;
    int m_uuid = -1;
    ActorRef locked_;  // the actor whose input this cell blocks
};

// Moves the skill's object with everything below it: attached to an actor, along points, or in circles. Points are
// relative to the caster's position and direction at the start. The offset from an actor uses the same direction,
// or with `SyncRotation` that of the actor.
class VRN_PositionCell : public SkillCell<VRN_PositionCellDesc> {
public:
    void OnLateTick() override;
    void OnTouchEnter(engine::Collider* other) override;

private:
    void OnInit() override;
    void StartToMove() { isStartMoving = true; }
    void Place();
    void Blink();
    bool RidesOnTarget() const { return desc.AttachToActor && desc.SyncRotation; }
    const CActorObject* Target() const;
    void PutAt(engine::Vec3 position);
    // Paths are computed as if the ground were level. This returns the point as high above the real ground.
    engine::Vec3 OverHills(engine::Vec3 point) const;
    engine::Vec3 InFrame(engine::Vec3 offset) const;
    engine::Vec3 GetPos(int index) const;  // the world position of a point in the list
    engine::Vec3 GetTargetPos() const;
    void SyncPosition();
    void Fly(float seconds);
    bool StopsAtActor(engine::Vec3 from);
    bool IsOtherActor(const engine::Collider& touched) const;
    void Circle(float seconds);
    engine::Node& Moved() const { return *Skill()->node(); }
    const VRN_PointDesc* NextPoint() const;

    engine::Vec3 orgPos{0}, orgFront = engine::kForward, orgRight = engine::kRight;
    engine::Vec3 curMovingPos{0};
    int currentIndex = -1;  // index of the point that it has passed last
    int flownFrom_ = -1;    // the same at the beginning of the frame
    std::size_t currentRotationIndex = 0;
    float rotatingTimer = 0, accumlatedRotatingDuration = 0, rotatingAngle = 0;
    bool isStartMoving = false;
    ActorRef target_;
};

// Throws the monsters in front of the skill's object over it, to the other side.
class VRN_ThrowCell : public SkillCell<VRN_OneDamageInfo> {
    void StartStep() override;
    void DoFocusAction();
};

// Summons allies, who stand beside the caster or follow it.
class VRN_SummonCell : public SkillCell<VRN_SummonCellDesc> {
public:
    static void OnSummonDeath(int entityid);
    static void OnSummonUpdate(CActorObject* actor);       // called each frame; ends a summon whose time is up
    static void OnSummonKillAll(CActorObject* actorBase);  // ends the summons that die with their master
    // Ends the summons that die with their master or have a time limit, which only the master checks.
    static void OnMasterLeaves(CActorObject* master);

private:
    void StartStep() override;
    std::optional<engine::Vec3> PlaceOf(int index) const;
    void SummonAt(engine::Vec3 position);
    void SetUp(CActorObject& summon);
};

// Pulls actors towards the cell, or pushes them away. Nothing calls `ApplyForce` yet.
class VRN_ForceFactoryCell : public SkillCell<VRN_ForceFactoryCellDesc> {
public:
    void ApplyForce(CActorObject* actor);
};
