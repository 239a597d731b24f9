#pragma once
#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"

// Parts that several of the hand tools have.

/// Bristles in tufts. Their tips are on y = 0 and together cover `field` (x, z), spreading from a smaller
/// block.
MeshData Tufts(Vec2 field, int columns, int rows, float length);
/// A see-through tank that stands on `floor`, with its outline as seen from above. The dust in it is a
/// separate part named "Dust": it is made full, with its origin at the lowest dust and y in the direction in
/// which it rises, so that the game can press it down to its level. All tanks of a tool share that part, and
/// are equally high.
void AddTank(Model& model, const Contour& outline, float height, const Mat4& floor);
