#pragma once
#include "content/kit/Model.h"
#include "content/kit/Shapes.h"
#include "content/materials/Materials.h"

// What all machines are put together from, so that one sees who made them.

constexpr float PortHeight = 0.85f; ///< of a belt's deck above a machine's floor

/// An opening for a belt, with rubber flaps, in a wall of the machine. `at` turns +z outwards.
void AddPort(ModelPart& part, const Mat4& at);
