#pragma once
#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"

// Parts that several hand tools have.

/// Bristles in tufts. Their tips are on y = 0 and together cover `field` (x, z). They spread from a smaller
/// block.
MeshData Tufts(Vec2 field, int columns, int rows, float length);
/// Adds a see-through tank that stands on `floor`; `outline` is its shape from above. The dust in it is a
/// separate part named "Dust", as high as in a full tank. Its origin is at the bottom of the dust and its y
/// axis points to the top, so that the game can press it down to its level. All tanks of a tool share that
/// part, and must be equally high.
void AddTank(Model& model, const Contour& outline, float height, const Mat4& floor);
