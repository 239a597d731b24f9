#pragma once
#include "rules/building/BuiltBase.h"
#include "rules/places/VaelSquareGrid.h"

#include <functional>
#include <optional>

/// The bare ground. `point` returns where it lies in a direction from the moon's middle, relative to that
/// middle.
struct BuildingGround {
    std::function<Vec3(Vec3 direction)> point;
    /// Returns a machine's rotation after it has leant with the ground below its corners. If the ground under
    /// its middle counted, one bump could lift the corners of a garage by metres.
    Quat Lean(const PlacedPiece& machine, Vec2 halfFootprint) const;
};

/// Places foundations, ramps and wide stairs, each of which fills one cell of the world's grid of squares, so
/// that they line up with their neighbours and lie on the ground or on another foundation.
class GridPlanner {
public:
    GridPlanner(const BuiltBase& base, const VaelSquareGrid& grid, const BuildingGround& ground)
        : base(base), grid(grid), ground(ground) {}

    /// `yaw`, in degrees, is rounded to a side of the cell. A ramp beside other pieces chooses its side by
    /// itself, unless the player has `turned` it (1 or -1): then it takes the next side in that direction on
    /// which it fits, beginning at `yaw`. `target` is the structure that the player aims at.
    StructurePlan Plan(int kind, Vec3 aim, float yaw, StructureId target, int turned = 0) const;

    /// Returns the cell at a place as `StructurePlan::cell` holds it: as the bitwise complement of its number
    /// in the grid.
    int CellAt(Vec3 position) const { return ~grid.Find(Normalize(position)); }
    /// The geometry of a piece, fitted to the corners of its cell.
    std::shared_ptr<const VaelFoundationModule> Fit(const VaelFoundationModule& piece, Vec3 position,
                                                    Quat rotation) const;
    /// Whether a square piece was placed freely, and so isn't fitted.
    bool OffGrid(const VaelFoundationModule& piece, Vec3 position, Quat rotation) const;

private:
    struct Site;

    const BuiltPiece* TakenFrom(int cell) const;
    /// How high the ground lies above the site's origin.
    float GroundAt(const Site& site, Vec2 at) const;
    std::optional<StructurePlan> PlanOnTop(int kind, Vec3 aim, float yaw, StructureId target) const;
    bool LineUp(StructurePlan& plan, const VaelFoundationModule& piece, Site& site, int turned) const;
    void LieOnGround(const VaelFoundationModule& piece, Site& site) const;

    const BuiltBase& base;
    const VaelSquareGrid& grid;
    const BuildingGround& ground;
};
