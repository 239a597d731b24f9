#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include <span>
#include <vector>

/// A line in a plane: the cut through a shape, or the outline of a plate. The solid is on its left, so an
/// outline runs anticlockwise, and the profile of a turned part runs from its bottom to its top.
struct Contour {
    struct Point {
        Vec2 at;
        Vec2 out;       ///< the way the surface faces; two points in one place make a sharp corner
        float edge = 0; ///< 1 on the ridge of a rounded corner, where paint wears off first
    };
    std::vector<Point> points;

    /// A place where the line turns, rounded with this radius in metres.
    struct Corner {
        float x, y, round = 0;
    };

    static Contour Outline(std::span<const Corner> corners);
    static Contour Outline(std::initializer_list<Corner> corners) { return Outline(std::span(corners)); }
    /// An open line from the first corner to the last.
    static Contour Profile(std::span<const Corner> corners);
    static Contour Profile(std::initializer_list<Corner> corners) { return Profile(std::span(corners)); }
    /// Centred on zero, like all that follow.
    static Contour Rectangle(Vec2 size, float round);
    static Contour Circle(float radius);
    /// `across` is the distance between flat sides in metres: for nuts and bolt heads.
    static Contour Hexagon(float across, float round);

    Contour Moved(Vec2 by) const;
    /// The line moved outwards by this many metres; its rounded corners grow with it.
    Contour Grown(float by) const;
    /// The same outline, for an opening in a plate.
    Contour Hole() const;
};

/// While it exists, arcs may be this many metres off their true line, and small rounded edges take a single
/// step: for walls and buildings, which nobody sees as close as a tool. Only affects its own thread.
class Coarse {
public:
    explicit Coarse(float metres);
    ~Coarse();
    Coarse(const Coarse&) = delete;

private:
    float before;
};

/// A floor plan with each side moved outwards by its own distance; the first side runs from the first corner
/// to the second. The plan runs anticlockwise.
std::vector<Vec2> Offset(std::span<const Vec2> plan, std::span<const float> out);

/// How much the ridge of a rounded edge wears, 0 to 1: a wide curve doesn't count as an edge.
float EdgeOf(float radius);
/// How many straight steps approximate an arc: few enough for the frame rate, enough for a close look.
int ArcSteps(float radius, float degrees);

/// Cuts the area inside the first outline and outside the others into triangles. Their indices count the
/// points of all outlines, one after another.
std::vector<uint32_t> Triangulate(std::span<const std::vector<Vec2>> outlines);
