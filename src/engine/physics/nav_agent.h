#pragma once
#include "engine/objects/object.h"
#include "engine/physics/nav_mesh.h"

namespace engine {

// Walks its object along a path over the scene's navigation mesh, while it is enabled and until it arrives.
class NavAgent : public Component {
public:
    float speed = 3.5f;
    float acceleration = 8;           // has no effect: agents start at full speed
    float angularSpeed = 120;         // degrees per second
    float radius = 0.5f, height = 2;  // have no effect: all agents use the same mesh
    int avoidance = 0;

    // Returns false, and keeps the old path, when the agent is switched off, or when the agent or the point is too
    // far from walkable ground.
    bool SetDestination(Vec3 point);
    Vec3 destination() const { return destination_; }
    void ResetPath();
    // Returns the length of the path that is left; 0 without a path. Until the mesh is built, the path may end at
    // a wall, where the agent waits: the rest of the way counts, too.
    float remainingDistance() const;
    NavStatus status() const { return status_; }
    std::vector<Vec3> CalculatePath(Vec3 to) const;  // corners of the path; empty when there is none
    bool StraightRay(Vec3 to) const;                 // true when an edge of the mesh blocks the straight line
    // Returns the point of the scene's mesh that is nearest to `point`.
    static std::optional<Vec3> Nearest(Vec3 point, float distance = 100);

    void OnPresence(bool here) override;
    void OnAnimate() override;

private:
    void LookAgain();
    Vec3 Advance(Vec3 at, float step);
    std::vector<Vec3> ahead_;  // corners of the path that are still to be reached
    int roughAge_ = -1;        // `NavMesh::Age` when the path was only guessed; -1: no guess
    double nextLook_ = 0;
    Vec3 destination_{0};
    NavStatus status_ = NavStatus::Complete;
};

// Stores its settings without effect: agents don't avoid obstacles.
class NavObstacle : public Component {
public:
    Vec3 center{0}, size{1};
    bool carving = false;
};

}  // namespace engine
