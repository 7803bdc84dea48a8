#include "engine/class.h"
#include "hud/fly_text_curve.h"

void RegisterHud(engine::Registry& registry) {
    registry.Begin<FlyTextCurve>("FlyTextCurve")
        .Base<engine::Component>()
        .Method("GetAnimationPosX", &FlyTextCurve::GetAnimationPosX)
        .Method("GetAnimationPosY", &FlyTextCurve::GetAnimationPosY)
        .Method("GetAnimationScale", &FlyTextCurve::GetAnimationScale)
        .Method("GetAnimationAlpha", &FlyTextCurve::GetAnimationAlpha);
}
