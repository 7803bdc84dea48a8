#include "engine/physics/nav_agent.h"

#include <algorithm>
#include <cmath>

#include "engine/objects/frame.h"
#include "engine/physics/physics.h"

namespace engine {
namespace {
constexpr float kAbove = 1;  // greatest distance from the agent to the ground below or above it
float LevelDistance(Vec3 a, Vec3 b) { return std::hypot(a.x - b.x, a.z - b.z); }
}  // namespace

bool NavAgent::SetDestination(Vec3 point) {
    if (!ActiveAndEnabled()) return false;
    NavMesh& mesh = NavMesh::OfScene();
    NavPath path = mesh.Find(node()->position(), point);
    if (path.status == NavStatus::Invalid) return false;
    constexpr double kPatience = 0.3;
    roughAge_ = path.rough ? mesh.Age() : -1;
    nextLook_ = Clock::Now() + kPatience;
    destination_ = point;
    status_ = path.status;
    ahead_ = std::move(path.corners);
    return true;
}

// Searches again for a path that was only guessed, once the mesh has grown.
void NavAgent::LookAgain() {
    if (Clock::Now() < nextLook_ || roughAge_ == NavMesh::OfScene().Age()) return;
    roughAge_ = -1;
    SetDestination(destination_);
}

void NavAgent::OnPresence(bool here) {
    if (here)
        NavMesh::OfScene();  // creates the mesh, which then starts to grow
    else
        ResetPath();
}

void NavAgent::ResetPath() {
    roughAge_ = -1;
    ahead_.clear();
    status_ = NavStatus::Complete;
}

float NavAgent::remainingDistance() const {
    float sum = 0;
    Vec3 from = node()->position();
    for (Vec3 corner : ahead_) {
        sum += Distance(from, corner);
        from = corner;
    }
    return roughAge_ < 0 ? sum : sum + LevelDistance(from, destination_);
}

std::vector<Vec3> NavAgent::CalculatePath(Vec3 to) const {
    return NavMesh::OfScene().Find(node()->position(), to).corners;
}
bool NavAgent::StraightRay(Vec3 to) const { return NavMesh::OfScene().IsCutOff(node()->position(), to); }
std::optional<Vec3> NavAgent::Nearest(Vec3 point, float distance) {
    return NavMesh::OfScene().Nearest(point, distance);
}

// Walks up to `step` units along the path, and returns the place on the ground where the agent arrives.
Vec3 NavAgent::Advance(Vec3 at, float step) {
    const float height = at.y;
    while (!ahead_.empty()) {
        float distance = LevelDistance(at, ahead_.front());
        if (distance > step) {
            at += (ahead_.front() - at) * (step / distance);
            break;
        }
        step -= distance;
        at = ahead_.front();
        ahead_.erase(ahead_.begin());
    }
    // The ground may rise and fall between two corners of the path, and a guessed path may end above or below it.
    auto ground = Physics::Raycast({at.x, height + kAbove, at.z}, {0, -1, 0}, 2 * kAbove, LayerMask({"ground"}));
    if (ground) at.y = ground->point.y;
    return at;
}

void NavAgent::OnAnimate() {
    if (roughAge_ >= 0) LookAgain();
    float step = speed * float(Clock::Delta());
    if (ahead_.empty() || !(step > 0)) return;
    const Vec3 start = node()->position();
    Vec3 at = start;
    // In a long frame, a single step on a steep slope would end too far from the ground to find it again.
    constexpr float kLongest = kAbove / 2;
    for (; step > 0 && !ahead_.empty(); step -= kLongest) at = Advance(at, std::min(step, kLongest));
    // It has arrived, and needs no better path.
    if (ahead_.empty() && LevelDistance(at, destination_) < 0.01f) roughAge_ = -1;
    node()->SetPosition(at);
    Vec3 way = at - start;
    way.y = 0;
    if (SquaredLength(way) > 0)
        node()->SetRotation(TurnTowards(node()->rotation(), Facing(way), angularSpeed * float(Clock::Delta())));
}

}  // namespace engine
