#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include "rules/records/Ids.h"

/// The shape of one cleaning stroke, as crewmates tell it to each other. Points lie relative to the world's
/// centre, lengths are metres.
struct CrewStroke {
    Vec3 from, to;           ///< the ends of the stroke's centre line
    Vec3 fromRight, toRight; ///< towards the head's right edge, at both ends
    Vec3 push;               ///< where the tool pushes the dust
    float width = 0;         ///< of the head, across the stroke
    float depth = 0;         ///< of the head, along the stroke
    float dose = 0;          ///< the share of a cell's full dust that one stroke removes; 1 and more: all
    float edge = 0;          ///< width of the head's soft edge; negative: the world's usual one
    StructureId robot;       ///< the dock whose robot cleans; none: a player does
};
