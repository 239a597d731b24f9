#pragma once
#include "rules/building/GridPlanner.h"

/// Joins catwalks end to end, rests them on supports, and puts supports below them.
class CatwalkPlanner {
public:
    CatwalkPlanner(const BuiltBase& base, const BuildingGround& ground) : base(base), ground(ground) {}

    /// An end that no other catwalk is joined to.
    struct End {
        StructureId id;
        Vec3 point, outward; ///< in the world
        float width;
    };
    std::vector<End> OpenEnds(Vec3 around, float range) const;

    /// `turn` counts how often the player asked for another way to fit the piece. None if there is nothing to
    /// fit it to.
    std::optional<StructurePlan> Plan(int kind, Vec3 aim, StructureId target, int turn) const;

private:
    std::optional<StructurePlan> Join(int kind, Vec3 aim, StructureId target, int turn) const;
    std::optional<StructurePlan> SupportBelow(int kind, const BuiltPiece& deck, Vec3 aim, int turn) const;
    StructurePlan RestOn(int kind, const BuiltPiece& support, Vec3 aim, int turn) const;

    const BuiltBase& base;
    const BuildingGround& ground;
};
