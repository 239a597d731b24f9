#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include <span>
#include <vector>

/// A line in a plane: the cross-section of a shape, or the outline of a plate. The solid is on its left, so
/// an outline runs anticlockwise, and a profile for `Lathe` runs up along outer faces and down along inner
/// ones.
struct Contour {
    struct Point {
        Vec2 at;
        Vec2 out; ///< the direction in which the surface faces; two points in one place make a sharp corner
        float edge = 0; ///< how much paint wears off here, 0 to 1; above 0 only on rounded corners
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
    /// Centred on zero, like `Circle` and `Hexagon`.
    static Contour Rectangle(Vec2 size, float round);
    static Contour Circle(float radius);
    /// `across` is the distance between flat sides in metres.
    static Contour Hexagon(float across, float round);

    Contour Moved(Vec2 by) const;
    /// The line moved outwards by this many metres; the radius of rounded outer corners grows as much.
    Contour Grown(float by) const;
    /// The outline of an opening with this shape, for plates with holes.
    Contour Hole() const;
};

/// While it exists, arcs may be about this many metres off their true line, and small rounded edges become a
/// single flat step: for models that nobody sees as close as a tool. Affects only the thread that made it.
class Coarse {
public:
    explicit Coarse(float metres);
    ~Coarse();
    Coarse(const Coarse&) = delete;

private:
    float before;
};

/// A floor plan with each side moved outwards by its own distance, `out`. The first side runs from the first
/// corner to the second; the plan runs anticlockwise.
std::vector<Vec2> Offset(std::span<const Vec2> plan, std::span<const float> out);

/// How much a rounded edge wears, 0 to 1: the larger its radius, the less.
float EdgeOf(float radius);
/// How many straight lines replace an arc: few enough for the frame rate, enough for a close look.
int ArcSteps(float radius, float degrees);

/// Divides the area inside the first outline and outside the others into triangles. Returns three indices for
/// each triangle; they number the points of all outlines, one outline after another.
std::vector<uint32_t> Triangulate(std::span<const std::vector<Vec2>> outlines);
