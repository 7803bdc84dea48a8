#include "actor/actor_object.h"
#include "actor/base_attr.h"
#include "combat/combat_records.h"
#include "engine/clip_player.h"
#include "engine/log.h"
#include "engine/physics.h"
#include "engine/renderer.h"
#include "messages/scene.h"

#pragma GCC diagnostic ignored "-Wunused-parameter"

void CActorObject::UseCurveData1(const std::string& strClipName, float hitBackDistance, bool bHitBack) {
    NOT_BUILT();
}

auto CActorObject::UseCurveData2(const std::string& strClipName, float hitBackDistance,
                                 const std::shared_ptr<VRN_CurveMoveParam>& param) -> int {
    NOT_BUILT();
    return {};
}

auto CActorObject::UseCurveData3(const std::string& strClipName, engine::Vec3 dstPos,
                                 const std::shared_ptr<VRN_CurveMoveParam>& param) -> int {
    NOT_BUILT();
    return {};
}

void CActorObject::UseCurveData(const std::string& strClipName, engine::Vec3 dstPos) { NOT_BUILT(); }

void CActorObject::ExitAnimationCurveMove(int uuid) { NOT_BUILT(); }

void CActorObject::ExitAnimationCurveMove() { NOT_BUILT(); }

auto CActorObject::GetAnimationCurveLength(const std::string& strClipName) -> float {
    NOT_BUILT();
    return {};
}

void CActorObject::CanotCurveMove() { NOT_BUILT(); }
