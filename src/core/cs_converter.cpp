/*
 * Converts positions and directions between client and server by scaling them, with the client's z
 * as the server's y. The functions keep no state and leave fractions in the results.
 */
#include "core/cs_converter.h"

#include <numbers>

using engine::Quat, engine::Vec2, engine::Vec3;

Vec2 CSConverter::ConvertToServerPosition(Vec3 position) {
    // The height is dropped: (1.5, 20, -2) becomes (1500, -2000), and converting back gives height
    // 0.
    return {position.x * ServerScale, position.z * ServerScale};
}

Vec3 CSConverter::ConvertToClientPosition(Vec2 position) {
    return {position.x * ClientScale, 0, position.y * ClientScale};
}

Vec2 CSConverter::ConvertToClientPositionVector2(Vec2 position) { return position * ClientScale; }

float CSConverter::ConvertToServerRotation(const Quat& rotation) {
    return ConvertToServerRotation(engine::ToEuler(rotation).y);
}

float CSConverter::ConvertToServerRotation(float yaw) {
    // Calculates in double and rounds only at the end, because the server compares the value.
    return float(double(yaw) * std::numbers::pi / 180.0 * double(ServerScale));
}

Quat CSConverter::ConvertToClientRotation(float serverYaw, const Quat& roation) {
    // Goes through Euler angles in degrees, so that only the yaw is exchanged.
    Vec3 angles = engine::ToEuler(roation);
    angles.y = ConvertToClientRotation(serverYaw);
    return engine::FromEuler(angles);
}

float CSConverter::ConvertToClientRotation(float serverYaw) { return serverYaw * ClientScale * engine::kRadToDeg; }
