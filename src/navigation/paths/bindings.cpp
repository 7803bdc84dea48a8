#include "engine/objects/class.h"
#include "navigation/paths/base_tool.h"

void VRN_BaseTool::Describe(engine::Class<VRN_BaseTool>& c) {
    using Me = VRN_BaseTool;
    c.Name("VRN_BaseTool").Base<engine::Component>();
    MEMBERS(c, StaticProperty, instance);
    MEMBERS(c, Method, GetIntQueueValue);
    MEMBERS(c, Static, PointInFunXZ, IsPointInCircleXZ);
    c.Static("IsPointInRectangleXZ",
             static_cast<bool (*)(Vec3, Vec3, float, float, Vec3)>(&Me::IsPointInRectangleXZ));
    c.Static("IsPointInRectangleXZ",
             static_cast<bool (*)(Vec3, Vec3, Vec3, Vec3, Vec3)>(&Me::IsPointInRectangleXZ));
    MEMBERS(c, Static, IsCircleInRectangleXZ, IsInTriangle, TriangleArea, GetDistanceInXZ, GetGroundPoint,
            IsGroundDown, IsAboveTheGround, GetMonsterHitPoint, GetActorRaycast, IsWallPoint, GetLineReachablePos,
            GetWallHitPoint, CanMoveToPos, FindChildTransform, SetPosition, SetLocalPosition, ResetTransform,
            CopyTransform, FormatColor, FromatColorComponent);
    c.Static("CheckValid", static_cast<bool (*)(int, int, int)>(&Me::CheckValid));
    c.Static("CheckValid", static_cast<bool (*)(float, float, float)>(&Me::CheckValid));
}

void RegisterBaseTool(engine::Registry& registry) { registry.Add<VRN_BaseTool>(); }
