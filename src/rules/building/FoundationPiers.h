#pragma once
#include "rules/building/PieceOverlap.h"
#include "rules/records/Ids.h"

/// Where piers come down to the ground, in the piece's own frame. Foundations of the grid have them, and only
/// where the ground lies far below. None for all others, and for what rests on a structure.
std::vector<PieceOverlap::Box> PiersOf(const VaelFoundationModule* fitted, StructureId support);
/// Whether they would come through a box in the world.
bool PiersMeet(const PlacedPiece& tile, StructureId support, const PieceOverlap::Box& box, Quat turn);
