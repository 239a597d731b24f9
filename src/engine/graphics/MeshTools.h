#pragma once
#include "engine/graphics/MeshData.h"

namespace engine {

/// Smooth normals from the triangles, weighted by their areas. Vertices that merely lie at the same place
/// aren't joined.
void RecalculateNormals(MeshData& mesh);
/// From normals and texture coordinates.
void RecalculateTangents(MeshData& mesh);

/// Adds coarser levels of detail, each of about half the triangles of the one before, while that hardly
/// shows. Shapes whose hard edges meet in threes get few or none. Takes milliseconds: for bakers and workers.
void AddLevels(MeshData& mesh, int most = 7);
/// Whether its levels come from `AddLevels`; others were made by hand.
bool HasAddedLevels(const MeshData& mesh);

/// Puts one shape after another; their parts stay apart.
void Append(MeshData& to, const MeshData& from, const Mat4& matrix = Mat4(1));

MeshData CubeMesh(Vec3 size = Vec3(1));
MeshData SphereMesh(float radius, int rings = 16, int sides = 24);
MeshData CapsuleMesh(float radius, float height, int sides = 24);
MeshData CylinderMesh(float radius, float height, int sides = 32);
/// Faces −z.
MeshData QuadMesh(Vec2 size = Vec2(1));
/// A flat grid in the x-z plane that faces up.
MeshData GridMesh(Vec2 size, int columns, int rows);

} // namespace engine
