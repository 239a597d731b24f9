#pragma once
#include "content/kit/Model.h"
#include "content/kit/Shapes.h"
#include "content/materials/Materials.h"
#include "rules/building/KitSizes.h"

#include <array>
#include <functional>

// The few parts that all pieces of the building kit share, so that any base looks as if one architect had
// drawn it. Colliders are meshes, because the game stretches pieces to fit.

namespace kit_look {

inline constexpr float Gap = 0.05f, Bevel = 0.035f, Corner = 0.09f; ///< of panels and plates
inline constexpr float Rim = 0.6f, RimHeight = 0.25f;               ///< of decks
inline constexpr float Overhang = 0.2f; ///< of rims: walls stand on the edge, half of them outside

} // namespace kit_look

// Solid

/// A solid box that can be stretched.
void SolidBlock(ModelPart& part, Vec3 centre, Vec3 size);
/// Keeps players from falling over a level railing between two posts.
void SolidRail(ModelPart& part, Vec3 from, Vec3 to);
/// A slab on a square cell: the heights of its top's corners from −x, −z on, anticlockwise as seen from
/// above. Its top may be folded.
MeshData CellSlab(const std::array<float, 4>& heights, float bottom, float half = kit_size::Cell / 2);

// Flat things

/// A plate with its bottom at y = 0, its top at `thickness`, and no underside. Its corners are (x, z),
/// anticlockwise as seen from above.
MeshData Plate(std::span<const Vec2> plan, float thickness, float bevel = kit_look::Bevel,
               float corner = kit_look::Corner);
MeshData Plate(Vec2 from, Vec2 to, float thickness, float bevel = kit_look::Bevel,
               float corner = kit_look::Corner);

// Railings and steps

/// A post with its foot and a small lamp that shines along `in`.
void AddRailPost(ModelPart& part, Vec3 foot, Vec3 in = Vec3(0));
/// The handrail and middle bar along a line on the deck.
void AddRailBars(ModelPart& part, std::span<const Vec3> line);
/// A step whose front edge is at z = 0 and whose top is at y = 0; one climbs it along +z.
void AddStep(ModelPart& part, float width, float depth, const Mat4& at);
