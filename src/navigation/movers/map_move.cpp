/*
 * Turns a tap on the ground into a straight walk at constant speed, with no path finding. A tap
 * sets the status, goal and velocity. Each later tick moves the object one step, puts it on the
 * terrain and remembers where it left it.
 */
#include "navigation/movers/map_move.h"

#include "core/common_tools.h"
#include "engine/interface/input.h"
#include "engine/objects/frame.h"
#include "engine/show/clip_player.h"
#include "view/controls/touch_mgr.h"

using engine::Vec3;

void MapMove::OnWake() { anim = Get<engine::ClipPlayer>(); }

void MapMove::OnTick() {
    LookForTap();
    if (status == MoveStatus::Running || status == MoveStatus::PrepareStop) Walk(float(engine::Clock::Delta()));
}

void MapMove::LookForTap() {
    if (!engine::Input::ButtonWentDown()) return;
    const auto hit = VRN_TouchMgr::HitAt(engine::Input::Pointer());
    if (!hit || hit->object->layer != engine::LayerOf("ground")) return;
    SetStatus(MoveStatus::Running);
    destination = {hit->point.x, 0, hit->point.z};
    Aim();
    FaceTo(destination);
}

void MapMove::Aim() {
    constexpr float kSpeed = 6;
    lastPosition = node()->position();
    moveSpeed = engine::Normalized(VRN_IMoveBase::XZProjector(destination - lastPosition)) * kSpeed;
}

void MapMove::Walk(float deltaTime) {
    FaceTo(destination);
    Vec3 at = node()->position();
    // When something else has moved the object by more than about 0.03 units since the last step,
    // the old velocity would miss the destination, so it is computed again from here.
    if (const Vec3 pushed = at - lastPosition; glm::dot(pushed, pushed) > 0.001f) Aim();
    const Vec3 step = moveSpeed * deltaTime;
    // A step that would reach or pass the destination ends exactly on it. At 6 units per second
    // and 0.05 seconds a step is 0.3, so an object 0.2 away arrives.
    const bool arrives = VRN_IMoveBase::XZDistanceSqr(at, destination) <= glm::dot(step, step);
    at = arrives ? destination : at + step;
    at.y = CommonTools::GetTerrainHeight(at);
    node()->SetPosition(at);
    lastPosition = at;
    if (arrives) Stop();
}

void MapMove::FaceTo(engine::SceneObject* target) {
    if (target) FaceTo(target->node()->position());
}
void MapMove::FaceTo(Vec3 position) {
    const Vec3 way = VRN_IMoveBase::XZProjector(position - node()->position());
    if (way != Vec3(0)) node()->SetForward(way);
}

void MapMove::SetStatus(MoveStatus value) {
    status = value;
    OnStatusChanged();
}
void MapMove::OnStatusChanged() {
    // A pause keeps the clip that is playing.
    if (anim && status != MoveStatus::Pause) anim->Play(status == MoveStatus::Stopped ? "stand" : "run");
}
