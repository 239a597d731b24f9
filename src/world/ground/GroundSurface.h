#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "rules/regions/VaelRegionState.h"
#include "rules/regions/VaelRegionTable.h"
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace engine {
class Material;
class Texture;
} // namespace engine
class VaelRegions;
struct VaelSettings;

/// The material of the whole ground, with the tables in which its shader finds the regions. Owned by the
/// ground.
class GroundSurface {
public:
    static constexpr std::string_view MaterialPath = "Vael/Ground";

    /// May be called from any thread. Throws when the ground's material is missing.
    GroundSurface(const VaelSettings& settings, const VaelRegions& regions,
                  std::span<const VaelRegionState> states);

    const std::shared_ptr<Material>& GetMaterial() const { return material; }

    /// Marks a region as finished. From the next `Show` on, its dust vanishes in a wave, unless there was
    /// nothing to clean.
    void CompleteRegion(int region, bool nothingToClean);
    void OpenRegion(int region); ///< for a region that wasn't finished after all
    void Show();
    /// The game time at which a region was finished; −1 while it is open. 0 if that was before the world
    /// started, or if there was nothing to clean.
    float CompletionTime(int region) const { return regionGpu[size_t(region)].w; }

private:
    void ShowRegions(const VaelRegions& regions, std::span<const VaelRegionState> states);
    void TellWhetherAnyIsDone();

    std::shared_ptr<Material> material;
    std::vector<Vec4> regionGpu; ///< each region's centre, and its completion time as w
    VaelRegionTable regionTable;
    int finished = 0;
    bool old = false; ///< the shader doesn't have all changes yet
};
