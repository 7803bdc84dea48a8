#include "combat/curve_motion.h"

#include "actor/actor_object.h"
#include "engine/class.h"
#include "engine/log.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

const CurveData* AnimationCurveData::GetCurveData(const std::string& strAnimationName) const {
    for (const auto& data : m_listCurveData)
        if (data && data->strAnimationName == strAnimationName) return data.get();
    return nullptr;
}

void AnimationCurveData::AddCurveData(std::shared_ptr<CurveData> data) {
    if (!GetCurveData(data->strAnimationName)) m_listCurveData.push_back(std::move(data));
}

void AnimationCurveData::Describe(engine::Class<AnimationCurveData>& c) {
    c.Name("AnimationCurveData").Base<engine::Component>();
}

void VRN_AnimationCurveBase::Init(engine::SceneObject* obj) { NOT_BUILT(); }

bool VRN_AnimationCurveBase::StartMove(const std::string& clipName, engine::Vec3 dstPos,
                                       const std::shared_ptr<VRN_CurveMoveParam>& param, int uuid) {
    NOT_BUILT();
    return false;
}

bool VRN_AnimationCurveBase::MoveToPos(const std::string& strClipName, engine::Vec3 dstPos, bool bHitBack) {
    NOT_BUILT();
    return false;
}

void VRN_AnimationCurveBase::UpdateFrame() { NOT_BUILT(); }

engine::Vec3 VRN_AnimationCurveBase::GetPos(float curTime) const {
    return {m_curveX.At(curTime), m_curveY.At(curTime), m_curveZ.At(curTime)};
}

void VRN_AnimationCurveBase::SetExit(int uuid) {
    if (uuid == m_uuid) m_needMove = false;
}

void VRN_AnimationCurveBase::SetExit() { m_beginTime = 0; }

engine::Vec3 VRN_AnimationCurveBase::GetCurveMoveEndPosition(const std::string& clipName) const {
    NOT_BUILT();
    return {0, 0, 0};
}
