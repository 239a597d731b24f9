#pragma once
#include "rules/building/BuiltBase.h"
#include <optional>

/// Lines up a piece that stands on no grid with another one: on top of it, on from its end, or beside it; or
/// puts it where the player aims. `turn` counts how often they asked for the next way. Points are from the
/// moon's middle; distances in metres.
class FreePlanner {
public:
    static constexpr float Reach = 1.8f; ///< sideways from the aim to an end that can be carried on
    static constexpr float Step = 0.25f; ///< in which pieces slide along each other

    explicit FreePlanner(const BuiltBase& base) : base(base) {}

    /// Whether a kind's piece may stand off grids and decks.
    static bool MayStandFree(const VaelFoundationModule* module);
    /// A kind's name in hints, without anything after a dash.
    static std::string NameOf(int kind);
    /// Plans a piece there, turned like that, with no regard to others.
    static StructurePlan Place(int kind, Vec3 aim, Quat rotation, float lift);

    /// The best of the snaps below for what is aimed at; not snapped when there is nothing to line up with.
    StructurePlan Snap(int kind, Vec3 aim, StructureId target, int turn) const;
    /// Where the line from the eyes to the aim enters the piece aimed at, all parts of which count as one
    /// box; none when the eyes are inside that.
    std::optional<Vec3> SeenSide(StructureId target, Vec3 eyes, Vec3 aim) const;
    /// Whether the aim is on a side of a free piece, not on its top.
    bool OnSide(StructureId target, Vec3 aim) const;

private:
    struct Onto;

    StructurePlan StackOn(int kind, const Onto& onto, int turn) const;
    StructurePlan CarryOn(int kind, Vec3 aim, int turn) const;
    StructurePlan Beside(int kind, const Onto& onto, int turn) const;
    bool EndTaken(Vec3 end, StructureId except, int family) const;

    const BuiltBase& base;
};
