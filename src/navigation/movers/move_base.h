#pragma once
#include <memory>
#include <vector>

#include "engine/objects/object.h"

class CActorObject;
class IPathFinder;

enum class MoveStatus : int { Running = 0, Pause = 1, Stopped = 2, PrepareStop = 3 };

// Why the server has put an actor elsewhere. `Flight`: the client has asked for it. `Repetition`: after a lost
// connection, the server repeats where the local player is. `Other`: a correction, or a transfer by the server.
enum class PlaceChange { Flight, Repetition, Other };

// Base of the movers, which walk an actor. They differ in who decides the path.
class VRN_IMoveBase : public engine::Component {
public:
    static inline float SyncPeriod = 0.2f;  // seconds between two reports of joystick moves to the server

    engine::Ref<CActorObject> actorObj;
    std::shared_ptr<IPathFinder> pathFinder;

    virtual void FaceTo(engine::SceneObject* target);  // only while the actor runs
    virtual void FaceTo(engine::Vec3 position);
    virtual void SetServerPosition(engine::Vec2 serverPosition);
    virtual void SendDirection2Server(const engine::Quat&) {}
    virtual void DoInit(CActorObject* actor);
    virtual void OnStatusChanged();
    virtual void UpdateImpl(float) {}  // called in each frame of a move, with the frame's seconds
    virtual float GetSpeed();
    virtual void Stop();
    virtual bool MovePosition(engine::Vec3) { return false; }  // false: there is no path
    virtual void MoveDirection(engine::Vec3) {}
    virtual std::vector<engine::Vec3> GetRestPath() { return {}; }
    virtual std::vector<engine::Vec3> GetPath() { return {}; }
    // Called when the server has put the actor elsewhere. Returns true when the actor goes on to its goal from
    // there.
    virtual bool WalkOn(engine::Vec3 /*from*/, PlaceChange) { return false; }

    MoveStatus Status() const { return status; }
    // True while the object's mover or its navigation agent is taking it somewhere.
    static bool IsWalking(const engine::SceneObject& walker);
    static void EndWalk(const engine::SceneObject& walker);  // stops both
    void SetStatus(MoveStatus value);
    bool IsBlocked(engine::Vec3 position);
    bool IsCanArrived(engine::Vec3 position) { return !IsBlocked(position); }
    void SetServerRotation(float serverYaw);
    void SetServerPositionAndRotation(engine::Vec2 serverPosition, float serverYaw);
    engine::Vec2 GetServerPosition() const;
    float GetServerRotation() const;

    // Returns the model's mover of this kind. Deletes movers of other kinds, which would move the model, too.
    template <class M>
    static M* On(engine::SceneObject& model) {
        M* mover = model.GetOrAdd<M>();
        for (const auto& other : model.GetAll<VRN_IMoveBase>())
            if (other != mover) engine::DestroyNow(other.Get());
        return mover;
    }

    static float XZDistance(engine::Vec3 a, engine::Vec3 b);
    static float XZDistanceSqr(engine::Vec3 a, engine::Vec3 b);
    static engine::Vec3 XZProjector(engine::Vec3 v) { return {v.x, 0, v.z}; }

    void OnTick() override;
    void OnDeactivate() override { status = MoveStatus::Stopped; }  // without a state request
    static void Describe(engine::Class<VRN_IMoveBase>& c);

protected:
    MoveStatus status = MoveStatus::Stopped;
};
