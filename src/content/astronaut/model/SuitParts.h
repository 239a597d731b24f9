#pragma once
#include "content/astronaut/model/AstronautBody.h"
#include "engine/graphics/MeshData.h"

class Model;

// What the astronaut wears, as he stands when he is sculpted. Of each shape's texture coordinates, u is the distance in
// metres to the nearest place in the suit's colour, v that to the nearest dark one; negative within.

MeshData SuitFabric();
MeshData Boots();
/// Both, open. Their forms "Fist.R" and "Fist.L" are closed round a handle.
MeshData Gloves();

using Field = float (*)(Vec3);
void Paint(MeshData& shape, Field colour, Field dark);
inline float Nowhere(Vec3) { return 1; }
inline float Everywhere(Vec3) { return -1; }

/// Both sides of something made on the right.
void AddMirrored(MeshData& shape);

/// Lets a shape bend with the body, or a hard one follow one bone alone; of ".R" bones each half takes its own.
void FollowBody(const Model& model, MeshData& shape);
void FollowBone(const Model& model, MeshData& shape, const char* bone);
