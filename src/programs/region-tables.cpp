// Makes the region tables that the game ships with: region-tables assets/Vael
// This was done once, and needn't be repeated. Other tables would move the borders of the regions in every
// save.
#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "rules/regions/RegionGridGenerator.h"

int main(int count, char** arguments) {
    if (count != 2) {
        LogError("Usage: region-tables FOLDER");
        return 1;
    }
    // Enough steps for the widths of the finest level's hexagons to differ by only about 2 %. Takes a few
    // minutes.
    constexpr int Iterations = 3000;
    constexpr float Lloyd = 0.2f, Flow = 0.8f, Radius = 2000;
    for (int level = 0; level <= VaelRegionGrid::MaximumLevel; level++) {
        auto topology = VaelRegionGrid::Build(level);
        auto centres = VaelRegionGrid::Generate(topology, Iterations, Lloyd, Flow);
        files::Write(Format("{}/RegionGrid_L{}.bytes", arguments[1], level),
                     VaelRegionGrid::Write(centres, level, Iterations));
        if (level > 0)
            LogInfo("Level {}: {}", level, VaelRegionGrid::Stats(centres, topology.triangles, Radius));
    }
}
