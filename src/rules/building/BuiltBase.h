#pragma once
#include "rules/building/PieceOverlap.h"
#include "rules/records/Ids.h"

#include <memory>
#include <string>

/// A built structure, as planners need it.
struct BuiltPiece {
    StructureId id;
    int kind = 0;
    StructureId support; ///< the structure that it rests on; none: on the ground, or placed freely
    Vec3 position;       ///< from the moon's middle
    Quat rotation{1, 0, 0, 0};
    std::shared_ptr<const VaelFoundationModule> module; ///< its fitted geometry; null for machines

    PlacedPiece Placed() const { return {module.get(), position, rotation}; }
};

/// The built structures, as planners need them. The world keeps them up to date.
struct BuiltBase {
    std::vector<BuiltPiece> pieces;  ///< by id, ascending
    std::vector<BuiltPiece> anchors; ///< removed decks on which other pieces may still rest, by id

    const BuiltPiece* Find(StructureId id) const;
    /// Also finds removed decks, since other pieces may still rest on them.
    const BuiltPiece* FindSupport(StructureId id) const;
    /// Whether a deck is a foundation tile, even one that was placed freely, or an upper floor above one.
    bool StandsOnGrid(const BuiltPiece& piece) const;
};

/// Where a piece would be built, with a hint for the player.
struct StructurePlan {
    int kind = 0;
    StructureId support; ///< the structure that it rests on or is fitted to; none: on the ground, or free
    Vec3 position;
    Quat rotation{1, 0, 0, 0};
    bool snapped = false; ///< fitted to another structure or to the grid
    bool free = false;    ///< not bound to grids and decks
    std::string hint;     ///< for the player, in their language; also says why it can't be built
    std::shared_ptr<const VaelFoundationModule> module; ///< its geometry; null: as in the catalogue
    int cell = -1; ///< the cell of a square piece; see `GridPlanner::CellAt`

    PlacedPiece Placed() const { return {module.get(), position, rotation}; }
};
