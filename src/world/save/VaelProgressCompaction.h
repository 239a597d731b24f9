#pragma once
#include "Game.h"
#include "rules/regions/VaelRegionState.h"

#include <span>

class VaelRegions;
struct VaelSettings;
struct VaelChunkSnapshot;

/// Makes a chunk's saved state smaller before it is written: ground well inside finished regions is clean
/// anyway, whatever its pages say. Called on workers.
namespace VaelProgressCompaction {

void Compact(VaelChunkSnapshot& chunk, std::span<const VaelRegionState> states, const VaelRegions& regions,
             const VaelSettings& settings);

} // namespace VaelProgressCompaction
