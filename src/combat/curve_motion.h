#pragma once
#include <array>
#include <optional>
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "engine/show/curve.h"

class CActorObject;
struct VRN_CurveMoveParam;

// How the root of a model moves during its clips. The curves are authored with the model.
struct OneCurveData : engine::Shared {
    std::string propertyName;  // "m_LocalPosition.x", …
    engine::Curve curve;
};
struct CurveData : engine::Shared {
    std::string strAnimationName;
    std::vector<std::shared_ptr<OneCurveData>> curve;
    int keyIndex = 0;  // only the path after this key is stretched, unless the move ends before it; 0: all
};
class AnimationCurveData : public engine::Component {
public:
    std::vector<std::shared_ptr<CurveData>> m_listCurveData;  // one for each clip

    const CurveData* GetCurveData(const std::string& strAnimationName) const;
    void AddCurveData(std::shared_ptr<CurveData> data);
    void Clear() { m_listCurveData.clear(); }
    static void Describe(engine::Class<AnimationCurveData>& c);
};

// The path of a model in the world, one curve for each axis.
using RootPath = std::array<engine::Curve, 3>;
// Builds the path of a clip from `from`, turned and stretched so that it ends at `to`. Empty when the three axes
// have no keys, or not the same number of them.
std::optional<RootPath> BuildRootPath(const CurveData& clip, engine::Vec3 from, const engine::Quat& rotation,
                                      engine::Vec3 to);

// Moves one actor along the curves of a clip, stretched so that they end at the destination.
class VRN_AnimationCurveBase : public engine::Shared {
public:
    void Init(engine::SceneObject* obj);
    // Starts a move that `SetExit(uuid)` can end. False when the actor can't move or the clip has no valid curves.
    bool StartMove(const std::string& clipName, engine::Vec3 dstPos,
                   const std::shared_ptr<VRN_CurveMoveParam>& param, int uuid);
    bool MoveToPos(const std::string& strClipName, engine::Vec3 dstPos, bool bHitBack);
    void UpdateFrame();
    engine::Vec3 GetPos(float curTime) const;
    void SetMoveState(bool bSet) { m_needMove = bSet; }
    bool IsMoving() const { return m_needMove; }
    void SetExit(int uuid);  // ends the move with this number, or a later one without a number
    void SetExit();          // jumps to the end of the move
    engine::Vec3 GetCurveMoveEndPosition(const std::string& clipName) const;  // zero: the clip has no curves

private:
    engine::Ref<CActorObject> m_actor;
    engine::Ref<AnimationCurveData> m_animationCurveData;
    RootPath path_;              // of the current move
    engine::Vec3 m_DeltaPos{0};  // how far other code has moved the actor meanwhile
    engine::Vec3 m_LastPos{0};   // where this move put the actor last
    engine::Vec3 m_MoveDestPos{0};
    double m_beginTime = 0;
    bool m_needMove = false;
    int m_uuid = -1;
};
