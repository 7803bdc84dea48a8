/*
 * Answers questions about places in the world: whether a target lies in a circle, fan, rectangle
 * or triangle, what a ray hits, and whether the walk grid lets an actor pass. The shape tests look
 * from above, so a target at another height still counts. No state is kept here: ray casts go to
 * the physics engine with one layer each, and walk tests to VRN_SceneDataMgr. Helpers for nodes
 * and colours complete the set.
 */
#include "actor/base_tool.h"

#include <algorithm>
#include <cmath>

#include "actor/actor_object.h"
#include "engine/physics/physics.h"
#include "engine/services/text.h"
#include "navigation/maps/scene_data_mgr.h"

using engine::Vec3;

// ---- circles, fans, rectangles and triangles

namespace {

float SquaredDistanceXZ(Vec3 a, Vec3 b) { return (a.x - b.x) * (a.x - b.x) + (a.z - b.z) * (a.z - b.z); }
Vec3 Flat(Vec3 v) { return {v.x, 0, v.z}; }

}  // namespace

bool VRN_BaseTool::PointInFunXZ(Vec3 srcPos, Vec3 srcEulerAngle, float angle, float radius, Vec3 dstPos,
                                float bodyRadius) {
    if (!IsPointInCircleXZ(srcPos, dstPos, radius, bodyRadius)) return false;
    const float distance = std::sqrt(SquaredDistanceXZ(srcPos, dstPos));
    // The source stands inside the target's body, so its facing doesn't matter. Leaving here also
    // keeps `bodyRadius / distance` from exceeding 1, where asin gives NaN.
    if (distance < bodyRadius) return true;
    // The size of the target widens the fan on each side, by half the angle under which the source sees the
    // target.
    const float half = std::asin(bodyRadius / distance) * 180 / engine::kPi;
    const Vec3 toDst = engine::Normalized(Flat(dstPos - srcPos));
    const Vec3 facing = engine::Normalized(engine::FromEuler(srcEulerAngle) * engine::kForward);
    // Rounding can push the dot product just above 1 for a target straight ahead. acos would then
    // give NaN, and the comparison below would be false.
    const float off = std::acos(std::min(engine::Dot(toDst, facing), 1.0f)) * 180 / engine::kPi;
    // With a fan of 60, a body of 1 at distance 2 has a `half` of 30, so the opening is 120 and
    // the target counts when it is less than 60 off.
    const float opening = 2 * half + angle;
    return off < (opening > 360 ? 180 : opening * 0.5f);
}

bool VRN_BaseTool::IsPointInCircleXZ(Vec3 srcPos, Vec3 dstPos, float radius, float bodyRadius) {
    return SquaredDistanceXZ(srcPos, dstPos) < (radius + bodyRadius) * (radius + bodyRadius);
}

bool VRN_BaseTool::IsPointInRectangleXZ(Vec3 srcPos, Vec3 srcEulerAngle, float srcLength, float srcWidth,
                                        Vec3 dstPos) {
    // The source is at the middle of the near side, and each corner is found by turning from its
    // facing and going a distance. For length 4 and width 6 the diagonal is 5 and `toFarCorner`
    // about 36.9 degrees.
    const auto corner = [&](float turn, float distance) {
        return srcPos + engine::FromEuler(srcEulerAngle + Vec3(0, turn, 0)) * engine::kForward * distance;
    };
    const float halfWidth = srcWidth * 0.5f;
    const float diagonal = std::sqrt(srcLength * srcLength + halfWidth * halfWidth);
    const float toFarCorner = std::atan2(halfWidth, srcLength) * engine::kRadToDeg;
    const Vec3 left = corner(-90, halfWidth), right = corner(90, halfWidth);
    const Vec3 farLeft = corner(-toFarCorner, diagonal), farRight = corner(toFarCorner, diagonal);
    // The two triangles share the diagonal from `right` to `farLeft` and together cover the
    // rectangle.
    return IsInTriangle(dstPos, left, right, farLeft) || IsInTriangle(dstPos, farRight, right, farLeft);
}

bool VRN_BaseTool::IsPointInRectangleXZ(Vec3 v, Vec3 v1, Vec3 v2, Vec3 v3, Vec3) {
    // `v2` is the corner where the two sides meet at a right angle. On a side of length 4, a point
    // 3 along it gives 12, which is between 0 and 16. Points on the border are outside.
    const Vec3 point = Flat(v - v2);
    const auto between = [&](Vec3 edge) {
        const float along = engine::Dot(point, edge);
        return 0 < along && along < engine::Dot(edge, edge);
    };
    return between(Flat(v1 - v2)) && between(Flat(v3 - v2));
}

bool VRN_BaseTool::IsCircleInRectangleXZ(Vec3 srcPos, Vec3 srcDir, float length, float width, Vec3 dstPos,
                                         float dstRadius) {
    const float angle = engine::Angle(engine::Normalized(srcDir), engine::Normalized(Flat(dstPos - srcPos)));
    if (angle >= 90) return false;
    // Splits the distance into a part ahead and a part aside: 5 at about 36.9 degrees is 4 ahead
    // and 3 aside. The angle has no sign, so one check covers left and right.
    const float distance = GetDistanceInXZ(srcPos, dstPos), radians = angle * engine::kDegToRad;
    return distance * std::cos(radians) < length + dstRadius &&
           distance * std::sin(radians) < width * 0.5f + dstRadius;
}

bool VRN_BaseTool::IsInTriangle(Vec3 point, Vec3 v0, Vec3 v1, Vec3 v2) {
    // Areas of absolute coordinates would be too inexact far from the map's origin.
    v0 -= point, v1 -= point, v2 -= point;
    const auto area = [](Vec3 a, Vec3 b, Vec3 c) { return TriangleArea(a.x, a.z, b.x, b.z, c.x, c.z); };
    // Inside, the three partial areas add up to the whole; outside, they exceed it. In the
    // triangle (0,0), (4,0), (0,4) of area 8, point (1,1) gives 2 + 2 + 4, but (4,4) gives 24. The
    // tolerance absorbs rounding.
    const float parts = area(v0, v1, Vec3(0)) + area(v0, Vec3(0), v2) + area(Vec3(0), v1, v2);
    return std::abs(area(v0, v1, v2) - parts) <= 0.01f;
}

float VRN_BaseTool::TriangleArea(float v0x, float v0y, float v1x, float v1y, float v2x, float v2y) {
    return std::abs((v0y * v2x + v0x * v1y + v1x * v2y - v0y * v1x - v1y * v2x - v0x * v2y) * 0.5f);
}

float VRN_BaseTool::GetDistanceInXZ(Vec3 srcPos, Vec3 dstPos) {
    return std::sqrt(SquaredDistanceXZ(srcPos, dstPos));
}

// ---- ray casts

namespace {

std::optional<engine::RayHit> CastDown(Vec3 point, float above, float length, std::string_view layer) {
    // `length` counts from the raised start, not from the point.
    return engine::Physics::Raycast(point + Vec3(0, above, 0), -engine::kUp, length, engine::LayerMask({layer}));
}

std::optional<engine::RayHit> CastBetween(Vec3 from, Vec3 to, std::string_view layer) {
    return engine::Physics::Raycast(from, to - from, engine::Distance(from, to), engine::LayerMask({layer}));
}

}  // namespace

// Without ground this returns the zero vector, which callers have to tell from a real point.
// OnGround keeps the point's own height instead.
Vec3 VRN_BaseTool::GetGroundPoint(Vec3 srcPos) {
    const auto height = GroundToWalkOn(srcPos, srcPos.y + 10);
    return height ? Vec3(srcPos.x, *height, srcPos.z) : Vec3(0);
}

Vec3 VRN_BaseTool::OnGround(Vec3 point) {
    return {point.x, GroundToWalkOn(point, point.y + 10).value_or(point.y), point.z};
}

// The ray starts 5 above and goes 5 down, so it ends at the point itself. The one of
// IsAboveTheGround goes on to 25 below.
bool VRN_BaseTool::IsGroundDown(Vec3 aimPos) { return CastDown(aimPos, 5, 5, "ground").has_value(); }

bool VRN_BaseTool::IsAboveTheGround(Vec3 aimPos) { return CastDown(aimPos, 5, 30, "ground").has_value(); }

Vec3 VRN_BaseTool::GetMonsterHitPoint(Vec3 srcPos, Vec3 dstPos) {
    auto hit = CastBetween(srcPos, dstPos, "monster");
    // Gives the position of the root of the object that was hit, not the place where the ray met
    // it.
    return hit ? hit->object->node()->Root()->position() : dstPos;
}

engine::SceneObject* VRN_BaseTool::GetActorRaycast(Vec3 srcPos, Vec3 dstPos, ActorType aimActorType) {
    std::string_view layer;
    if (aimActorType == AT_LOCAL_PLAYER) layer = "mainplayer";
    if (aimActorType == AT_MONSTER || aimActorType == AT_MECHANICS) layer = "monster";
    if (aimActorType == AT_BOSS) layer = "boss";
    // Types without a layer yield null, and no ray is cast.
    if (layer.empty()) return nullptr;
    auto hit = CastBetween(srcPos, dstPos, layer);
    return hit ? hit->object.Get() : nullptr;
}

bool VRN_BaseTool::IsWallPoint(Vec3 dir, Vec3 srcPos, float distance) {
    return engine::Physics::Raycast(srcPos + Vec3(0, 0.2f, 0), dir, distance, engine::LayerMask({"wall"}))
        .has_value();
}

// ---- the walk grid

Vec3 VRN_BaseTool::GetLineReachablePos(Vec3 srcPos, Vec3 dstPos) {
    return VRN_SceneDataMgr::Instance()->LineSegementDection(srcPos, dstPos, false).point;
}

bool VRN_BaseTool::CanMoveToPos(Vec3 curPos, Vec3 nextPos, float) {
    // The height of `nextPos` is ignored. Staying in place is allowed even where the grid is
    // blocked.
    const Vec3 next(nextPos.x, curPos.y, nextPos.z);
    return engine::SameVector(next, curPos) || !VRN_SceneDataMgr::Instance()->IsBlocked(next);
}

// ---- nodes

engine::Node* VRN_BaseTool::FindChildTransform(engine::SceneObject* aimObj, std::string_view transformName) {
    if (!aimObj) return nullptr;
    // The mount of an actor has nodes of the same names, even when it is hidden: search the actor's own skeleton
    // first.
    const auto* actor = aimObj->Get<CActorObject>();
    engine::Node* found = actor && actor->mSelfBone ? actor->mSelfBone->DeepFindChild(transformName) : nullptr;
    return found ? found : aimObj->node()->DeepFindChild(transformName);
}

void VRN_BaseTool::ResetTransform(engine::Node* tr) {
    if (!tr) return;
    tr->SetLocalPosition(Vec3(0));
    tr->SetLocalRotation(engine::Quat(1, 0, 0, 0));
    tr->SetLocalScale(Vec3(1));
}

void VRN_BaseTool::CopyTransform(engine::Node* tr, const engine::Node* target) {
    if (!tr || !target) return;
    // Local values are copied, so nodes under different parents can still end up in different
    // places.
    tr->SetLocalPosition(target->localPosition());
    tr->SetLocalRotation(target->localRotation());
    tr->SetLocalScale(target->localScale());
}

// ---- values

engine::Color VRN_BaseTool::FormatColor(std::string_view col) {
    std::vector<std::string> parts = engine::Split(col, ',');
    // Pads missing parts and drops extra ones, so the four reads are in range. "255,128,0" gives
    // 1, about 0.5, 0 and an alpha of 1.
    parts.resize(4);
    return {FromatColorComponent(parts[0]), FromatColorComponent(parts[1]), FromatColorComponent(parts[2]),
            FromatColorComponent(parts[3])};
}

float VRN_BaseTool::FromatColorComponent(std::string_view com) {
    const auto value = engine::ParseInt(com);
    // The result isn't limited to 1: 510 gives 2.
    return value ? float(*value) / 255.0f : 1.0f;
}
