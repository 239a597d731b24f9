#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include "rules/records/Ids.h"

#include <cstdint>
#include <limits>

/// How far a stroke was cleaned before the container got full. Its cells are numbered in the order in which
/// `DustSweeper` paints them.
struct StrokeEnd {
    static constexpr int64_t None = std::numeric_limits<int64_t>::max();
    int64_t cell = None; ///< the last cell that lost dust; `None` if all of it fitted in
    uint8_t dust = 0;    ///< what may remain on that cell
    explicit operator bool() const { return cell != None; }
};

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
    StrokeEnd end;     ///< cells after it keep their dust
};
