#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include <memory>
#include <span>

namespace engine {
class Texture;
}
class VaelRegions;

/// The regions as two textures, in which the ground's shader finds a region's centre, its neighbours and its
/// completion. Owned by `GroundSurface`.
class VaelRegionTable {
public:
    /// Both textures hold this many regions in a row.
    static constexpr int RegionsPerRow = 1024;

    /// `regions` holds each region's centre and, as w, its completion: −1 while open, else the game time in
    /// seconds at which it was cleaned, or 0 if it was already finished when the world was loaded or had
    /// nothing to clean.
    void Build(const VaelRegions& grid, std::span<const Vec4> regions);

    /// Updates `State` for regions whose completion has changed.
    void Sync(std::span<const Vec4> regions);

    /// Regions per row, number of rows, number of regions; the last two are 0 before `Build`.
    Vec4 Size() const;

    /// Two texels per region: its centre and fifth neighbour, then its first four neighbours.
    const std::shared_ptr<Texture>& Layout() const { return layout; }
    /// One texel per region: its completion and sixth neighbour. A pentagon's sixth neighbour is itself.
    const std::shared_ptr<Texture>& State() const { return state; }

private:
    int count = 0;
    std::shared_ptr<Texture> layout, state;
};
