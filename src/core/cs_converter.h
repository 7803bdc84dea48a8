#pragma once
#include "engine/services/math.h"

// Converts between client and server units. The server uses whole numbers on a flat map: positions are the
// client's x and z times 1000, directions are the yaw in radians times 1000. It gets no heights. Requests round
// these values toward zero.
class CSConverter {
public:
    static constexpr float ServerScale = 1000;
    static constexpr float ClientScale = 0.001f;

    static engine::Vec2 ConvertToServerPosition(engine::Vec3 position);
    static engine::Vec3 ConvertToClientPosition(engine::Vec2 position);
    static engine::Vec2 ConvertToClientPositionVector2(engine::Vec2 position);
    static float ConvertToServerRotation(const engine::Quat& rotation);
    static float ConvertToServerRotation(float yaw);
    // Replaces the yaw of the rotation by the server's and keeps the other two angles.
    static engine::Quat ConvertToClientRotation(float serverYaw, const engine::Quat& roation);
    static float ConvertToClientRotation(float serverYaw);
};
