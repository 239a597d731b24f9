#pragma once
#include "rules/building/BuildingPlanner.h"
#include "rules/building/CatwalkPlanner.h"
#include "rules/building/FreePlanner.h"

/// Finds where the piece in the player's hand would go, by trying the other planners in turn. A plan is only
/// a proposal; whether it may be built is checked separately. Changes nothing.
class StructurePlanner {
public:
    StructurePlanner(const BuiltBase& base, const VaelSquareGrid& grid, const BuildingGround& ground)
        : base(base), grid(grid), ground(ground), cells(base, grid, ground), buildings(base), freely(base),
          catwalks(base, ground) {}

    struct Wish {
        int kind = 0;
        Vec3 aim; ///< from the moon's middle
        /// The player's eyes. A machine beside another structure goes to the side that they see.
        std::optional<Vec3> eyes;
        float yaw = 0;
        int turned = 0; ///< the direction in which the player turned it on purpose: 1 or -1; 0 for neither
        StructureId target; ///< the structure that is aimed at
        /// Without regard to grids and decks. A machine still stands on what is below it, but no longer snaps
        /// to the side of another structure.
        bool free = false;
        float lift = 0;
        int turn = 0; ///< how often the player asked for the next way to snap
    };
    /// None for a kind that isn't in the catalogue.
    std::optional<StructurePlan> Plan(const Wish& wish) const;

    StructurePlan PlanRailing(int kind, Vec3 aim) const;

private:
    StructurePlan PlanFitted(const Wish& wish) const;
    StructurePlan PlanMachine(const Wish& wish) const;
    float TurnOf(const BuiltPiece& deck) const;
    void SetDown(StructurePlan& machine, const BuiltPiece& neighbour) const;

    const BuiltBase& base;
    const VaelSquareGrid& grid;
    const BuildingGround& ground;
    GridPlanner cells;
    BuildingPlanner buildings;
    FreePlanner freely;
    CatwalkPlanner catwalks;
};
