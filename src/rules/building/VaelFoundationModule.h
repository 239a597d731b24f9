#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <span>
#include <string>
#include <utility>
#include <vector>

/// The geometry of a piece of the building kit, by which it snaps, fits its neighbours and carries whoever
/// walks on it. The catalogue holds them as authored; a piece that fits itself to a cell, an edge or a corner
/// has a changed copy. All in the piece's own frame, in metres; a `Vec2` is (x, z), seen from above.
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
    Plan polygon;   ///< the footprint, either way round
    Points surface; ///< corners of the top that is walked on; four of them may be folded
    Vec3 boundsCenter{0}, boundsSize{0};
    Points solidSamples;     ///< inside its solid body
    float low = 0, high = 0; ///< of the top above the origin; of a rail, `high` is its rise
    float spanLength = 0;    ///< of what runs along a line
    bool worldHex = false, worldSquare = false; ///< fills one cell of that grid
    Plan outline;                               ///< of a piece that covers only a part of its cell
    bool variant = false;                       ///< of another piece: no card of its own

    Points ports; ///< where a catwalk goes on
    Plan portDirections;
    std::vector<float> portWidths;
    Plan catwalkOutline;
    bool catwalkDeck = false;                 ///< may rest on a support
    float supportLevel = 0, supportWidth = 0; ///< of a support: the height of the deck that it carries

    bool buildingKit = false, slidingDoor = false;
    int wallDivisions = 1;   ///< how many of them fill an edge
    float cornerAngle = 120; ///< degrees between the two walls of a joint
    Plan junctionRays;       ///< the ways in which the walls of a joint leave it
    Points junctionDirections, junctionOrigins, junctionUps;
    Vec2 openingHalfSize{0};               ///< of a stairwell round the origin
    Points occupiedCenters, occupiedSizes; ///< boxes that a piece of several levels fills
    Plan meshPolygon;                      ///< as the model was made: a fitted copy changes `polygon` only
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

    /// Pieces of one family that run along a line go on from each other's ends. 0: this one doesn't.
    int LinearFamily() const;
    std::pair<Vec3, Vec3> LinearEnds() const;

    float SurfaceHeight(Vec2 at) const;
    /// Whether four corners of the top lie on two planes, with a fold from the odd corner to the one
    /// opposite; −1 when they don't.
    int Fold() const;
    /// Whether a point is on the footprint, at least `inset` metres from its edges.
    bool Contains(Vec2 at, float inset = 0) const;
    static bool InsidePolygon(std::span<const Vec2> polygon, Vec2 at, float inset = 0);
    /// The height at a point of the plane through three others.
    float Plane(Vec3 a, Vec3 b, Vec3 c, Vec2 at) const;
};
