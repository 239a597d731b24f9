#include "rules/map/Bearing.h"
#include "engine/maths/Scalar.h"

#include <cmath>
#include <limits>

Vec3 NorthAt(Vec3 up) {
    Vec3 north = ProjectOnPlane({0, 1 - std::abs(up.y), up.y}, up);
    return Normalize(LengthSquared(north) < 1e-4f ? ProjectOnPlane(Up, up) : north);
}

float BearingDegrees(Vec3 from, Vec3 target) {
    Vec3 up = Normalize(from), way = ProjectOnPlane(Normalize(target) - up, up);
    if (LengthSquared(way) < 1e-10f) return std::numeric_limits<float>::quiet_NaN();
    Vec3 north = NorthAt(up);
    return FloorMod(std::atan2(Dot(way, Cross(up, north)), Dot(way, north)) / DegreesToRadians, 360.0f);
}

int Octant(float degrees) { return int(std::nearbyint(degrees / 45)) & 7; }
