#include "rules/places/CubeSphere.h"

Vec3 CubeDirection(int face, float s, float t) {
    switch (face) {
    case 0:
        return Normalize(Vec3(1, t, -s));
    case 1:
        return Normalize(Vec3(-1, t, s));
    case 2:
        return Normalize(Vec3(s, 1, -t));
    case 3:
        return Normalize(Vec3(s, -1, t));
    case 4:
        return Normalize(Vec3(s, t, 1));
    default:
        return Normalize(Vec3(-s, t, -1));
    }
}

int CubeFaceOf(Vec3 direction) {
    Vec3 d = Normalize(direction);
    float x = std::abs(d.x), y = std::abs(d.y), z = std::abs(d.z);
    if (x >= y && x >= z) return d.x > 0 ? 0 : 1;
    if (y >= z) return d.y > 0 ? 2 : 3;
    return d.z > 0 ? 4 : 5;
}

Vec2 CubePlace(Vec3 d, int face) {
    const CubeFace& frame = CubeFaces[face];
    return Vec2(Dot(d, frame.along), Dot(d, frame.across)) / Dot(d, frame.axis);
}

std::optional<Vec2> FaceUV(Vec3 direction, int face) {
    if (!(Dot(direction, CubeFaces[face].axis) > 0)) return {};
    return (CubePlace(direction, face) + 1.0f) / 2.0f;
}
