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

/// Tests whether two pieces overlap. They may touch and share edges, as neighbours in a base do. Tolerances
/// are in metres.
class PieceOverlap {
public:
    struct Box {
        Vec3 centre, size;
    };
    /// The boxes that a piece lists as filled, in its own frame, or else the given one.
    static std::vector<Box> BoxesOf(const PlacedPiece& piece, const Box& otherwise);

    static bool Footprints(const PlacedPiece& a, const PlacedPiece& b, float tolerance);
    /// Whether two boxes overlap. They are given in the world, each with its rotation.
    static bool Boxes(const Box& a, Quat aTurn, const Box& b, Quat bTurn);
    /// Whether any of the boxes that two pieces fill overlap. Their bounds may: interior stairs reach through
    /// the hole of a stairwell floor, for example. A piece that lists no boxes counts as the given one.
    static bool MultiLevel(const PlacedPiece& a, const Box& aBox, const PlacedPiece& b, const Box& bBox);
    /// Whether a part of a building, such as a wall, overlaps a foundation's tile, as seen from above.
    static bool BuildingPart(const PlacedPiece& part, const PlacedPiece& tile);
    /// Whether the solid body of a piece reaches into a foundation's tile. True if it has no `solidSamples`.
    static bool EntersConcrete(const PlacedPiece& piece, const PlacedPiece& tile);
    /// Whether two tiles overlap in height.
    static bool HeightSpans(const PlacedPiece& a, const PlacedPiece& b);
    /// Whether two railings or walls touch only where one of them ends, which is allowed.
    static bool MeetAtEnds(const PlacedPiece& a, const PlacedPiece& b);

    static bool Catwalks(const PlacedPiece& a, const PlacedPiece& b);
    static bool CatwalkHolds(const PlacedPiece& catwalk, Vec3 point);

    /// Whether two outlines of any shape overlap.
    static bool Polygons(std::span<const Vec2> a, std::span<const Vec2> b, float tolerance);
};
