#pragma once
#include "rules/building/BuiltBase.h"
#include <optional>

/// Places pieces that stand on no grid: on top of another piece, continuing from its end, beside it, or
/// simply where the player aims. `turn` counts how often the player asked for another way to fit the piece.
/// Points are from the moon's middle; distances in metres.
class FreePlanner {
public:
    static constexpr float Reach = 1.8f; ///< from the aim to an end that can be continued, as seen from above
    static constexpr float Step = 0.25f; ///< in which pieces slide along each other

    explicit FreePlanner(const BuiltBase& base) : base(base) {}

    /// Whether a part of a building, a railing or a catwalk may stand on its own, off grids and decks. False
    /// for all other pieces, such as machines, and for foundations, which leave the grid only when the player
    /// wants that.
    static bool MayStandFree(const VaelFoundationModule* module);
    /// A kind's name in hints, without anything after a dash.
    static std::string NameOf(int kind);
    /// Plans a piece at the aim, or `lift` metres above it, regardless of other pieces. A roof goes a wall's
    /// height higher.
    static StructurePlan Place(int kind, Vec3 aim, Quat rotation, float lift);

    /// Plans the best fit to the target or to an end nearby. Not `snapped` if there is nothing to line up
    /// with.
    StructurePlan Snap(int kind, Vec3 aim, StructureId target, int turn) const;
    /// Where the line from the eyes to the aim enters the box round the target, as seen from above: none if
    /// the eyes are inside that box, and the aim itself if there is no target.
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
