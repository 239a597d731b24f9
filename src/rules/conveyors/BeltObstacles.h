#pragma once
#include "rules/building/BuiltBase.h"

/// The box round a structure, in its own frame.
PieceOverlap::Box BoundsOf(const BuiltPiece& piece);

/// Whether a box, such as a piece of a belt, would overlap a structure.
bool StandsIn(const BuiltPiece& piece, Vec3 centre, Vec3 size, Quat rotation);

/// Metres from a point down to the top of a structure; infinite if the structure isn't below the point.
float DropOnto(const BuiltPiece& piece, Vec3 point);

/// The radius in metres of a ball that contains a structure's whole box, centred on the structure's origin.
float ReachOf(const BuiltPiece& piece);
