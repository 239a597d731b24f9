#pragma once
#include "rules/building/BuiltBase.h"
#include "rules/places/VaelSquareGrid.h"

/// The geometry of a built piece, fitted to its place: to its cell, the edge of its deck, or the room below
/// it. The piece that it rests on must have its geometry already. A piece that was placed freely has the
/// geometry of its kind. Null for machines.
std::shared_ptr<const VaelFoundationModule> FitBuilt(const BuiltBase& base, const VaelSquareGrid& grid,
                                                     const BuiltPiece& piece);
