#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include <optional>

// The moon's surface is a cube that is projected onto a sphere. A place is given by its direction from the
// centre. The six faces (0 to 5: +x, −x, +y, −y, +z, −z) carry the grids of chunks, rocks and building cells.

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

/// The face that a direction points to. On the edge of two faces, x comes before y, and y before z. A zero
/// direction gives face 1.
int CubeFaceOf(Vec3 direction);

/// The s and t at which a direction meets the plane of a face: the inverse of `CubeDirection`. If the
/// direction belongs to another face, at least one of them is beyond ±1. The direction must lead towards that
/// plane.
Vec2 CubePlace(Vec3 direction, int face);

/// Where a direction meets the plane of a face: u and v run from 0 to 1 over the face. If the direction
/// belongs to another face, at least one of them is beyond that. None if the direction doesn't lead towards
/// that plane.
std::optional<Vec2> FaceUV(Vec3 direction, int face);
