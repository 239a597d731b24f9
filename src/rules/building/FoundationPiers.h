#pragma once
#include "rules/building/PieceOverlap.h"
#include "rules/records/Ids.h"

/// Boxes for the piers on which a foundation stands where the ground falls away, in the foundation's own
/// frame. Only foundations of the grid have piers, and only if they don't rest on a structure.
std::vector<PieceOverlap::Box> PiersOf(const VaelFoundationModule* fitted, StructureId support);
/// Whether a tile's piers would stand in a box. The box is given in the world.
bool PiersMeet(const PlacedPiece& tile, StructureId support, const PieceOverlap::Box& box, Quat turn);
