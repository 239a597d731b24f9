#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <span>
#include <string>
#include <utility>
#include <vector>

/// The geometry of a piece of the building kit: how it snaps to others, what it fills, and where players walk
/// on it. The catalogue holds the original; a piece that is fitted to a cell, an edge or a corner has a
/// changed copy. In metres, in the piece's own frame; a `Vec2` is (x, z), seen from above.
struct VaelFoundationModule {
    enum class Shape : int32_t {
        Foundation,
        Ramp,
        Stairs,
        Filler,
        Post,
        Span,
        SideRail,
        EdgeRail,
        Wall,
        Roof,
        Corner,
        UpperFloor,
        InteriorStairs,
        Landing,
        Catwalk
    };
    using Plan = std::vector<Vec2>;
    using Points = std::vector<Vec3>;

    std::string assetId; ///< names its pictures in the build menu
    Shape shape = Shape::Foundation;
    Plan polygon; ///< the footprint, clockwise or anticlockwise
    /// Corners of the top, on which players walk. If there are four, the top may be folded: see `Fold`.
    Points surface;
    Vec3 boundsCenter{0}, boundsSize{0};
    Points solidSamples; ///< points all over its solid body, to see whether it reaches into a foundation
    /// The top's lowest and highest point. A railing only has `high`: by how much its end is above its start.
    float low = 0, high = 0;
    float spanLength = 0;                       ///< length of a piece that runs along a line
    bool worldHex = false, worldSquare = false; ///< made to fill one cell of the hexagonal or square grid
    Plan outline;                               ///< footprint, if it is only a part of the cell
    bool variant = false;                       ///< a variant of another piece, without a card in the menu

    Points ports; ///< ends at which another catwalk can join
    Plan portDirections;
    std::vector<float> portWidths;
    Plan catwalkOutline;
    bool catwalkDeck = false; ///< can rest on a catwalk support
    /// Of a catwalk support: the height of the catwalk that rests on it, and its own width.
    float supportLevel = 0, supportWidth = 0;

    bool buildingKit = false, slidingDoor = false;
    int wallDivisions = 1;   ///< how many such walls fill an edge
    float cornerAngle = 120; ///< degrees between the two walls of a joint
    Plan junctionRays;       ///< the directions in which walls leave a joint
    Points junctionDirections, junctionOrigins, junctionUps;
    Vec2 openingHalfSize{0};               ///< of a stairwell, round the origin
    Points occupiedCenters, occupiedSizes; ///< boxes that upper floors and interior stairs fill
    Plan meshPolygon; ///< the footprint of the model; a fitted copy keeps it and changes `polygon`
    Points meshSurface;

    bool WorldGrid() const { return worldHex || worldSquare; }
    bool Partial() const { return outline.size() > 2; }
    bool CatwalkSupport() const { return shape == Shape::Catwalk && supportLevel > 0; }
    bool BuildingPart() const { return shape >= Shape::Wall && shape <= Shape::Landing; }
    bool MultiLevel() const { return shape >= Shape::UpperFloor && shape <= Shape::Landing; }
    bool Concrete() const { return shape < Shape::Post; }
    bool Deck() const { return Concrete() || shape == Shape::UpperFloor || shape == Shape::Landing; }
    bool Flat() const { return Deck() && std::abs(high - low) < 0.01f; }
    const Plan& Footprint() const { return Partial() ? outline : polygon; }

    /// Pieces with the same number here can continue each other in a line, as walls can. 0 if this one can't
    /// continue any.
    int LinearFamily() const;
    std::pair<Vec3, Vec3> LinearEnds() const;

    float SurfaceHeight(Vec2 at) const;
    /// If one of the top's four corners lies higher or lower than the other three, returns that corner: the
    /// top is folded from there to the opposite corner. −1 if there is no fold.
    int Fold() const;
    /// Whether a point is on the footprint, at least `inset` metres from its edges.
    bool Contains(Vec2 at, float inset = 0) const;
    static bool InsidePolygon(std::span<const Vec2> polygon, Vec2 at, float inset = 0);
    /// The height at `at` of the plane through three points.
    float Plane(Vec3 a, Vec3 b, Vec3 c, Vec2 at) const;
};
