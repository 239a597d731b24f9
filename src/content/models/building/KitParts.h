#pragma once
#include "content/kit/Model.h"
#include "content/kit/Shapes.h"
#include "content/materials/Materials.h"
#include "rules/building/KitSizes.h"

#include <array>

// The few parts that all pieces of the building kit share, so that any base looks as if one architect had
// drawn it. Colliders are meshes, since the game stretches pieces to their place.

/// A solid box that can be stretched.
void SolidBlock(ModelPart& part, Vec3 centre, Vec3 size);
/// What keeps players from falling over a level railing between two posts.
void SolidRail(ModelPart& part, Vec3 from, Vec3 to);
/// A slab on a square cell: the heights of its top's corners from −x, −z on, anticlockwise as seen from
/// above. Its top may be folded.
MeshData CellSlab(const std::array<float, 4>& heights, float bottom, float half = kit_size::Cell / 2);

/// A post with its foot, and a railing's bars along a line: x to the right of it.
void AddRailPost(ModelPart& part, Vec3 foot);
void AddRailBars(ModelPart& part, std::span<const Vec3> line);
