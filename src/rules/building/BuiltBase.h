#pragma once
#include "rules/building/PieceOverlap.h"
#include "rules/records/Ids.h"

#include <memory>
#include <string>

/// A structure as planners see it.
struct BuiltPiece {
    StructureId id;
    int kind = 0;
    StructureId support; ///< the structure that it rests on; none: the ground
    Vec3 position;       ///< from the moon's middle
    Quat rotation{1, 0, 0, 0};
    std::shared_ptr<const VaelFoundationModule> module; ///< fitted to its place; none for machines

    PlacedPiece Placed() const { return {module.get(), position, rotation}; }
};

/// What planners know of the built base. The world keeps it up to date.
struct BuiltBase {
    std::vector<BuiltPiece> pieces;  ///< by id, ascending
    std::vector<BuiltPiece> anchors; ///< removed ones on which others still rest, by id

    const BuiltPiece* Find(StructureId id) const;
    /// What carries others: also a removed piece.
    const BuiltPiece* FindSupport(StructureId id) const;
    /// Whether a piece rests, over others, on a tile of the world's grid.
    bool StandsOnGrid(const BuiltPiece& piece) const;
};

/// Where a piece would go, and why.
struct StructurePlan {
    int kind = 0;
    StructureId support; ///< the structure that it rests on or is fitted to; none: the ground
    Vec3 position;
    Quat rotation{1, 0, 0, 0};
    bool snapped = false; ///< fitted to something
    bool free = false;    ///< off grids, tiles and decks
    std::string hint;     ///< for the player, in their language; also says why it can't be built
    std::shared_ptr<const VaelFoundationModule> module; ///< none: the kind's own
    int cell = -1;                                      ///< of the world's grid

    PlacedPiece Placed() const { return {module.get(), position, rotation}; }
};
