#pragma once
#include "rules/building/BuiltBase.h"
#include "services/text/Answer.h"

/// Fits the parts of buildings to what carries them: walls along the edges of a deck, a roof or another floor
/// above, stairs below a hole, a landing at an edge. Planning the same place again gives the same plan, by
/// which the fitted geometry of built parts is found anew. Points are from the moon's middle.
class BuildingPlanner {
public:
    explicit BuildingPlanner(const BuiltBase& base) : base(base) {}

    /// A plan that isn't `snapped` says in its hint what is missing. `target` is what the player aims at.
    StructurePlan Plan(int kind, Vec3 aim, StructureId target) const;
    /// Whether a plan may be built as it is.
    Answer Check(const StructurePlan& plan) const;

    /// Whether walls close all edges of a deck.
    Answer CompleteWallRing(StructureId support) const;
    /// Whether a wall stands on an edge of a deck, also when another deck carries it.
    bool Borders(const BuiltPiece& wall, const BuiltPiece& deck) const;

    /// The same piece for a footprint with this many corners, if there is one.
    static int GridVariant(int kind, size_t corners);
    /// The corners of `to`, in the order that fits `from` best.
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
