#pragma once
#include "rules/building/BuiltBase.h"
#include "rules/places/VaelSquareGrid.h"

/// The geometry of a built piece as it was fitted to its place: to its cell, the edge of its deck, or the
/// room below it. What it rests on must have its own already. None for machines.
std::shared_ptr<const VaelFoundationModule> FitBuilt(const BuiltBase& base, const VaelSquareGrid& grid,
                                                     const BuiltPiece& piece);
