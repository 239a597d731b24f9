#pragma once
#include "Game.h"
#include "engine/ui/GraphicMesh.h"

#include <array>
#include <span>

/// Adds plain shapes to what a graphic draws, with edges that are soft by one pixel. Places are in the
/// graphic's own units, y up. Clock angles: degrees from the top, clockwise.
class VaelUiDraw {
public:
    static void Box(GraphicMesh& mesh, Vec2 low, Vec2 high, const Colour& bottom, const Colour& top);
    static void Disc(GraphicMesh& mesh, Vec2 centre, float radius, const Colour& colour) {
        Disc(mesh, centre, radius, colour, colour);
    }
    static void Disc(GraphicMesh& mesh, Vec2 centre, float radius, const Colour& inner, const Colour& outer);
    /// A part of a ring between two clock angles, its middle line at the radius; with round ends if wished.
    static void Arc(GraphicMesh& mesh, Vec2 centre, float radius, float width, float from, float to,
                    const Colour& colour, bool caps = true);
    static void Tri(GraphicMesh& mesh, Vec2 a, Vec2 b, Vec2 c, const Colour& colour);
    /// Upright, with half discs at both ends.
    static void Pill(GraphicMesh& mesh, Vec2 low, Vec2 high, const Colour& bottom, const Colour& top);
    /// A line with round ends.
    static void Line(GraphicMesh& mesh, Vec2 a, Vec2 b, float width, const Colour& colour);
    /// A line with flat ends.
    static void Bar(GraphicMesh& mesh, Vec2 a, Vec2 b, float width, const Colour& atA, const Colour& atB);

    /// Lines through points, round where they meet; a closed one also leads back to the first.
    static void Polyline(GraphicMesh& mesh, std::span<const Vec2> points, float width, const Colour& colour,
                         bool closed = false);
    /// The corners of one, the first straight up unless it is turned, in degrees counter-clockwise.
    static std::array<Vec2, 6> Hexagon(Vec2 centre, float radius, float turn = 0);

    /// A drawing in lines, one unit long, about its centre, y up. Each stroke is a letter and its numbers:
    ///   l  a line through points       o  the same, closed       a  an arrow, from and to, and its head's
    ///   length                         r  a ring: middle, radius  d  a disc
    ///   h  a hexagon: middle, radius, turn                       t  a filled triangle
    ///   c  an arc: middle, radius, from and to as on a clock
    static void Drawing(GraphicMesh& mesh, const char* drawing, Vec2 centre, float unit, float width,
                        const Colour& colour);

    /// Any convex shape, by its corners in order, each with its colour or all with the one that is given.
    static void Shape(GraphicMesh& mesh, std::span<const Vec2> corners, std::span<const Colour> colours);
};
