#pragma once
#include "actor/actor_ref.h"
#include "combat/combat_records.h"
#include "engine/objects/object.h"

class BehitState;

enum GravityMotionType : int { GMT_NONE = 0, GMT_UP = 1, GMT_DOWN = 2, GMT_PUSH = 3 };

// How a struck actor is thrown into the air. `FlightHeight` returns its height above the start of the flight.
struct FlightVelocity {
    float value = 0, angle = 0;  // units per second, and degrees
    float up = 0;                // the vertical part, the only one that counts: flights go straight up and down
};
FlightVelocity Launch(float value, float angle);
float FlightHeight(const FlightVelocity& velocity, float gravity, float seconds, bool falls);

// Throws a struck actor into the air and lets it fall again.
class VRN_GravityMotionBase : public engine::Component {
public:
    static constexpr float G_ACCE = 8;

    void OnTick() override;
    void OnLateTick() override;
    void Init();                                               // called once the actor has its states
    bool isUseGravityState() const { return m_isUseGravity; }  // true while the actor is in the air
    void StartHitToSky(float value, float angle);
    void SetOriginV(float value, float angle);  // in the air only: starts a new flight at the current height
    void DoBehit();                             // reacts to a hit in the air
    void DoOnGround();
    bool IsStandInGround();
    float GetHeightToGround() const;
    void MoveDistanceEnd();
    void AutoCancelStatic();
    void ExitBehitState();
    void BreakExitBehitState();
    static void Describe(engine::Class<VRN_GravityMotionBase>& c);

private:
    void Play(const char* clip, bool crossFade);  // stops all other clips
    void KnockDown(const std::string& clip, float speed);
    void LeaveAir();
    void ExitBehitStateAfter(const std::string& clip);
    float Gravity() const { return G_ACCE - F_ACCE; }

    FlightVelocity m_originVelocity;
    double m_startMotionTime = 0;
    engine::Vec3 m_startPos{0}, m_startToSkyPos{0};
    float F_ACCE = 0;  // reduces gravity; at `G_ACCE` the actor floats
    bool m_isUseGravity = false;
    engine::Ref<CActorObject> m_actor;
    engine::Ref<BehitState> m_BehitState;
    int nCount = 0;  // hits since it left the ground
    GravityMotionType m_gravityMotionType = GMT_NONE;
};

bool IsInAir(const CActorObject& actor);  // a hit has thrown it up, or it falls

// End what other skills have begun, because it would move the actor back to its own path.
void EndPulls(CActorObject& actor);    // pulls, throws and dashes
void EndFlights(CActorObject& actor);  // also a flight through the air

// Throws a struck actor away from its attacker.
class VRN_HitFlyMotionBase : public engine::Component {
public:
    void StartMove(float time, float distance, CActorObject* attacker);
    void Stop();
    void OnTick() override;
    static void Describe(engine::Class<VRN_HitFlyMotionBase>& c);

private:
    float mDuration = 0;
    engine::Vec3 mStartPos{0}, mTargetPos{0};
    float height_ = 0;  // above the ground at the start
    bool mIsStopMove = true;
    double mStartTime = 0;
};
