#include "rules/places/MoonPlace.h"

namespace {
constexpr float Flat = 1e-4f; // a vector is vertical if the squared length of its level part is no larger
}

MoonPlace::MoonPlace(DVec3 position, Vec3 way) : position(position), up(UpAt(position)) {
    ahead = Normalize(ProjectOnPlane(std::abs(up.z) < 0.9f ? Forward : engine::Right, up));
    Face(way);
}

Vec3 MoonPlace::UpAt(DVec3 position) {
    Vec3 out(Normalize(position));
    return out == Vec3(0) ? engine::Up : out;
}

DVec3 MoonPlace::Offset(Vec3 metres) const {
    return position + DVec3(Right() * metres.x + up * metres.y + ahead * metres.z);
}

MoonPlace MoonPlace::MovedTo(DVec3 there) const {
    MoonPlace place = *this;
    place.position = there;
    place.up = UpAt(there);
    place.ahead = Normalize(ProjectOnPlane(FromTo(up, place.up) * ahead, place.up));
    return place;
}

void MoonPlace::Face(Vec3 way) {
    Vec3 along = ProjectOnPlane(way, up);
    if (LengthSquared(along) > Flat) ahead = Normalize(along);
}

void MoonPlace::Turn(float degrees) { ahead = AxisTurn(up, degrees) * ahead; }
