#pragma once
#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"

// What several of the hand tools have.

/// Bristles in tufts, their tips on y = 0 and together as large as `field` (x, z), spreading from a smaller
/// block.
MeshData Tufts(Vec2 field, int columns, int rows, float length);
/// A see-through tank that stands on its floor, its outline as seen from above. The dust in it is a part of
/// its own named "Dust": made full, with its origin at the lowest dust and y the way it rises, for the game
/// to press it down to its level. All tanks of a tool share that part, and stand equally high.
void AddTank(Model& model, const Contour& outline, float height, const Mat4& floor);
