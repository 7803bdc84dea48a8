#pragma once
#include "engine/services/math.h"

// The server measures in whole thousandths on a flat map: positions are (x, z) times 1000, directions are the yaw
// in radians times 1000. Heights stay on the client. Requests cut these values toward zero.
class CSConverter {
public:
    static constexpr float ServerScale = 1000;
    static constexpr float ClientScale = 0.001f;

    static engine::Vec2 ConvertToServerPosition(engine::Vec3 position);
    static engine::Vec3 ConvertToClientPosition(engine::Vec2 position);
    static engine::Vec2 ConvertToClientPositionVector2(engine::Vec2 position);
    static float ConvertToServerRotation(const engine::Quat& rotation);
    static float ConvertToServerRotation(float yaw);
    // The rotation turned to the server's yaw; its other two angles stay.
    static engine::Quat ConvertToClientRotation(float serverYaw, const engine::Quat& roation);
    static float ConvertToClientRotation(float serverYaw);
};
