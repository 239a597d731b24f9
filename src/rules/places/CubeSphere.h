#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include <optional>

// The moon is a cube blown up into a ball. Every place on it is named by its direction from the centre; the
// six faces (0 to 5: +x, −x, +y, −y, +z, −z) carry the grids of chunks, rocks and building cells. All
// functions are pure.

/// The frame of a cube face: a point on it is `axis + s · along + t · across`, with s and t from −1 to 1.
struct CubeFace {
    Vec3 axis, along, across;
};
inline constexpr CubeFace CubeFaces[6] = {
    {{1, 0, 0}, {0, 0, -1}, {0, 1, 0}}, {{-1, 0, 0}, {0, 0, 1}, {0, 1, 0}},
    {{0, 1, 0}, {1, 0, 0}, {0, 0, -1}}, {{0, -1, 0}, {1, 0, 0}, {0, 0, 1}},
    {{0, 0, 1}, {1, 0, 0}, {0, 1, 0}},  {{0, 0, -1}, {-1, 0, 0}, {0, 1, 0}},
};

/// The unit direction of a point on a face, s and t from −1 to 1. A face beyond 5 is treated as 5.
Vec3 CubeDirection(int face, float s, float t);

/// The face that a direction belongs to. Ties go to x before y before z, a zero component to the negative
/// face.
int CubeFaceOf(Vec3 direction);

/// Where a direction meets a face, from −1 to 1 each way: the inverse of `CubeDirection`. Only for directions
/// that don't point away from the face.
Vec2 CubePlace(Vec3 direction, int face);

/// Where a direction meets a face, 0 to 1 each way, and beyond when it belongs to a neighbouring face. None
/// when it points away from the face.
std::optional<Vec2> FaceUV(Vec3 direction, int face);
