#pragma once
#include "rules/building/BuiltBase.h"

/// The box round a structure, in its own frame.
PieceOverlap::Box BoundsOf(const BuiltPiece& piece);

/// Whether a box, as a length of a belt, would stand in a structure.
bool StandsIn(const BuiltPiece& piece, Vec3 centre, Vec3 size, Quat rotation);

/// Metres from a point down to the top of a structure; infinite when it isn't below the point.
float DropOnto(const BuiltPiece& piece, Vec3 point);

/// Metres from a structure's place within which all of it lies.
float ReachOf(const BuiltPiece& piece);
