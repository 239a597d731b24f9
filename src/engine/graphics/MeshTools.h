#pragma once
#include "engine/graphics/MeshData.h"

namespace engine {

/// Computes smooth normals from the triangles, weighted by their areas. Vertices at the same place aren't
/// joined, so edges between them stay hard.
void RecalculateNormals(MeshData& mesh);
/// Computes tangents from normals and texture coordinates.
void RecalculateTangents(MeshData& mesh);

/// Adds coarser levels of detail, each with about half the triangles of the one before, as long as the
/// difference hardly shows. Shapes with many corners where three hard edges meet get few or none. This takes
/// milliseconds, so call it in the baker or on a worker.
void AddLevels(MeshData& mesh, int most = 7);
/// Whether its levels come from `AddLevels`, not from the author of a model.
bool HasAddedLevels(const MeshData& mesh);

/// Adds another shape, placed by `matrix`. Its parts become further parts. Of its levels of detail, only the
/// finest is added.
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
