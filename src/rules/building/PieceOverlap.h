#pragma once
#include "engine/maths/Rotation.h"
#include "rules/building/VaelFoundationModule.h"

/// A piece where it stands, or would stand. The moon's middle is the origin.
struct PlacedPiece {
    const VaelFoundationModule* module = nullptr; ///< none for machines
    Vec3 position;
    Quat rotation{1, 0, 0, 0};

    Vec3 ToWorld(Vec3 local) const { return position + rotation * local; }
    Vec3 ToLocal(Vec3 world) const { return Inverse(rotation) * (world - position); }
    Vec3 Up() const { return rotation * engine::Up; }
};

/// Whether two pieces would stand in each other. All tests let them touch, and share edges, since a base is
/// nothing but that. Tolerances are in metres.
class PieceOverlap {
public:
    struct Box {
        Vec3 centre, size;
    };
    /// What a piece of several levels fills, in its own frame; of all others the given box.
    static std::vector<Box> BoxesOf(const PlacedPiece& piece, const Box& otherwise);

    static bool Footprints(const PlacedPiece& a, const PlacedPiece& b, float tolerance);
    /// In the world; each lies as its rotation says.
    static bool Boxes(const Box& a, Quat aTurn, const Box& b, Quat bTurn);
    /// Pieces of several levels, which may stand within each other. The boxes serve those that fill none.
    static bool MultiLevel(const PlacedPiece& a, const Box& aBox, const PlacedPiece& b, const Box& bBox);
    /// A wall, roof or joint against a foundation's tile.
    static bool BuildingPart(const PlacedPiece& part, const PlacedPiece& tile);
    /// Whether the solid body of a railing, post or wall reaches into a foundation's tile.
    static bool EntersConcrete(const PlacedPiece& piece, const PlacedPiece& tile);
    /// Two tiles in one cell of the grid, above each other.
    static bool HeightSpans(const PlacedPiece& a, const PlacedPiece& b);
    /// Railings and walls that meet at their ends don't stand in each other's way.
    static bool MeetAtEnds(const PlacedPiece& a, const PlacedPiece& b);

    static bool Catwalks(const PlacedPiece& a, const PlacedPiece& b);
    static bool CatwalkHolds(const PlacedPiece& catwalk, Vec3 point);

    /// Of any shape.
    static bool Polygons(std::span<const Vec2> a, std::span<const Vec2> b, float tolerance);
};
