#include "engine/class.h"
#include "navigation/base_tool.h"

void VRN_BaseTool::Describe(engine::Class<VRN_BaseTool>& c) {
    using Me = VRN_BaseTool;
    c.Name("VRN_BaseTool").Base<engine::Component>();
    c.StaticProperty("instance", &Me::instance);
    c.Method("GetIntQueueValue", &Me::GetIntQueueValue);
    c.Static("PointInFunXZ", &Me::PointInFunXZ);
    c.Static("IsPointInCircleXZ", &Me::IsPointInCircleXZ);
    c.Static("IsPointInRectangleXZ",
             static_cast<bool (*)(Vec3, Vec3, float, float, Vec3)>(&Me::IsPointInRectangleXZ));
    c.Static("IsPointInRectangleXZ",
             static_cast<bool (*)(Vec3, Vec3, Vec3, Vec3, Vec3)>(&Me::IsPointInRectangleXZ));
    c.Static("IsCircleInRectangleXZ", &Me::IsCircleInRectangleXZ);
    c.Static("IsInTriangle", &Me::IsInTriangle);
    c.Static("TriangleArea", &Me::TriangleArea);
    c.Static("GetDistanceInXZ", &Me::GetDistanceInXZ);
    c.Static("GetGroundPoint", &Me::GetGroundPoint);
    c.Static("IsGroundDown", &Me::IsGroundDown);
    c.Static("IsAboveTheGround", &Me::IsAboveTheGround);
    c.Static("GetMonsterHitPoint", &Me::GetMonsterHitPoint);
    c.Static("GetActorRaycast", &Me::GetActorRaycast);
    c.Static("IsWallPoint", &Me::IsWallPoint);
    c.Static("GetLineReachablePos", &Me::GetLineReachablePos);
    c.Static("GetWallHitPoint", &Me::GetWallHitPoint);
    c.Static("CanMoveToPos", &Me::CanMoveToPos);
    c.Static("FindChildTransform", &Me::FindChildTransform);
    c.Static("SetPosition", &Me::SetPosition);
    c.Static("SetLocalPosition", &Me::SetLocalPosition);
    c.Static("ResetTransform", &Me::ResetTransform);
    c.Static("CopyTransform", &Me::CopyTransform);
    c.Static("FormatColor", &Me::FormatColor);
    c.Static("FromatColorComponent", &Me::FromatColorComponent);
    c.Static("CheckValid", static_cast<bool (*)(int, int, int)>(&Me::CheckValid));
    c.Static("CheckValid", static_cast<bool (*)(float, float, float)>(&Me::CheckValid));
}

void RegisterBaseTool(engine::Registry& registry) { registry.Add<VRN_BaseTool>(); }
