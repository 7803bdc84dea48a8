#pragma once
#include <memory>
#include <optional>
#include <string_view>

#include "core/actor_type.h"
#include "engine/objects/object.h"

// Geometry for fighting and moving. Positions are world positions; functions whose names end in XZ ignore the
// height. A direction given as Euler angles is the forward axis turned by them. All angles are in degrees.
class VRN_BaseTool : public engine::Component {
public:
    using Vec3 = engine::Vec3;
    static void Describe(engine::Class<VRN_BaseTool>& c);
    void OnWake() override { m_Instance = this; }
    static VRN_BaseTool* instance() { return m_Instance.Get(); }

    int GetIntQueueValue() { return m_intQueueValue++; }  // returns 1, 2, 3 …, unique over the whole run

    // ---- Areas. The target is a circle with radius `bodyRadius` around its position.
    static bool PointInFunXZ(Vec3 srcPos, Vec3 srcEulerAngle, float angle, float radius, Vec3 dstPos,
                             float bodyRadius);
    static bool IsPointInCircleXZ(Vec3 srcPos, Vec3 dstPos, float radius, float bodyRadius);
    // The rectangle begins at the source: `srcLength` forwards, `srcWidth` across.
    static bool IsPointInRectangleXZ(Vec3 srcPos, Vec3 srcEulerAngle, float srcLength, float srcWidth,
                                     Vec3 dstPos);
    // The rectangle is given by its corners in order. Points on its edge are outside.
    static bool IsPointInRectangleXZ(Vec3 v, Vec3 v1, Vec3 v2, Vec3 v3, Vec3 v4);
    static bool IsCircleInRectangleXZ(Vec3 srcPos, Vec3 srcDir, float length, float width, Vec3 dstPos,
                                      float dstRadius);
    static bool IsInTriangle(Vec3 point, Vec3 v0, Vec3 v1, Vec3 v2);
    static float TriangleArea(float v0x, float v0y, float v1x, float v1y, float v2x, float v2y);
    static float GetDistanceInXZ(Vec3 srcPos, Vec3 dstPos);

    // ---- Rays
    static Vec3 GetGroundPoint(Vec3 srcPos);  // the zero vector when there is no ground
    static Vec3 OnGround(Vec3 point);         // the point itself when there is no ground
    // Returns the height of the ground for an actor who walks to `position`, at which its feet have the height y.
    // It is the highest ground below the height `from`, but not the raised floor of an elevator over the actor's
    // head. (world/things/elevator.cpp)
    static std::optional<float> GroundToWalkOn(Vec3 position, float from = 10000);
    static bool IsGroundDown(Vec3 aimPos);      // true when ground lies at most 5 above the point
    static bool IsAboveTheGround(Vec3 aimPos);  // true when ground lies between 5 above and 25 below
    // Returns the position of the first monster on the line, or `dstPos`.
    static Vec3 GetMonsterHitPoint(Vec3 srcPos, Vec3 dstPos);
    static engine::SceneObject* GetActorRaycast(Vec3 srcPos, Vec3 dstPos, ActorType aimActorType);
    static bool IsWallPoint(Vec3 dir, Vec3 srcPos, float distance);

    // ---- The scene's walk grid
    static Vec3 GetLineReachablePos(Vec3 srcPos, Vec3 dstPos);  // goes at most nine tenths of the distance
    static Vec3 GetWallHitPoint(Vec3 srcPos, Vec3 dstPos) { return GetLineReachablePos(srcPos, dstPos); }
    static bool CanMoveToPos(Vec3 curPos, Vec3 nextPos, float curRadius);

    // ---- Nodes. Null nodes are ignored.
    static engine::Node* FindChildTransform(engine::SceneObject* aimObj, std::string_view transformName);
    static void SetPosition(engine::Node* tr, Vec3 pos) {
        if (tr) tr->SetPosition(pos);
    }
    static void SetLocalPosition(engine::Node* tr, Vec3 pos) {
        if (tr) tr->SetLocalPosition(pos);
    }
    static void ResetTransform(engine::Node* tr);
    static void CopyTransform(engine::Node* tr, const engine::Node* target);

    // ---- Values
    // Reads a text like "255,128,0,255". A part that is missing or not an integer counts as 255.
    static engine::Color FormatColor(std::string_view col);
    static float FromatColorComponent(std::string_view com);
    static bool CheckValid(float v, float min, float max) { return min <= v && v <= max; }
    static bool CheckValid(int v, int min, int max) { return min <= v && v <= max; }
    template <class T>
    static std::shared_ptr<T> DeepCopy(const T* src) {
        return src ? std::make_shared<T>(*src) : nullptr;
    }

private:
    int m_intQueueValue = 1;
    static inline engine::Ref<VRN_BaseTool> m_Instance;
};
