#pragma once
#include "Game.h"
#include "engine/ui/GraphicMesh.h"

#include <array>
#include <span>

/// Adds plain shapes to a graphic's mesh, with edges softened by one pixel. Positions are in the graphic's
/// own units, y up. Clock angles are degrees from the top, clockwise.
class VaelUiDraw {
public:
    static void Box(GraphicMesh& mesh, Vec2 low, Vec2 high, const Colour& bottom, const Colour& top);
    static void Disc(GraphicMesh& mesh, Vec2 centre, float radius, const Colour& colour) {
        Disc(mesh, centre, radius, colour, colour);
    }
    static void Disc(GraphicMesh& mesh, Vec2 centre, float radius, const Colour& inner, const Colour& outer);
    /// Part of a ring between two clock angles; `radius` reaches to the middle of the ring's width. `caps`
    /// makes the ends round.
    static void Arc(GraphicMesh& mesh, Vec2 centre, float radius, float width, float from, float to,
                    const Colour& colour, bool caps = true);
    static void Tri(GraphicMesh& mesh, Vec2 a, Vec2 b, Vec2 c, const Colour& colour);
    /// An upright bar with half discs at both ends.
    static void Pill(GraphicMesh& mesh, Vec2 low, Vec2 high, const Colour& bottom, const Colour& top);
    /// A line with round ends.
    static void Line(GraphicMesh& mesh, Vec2 a, Vec2 b, float width, const Colour& colour);
    /// A line with flat ends.
    static void Bar(GraphicMesh& mesh, Vec2 a, Vec2 b, float width, const Colour& atA, const Colour& atB);

    /// A line through points, with round joints. If `closed`, it returns to the first point.
    static void Polyline(GraphicMesh& mesh, std::span<const Vec2> points, float width, const Colour& colour,
                         bool closed = false);
    /// The corners of a hexagon, counter-clockwise. The first is at the top, or `turn` degrees
    /// counter-clockwise from there.
    static std::array<Vec2, 6> Hexagon(Vec2 centre, float radius, float turn = 0);

    /// Draws the shapes that a text lists. Positions are relative to `centre`, y up. Positions and sizes are
    /// in multiples of `unit`. Each shape is a letter and its numbers:
    ///   l  a line through points
    ///   o  the same, closed
    ///   a  an arrow: start, end, size of its head; its tip lies 6 units beyond the end
    ///   r  a ring: middle, radius
    ///   d  a disc: middle, radius
    ///   h  a hexagon: middle, radius, turn
    ///   t  a filled triangle
    ///   c  an arc: middle, radius, from and to as clock angles
    static void Drawing(GraphicMesh& mesh, const char* drawing, Vec2 centre, float unit, float width,
                        const Colour& colour);

    /// Any convex shape, given by its corners in order, with a colour for each or one for all.
    static void Shape(GraphicMesh& mesh, std::span<const Vec2> corners, std::span<const Colour> colours);
};
