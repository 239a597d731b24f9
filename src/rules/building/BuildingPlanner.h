#pragma once
#include "rules/building/BuiltBase.h"
#include "services/text/Answer.h"

/// Fits the parts of buildings to what carries them: walls along the edges of a deck, a roof or another floor
/// above, stairs below a hole, a landing at an edge. Planning a part at its own place again gives the same
/// geometry, so saves don't hold the geometry of built parts: it is planned again. Points are from the moon's
/// middle.
class BuildingPlanner {
public:
    explicit BuildingPlanner(const BuiltBase& base) : base(base) {}

    /// A plan that isn't `snapped` says in its hint what is missing. `target` is the structure that the
    /// player aims at.
    StructurePlan Plan(int kind, Vec3 aim, StructureId target) const;
    /// Whether a plan fits what carries it. `ClearOfBase` checks whether anything is in its way.
    Answer Check(const StructurePlan& plan) const;

    /// Whether walls close all edges of a deck.
    Answer CompleteWallRing(StructureId support) const;
    /// Whether a wall stands on an edge of a deck, even if it rests on the deck next to it.
    bool Borders(const BuiltPiece& wall, const BuiltPiece& deck) const;

    /// The kind of the same piece for a deck with this many corners, or `kind` itself if there is no other.
    static int GridVariant(int kind, size_t corners);
    /// The corners of `to`, sorted so that they correspond to those of `from`.
    static std::vector<Vec2> Ordered(const std::vector<Vec2>& from, std::vector<Vec2> to);

private:
    struct Support;

    StructurePlan PlanPart(int kind, Vec3 aim, StructureId target) const;
    StructurePlan PlanLevel(int kind, Vec3 aim, StructureId target) const;
    StructureId DeckMeant(int kind, const BuiltPiece& wall, Vec3 aim) const;
    StructureId StairwellOver(StructureId deck) const;
    void FitRoof(StructurePlan& plan, VaelFoundationModule& fitted, const Support& on) const;
    void FitCorner(StructurePlan& plan, VaelFoundationModule& fitted, const Support& on, Vec3 aim) const;
    void FitWall(StructurePlan& plan, VaelFoundationModule& fitted, const Support& on, Vec3 aim) const;
    bool MeetsNeighbours(const PlacedPiece& wall) const;
    bool FitFloor(StructurePlan& plan, VaelFoundationModule& fitted, const Support& on) const;
    bool FitLanding(StructurePlan& plan, const Support& on, Vec3 aim) const;
    /// A wall on an edge that several decks share belongs to the one with the lowest id.
    StructurePlan OnLowestDeck(StructurePlan wall) const;

    const BuiltBase& base;
};
