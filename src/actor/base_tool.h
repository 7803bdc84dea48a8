#pragma once
#include <memory>
#include <string_view>

#include "core/actor_type.h"
#include "engine/objects/object.h"

// The geometry toolbox of fighting and moving. Positions are in the world; the tests whose names end in XZ look
// from above. Euler angles turn the forward axis; all angles are degrees.
class VRN_BaseTool : public engine::Component {
public:
    using Vec3 = engine::Vec3;
    static void Describe(engine::Class<VRN_BaseTool>& c);
    void OnWake() override { m_Instance = this; }
    static VRN_BaseTool* instance() { return m_Instance.Get(); }

    int GetIntQueueValue() { return m_intQueueValue++; }  // 1, 2, 3 … over the whole run

    // ---- Areas. A target is a circle of `bodyRadius` around its position.
    static bool PointInFunXZ(Vec3 srcPos, Vec3 srcEulerAngle, float angle, float radius, Vec3 dstPos,
                             float bodyRadius);
    static bool IsPointInCircleXZ(Vec3 srcPos, Vec3 dstPos, float radius, float bodyRadius);
    // The rectangle lies before the source: `srcLength` along its facing, `srcWidth` across.
    static bool IsPointInRectangleXZ(Vec3 srcPos, Vec3 srcEulerAngle, float srcLength, float srcWidth,
                                     Vec3 dstPos);
    // By its corners in turn; points on the edge are outside.
    static bool IsPointInRectangleXZ(Vec3 v, Vec3 v1, Vec3 v2, Vec3 v3, Vec3 v4);
    static bool IsCircleInRectangleXZ(Vec3 srcPos, Vec3 srcDir, float length, float width, Vec3 dstPos,
                                      float dstRadius);
    static bool IsInTriangle(Vec3 point, Vec3 v0, Vec3 v1, Vec3 v2);
    static float TriangleArea(float v0x, float v0y, float v1x, float v1y, float v2x, float v2y);
    static float GetDistanceInXZ(Vec3 srcPos, Vec3 dstPos);

    // ---- Rays
    static Vec3 GetGroundPoint(Vec3 srcPos);                   // the zero vector: no ground there
    static bool IsGroundDown(Vec3 aimPos);                     // ground between the point and 5 above it
    static bool IsAboveTheGround(Vec3 aimPos);                 // ground at most 25 below
    static Vec3 GetMonsterHitPoint(Vec3 srcPos, Vec3 dstPos);  // where the first monster on the line stands
    static engine::SceneObject* GetActorRaycast(Vec3 srcPos, Vec3 dstPos, ActorType aimActorType);
    static bool IsWallPoint(Vec3 dir, Vec3 srcPos, float distance);

    // ---- The scene's walk grid
    static Vec3 GetLineReachablePos(Vec3 srcPos, Vec3 dstPos);  // at most nine tenths of the way
    static Vec3 GetWallHitPoint(Vec3 srcPos, Vec3 dstPos) { return GetLineReachablePos(srcPos, dstPos); }
    static bool CanMoveToPos(Vec3 curPos, Vec3 nextPos, float curRadius);

    // ---- Nodes. A missing one is passed over.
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
    static engine::Color FormatColor(std::string_view col);  // "255,128,0": parts that are no integer are full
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
