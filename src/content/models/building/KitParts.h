#pragma once
#include "content/kit/Model.h"
#include "content/kit/Shapes.h"
#include "content/materials/Materials.h"
#include "rules/building/KitSizes.h"

#include <array>
#include <functional>

// The parts that pieces of the building kit share, so that any base looks as if one architect had drawn it.
// Pieces that the game may stretch to fit have meshes as colliders.

namespace kit_look {

/// The gap between panels or plates, and the radii of their edges and of their corners.
inline constexpr float Gap = 0.05f, Bevel = 0.035f, Corner = 0.09f;
/// How far a deck's rim reaches inwards from the deck's edge, and the rim's height.
inline constexpr float Rim = 0.6f, RimHeight = 0.25f;
/// How far rims reach beyond a deck's edge: half of each wall on the edge stands outside it.
inline constexpr float Overhang = 0.2f;

} // namespace kit_look

// Colliders and slabs

/// A collider in the shape of a box, which the game can stretch.
void SolidBlock(ModelPart& part, Vec3 centre, Vec3 size);
/// A collider for a level railing between two points on the deck.
void SolidRail(ModelPart& part, Vec3 from, Vec3 to);
/// A slab on a square cell. `heights` are those of its top's corners, from −x, −z on, anticlockwise as seen
/// from above. The top may be folded along a diagonal.
MeshData CellSlab(const std::array<float, 4>& heights, float bottom, float half = kit_size::Cell / 2);

// Flat things

/// A plate with its bottom at y = 0, its top at `thickness`, and no underside. Its corners are (x, z),
/// anticlockwise as seen from above.
MeshData Plate(std::span<const Vec2> plan, float thickness, float bevel = kit_look::Bevel,
               float corner = kit_look::Corner);
MeshData Plate(Vec2 from, Vec2 to, float thickness, float bevel = kit_look::Bevel,
               float corner = kit_look::Corner);

// Railings and steps

/// Adds a post with its foot and, unless `in` is zero, a small lamp that shines along `in`.
void AddRailPost(ModelPart& part, Vec3 foot, Vec3 in = Vec3(0));
/// Adds the handrail and the middle bar along a line on the deck.
void AddRailBars(ModelPart& part, std::span<const Vec3> line);
/// Adds a step whose front edge is at z = 0 and whose top is at y = 0. Players climb it along +z.
void AddStep(ModelPart& part, float width, float depth, const Mat4& at);
