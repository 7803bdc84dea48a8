#pragma once
#include "engine/objects/object.h"
#include "engine/physics/nav_mesh.h"

namespace engine {

// Walks its object over the scene's navigation mesh while it is enabled, by itself and until it has arrived.
class NavAgent : public Component {
public:
    float speed = 3.5f;
    float acceleration = 8;           // kept only: agents reach their speed at once
    float angularSpeed = 120;         // degrees per second
    float radius = 0.5f, height = 2;  // kept only: the mesh is made for all
    int avoidance = 0;

    // False when it is refused: switched off, or no way begins here or ends near there.
    bool SetDestination(Vec3 point);
    Vec3 destination() const { return destination_; }
    void ResetPath();
    float remainingDistance() const;  // along the path; 0 without one
    NavStatus status() const { return status_; }
    std::vector<Vec3> CalculatePath(Vec3 to) const;  // its corners; empty when there is none
    bool StraightRay(Vec3 to) const;                 // an edge of the mesh lies on the way
    // The nearest point of the scene's mesh.
    static std::optional<Vec3> Nearest(Vec3 point, float distance = 100);

    void OnPresence(bool here) override;
    void OnAnimate() override;

private:
    void LookAgain();
    std::vector<Vec3> ahead_;  // corners still to come
    int roughAge_ = -1;        // of the mesh, when it couldn't tell the whole way yet
    double nextLook_ = 0;
    Vec3 destination_{0};
    NavStatus status_ = NavStatus::Complete;
};

// Kept only: agents don't make way.
class NavObstacle : public Component {
public:
    Vec3 center{0}, size{1};
    bool carving = false;
};

}  // namespace engine
