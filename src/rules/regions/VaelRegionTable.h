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
/// completion. Owned by the world.
class VaelRegionTable {
public:
    /// Both textures hold this many regions in a row.
    static constexpr int RegionsPerRow = 1024;

    /// `regions` holds each region's centre and, as w, its completion: −1 while open, else the game time in
    /// seconds at which it was cleaned, or 0 when that was before the world started.
    void Build(const VaelRegions& grid, std::span<const Vec4> regions);

    /// Takes over what changed in the regions' completions.
    void Sync(std::span<const Vec4> regions);

    /// Regions in a row, rows, regions; zeros before `Build`.
    Vec4 Size() const;

    /// Two texels a region: its centre and fifth neighbour, then its first four neighbours.
    const std::shared_ptr<Texture>& Layout() const { return layout; }
    /// One texel a region: its completion and sixth neighbour. A pentagon's sixth neighbour is itself.
    const std::shared_ptr<Texture>& State() const { return state; }

private:
    int count = 0;
    std::shared_ptr<Texture> layout, state;
};
