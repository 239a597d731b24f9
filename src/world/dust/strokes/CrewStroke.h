#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include "rules/records/Ids.h"

/// The shape of one cleaning stroke, as it is sent to crewmates. Points are relative to the world's centre,
/// lengths are in metres.
struct CrewStroke {
    Vec3 from, to;           ///< the ends of the stroke's centre line
    Vec3 fromRight, toRight; ///< directions to the head's right edge, at both ends
    Vec3 push;               ///< the direction in which the tool pushes the dust
    float width = 0;         ///< of the tool's head, from left to right
    float depth = 0;         ///< of the tool's head, from front to back
    float dose = 0;    ///< the share of a cell's full dust that one stroke removes; 1 or more removes all
    float edge = 0;    ///< width of the head's soft edge; if negative, the world's default applies
    StructureId robot; ///< the dock whose robot cleans; none: a player does
};
