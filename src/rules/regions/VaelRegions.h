#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

/// The regions into which the moon's surface is divided: hexagonal cells about 22 m across, and twelve
/// pentagons. A region's id is its index here. Ids are saved, sent and used by shaders, so their order never
/// changes. A finished grid is never changed either, so any thread may read it.
class VaelRegions {
public:
    /// Cells of the lookup table along one edge of a cube face.
    static constexpr int LookupSize = 512;

    /// How often the icosahedron is subdivided, 0 to 7, for regions about `diameter` metres across.
    static int LevelFor(float radius, float diameter);

    /// Builds the grid of a moon. `evenCentres` are the centres of the level's region table; without them the
    /// cells are those of a plain subdivided icosahedron, as in the oldest saves.
    VaelRegions(float radius, float diameter, std::vector<Vec3> evenCentres);

    /// Starts building the grid that all worlds with these settings share, unless it exists or is being
    /// built. Main thread only, like the next three functions.
    static void Prepare(float radius, float diameter);
    /// Whether the shared grid has been built, or building it has failed.
    static bool IsPrepared(float radius, float diameter);
    /// Returns the shared grid. Waits until it is built, and throws the error if that failed. Also notes the
    /// settings for `PrepareLast`.
    static std::shared_ptr<const VaelRegions> For(float radius, float diameter);
    /// Prepares the grid that was used last, or the default moon's if there was none, so that it is ready by
    /// the time the player has chosen a world.
    static void PrepareLast();

    /// The region that a direction from the moon's centre points to.
    int Find(Vec3 direction) const;

    /// The same, if the caller knows a region nearby: the closer that is, the faster.
    int Nearest(Vec3 direction, int hint) const;

    /// The directions of a cell's five or six corners, in order round it.
    std::vector<Vec3> Corners(int id) const;

    int Count() const { return int(centres.size()); }
    int Level() const { return level; }
    /// Whether the centres come from a region table. Saves store this, since it changes the borders.
    bool Even() const { return even; }
    /// The mean corner-to-corner width of a cell in metres.
    float ActualDiameter() const { return actualDiameter; }

    /// The unit direction from the moon's centre to the centre of each region.
    std::span<const Vec3> Centers() const { return centres; }

    int NeighbourCount(int id) const { return counts[id]; }
    int Neighbour(int id, int index) const { return neighbours[id * 6 + index]; }

    /// For each cell of a grid over the cube's six faces, the region at the cell's middle: by face, then row,
    /// then column.
    std::span<const int32_t> Lookup() const { return lookup; }

private:
    void Link(std::span<const std::array<int, 3>> triangles);
    void MeasureSpacing(std::span<const std::array<int, 3>> triangles);
    void FillLookup();

    int level = 0;
    bool even = false;
    float actualDiameter = 0;
    /// Squared cosine of an angle: a direction that is closer than this to a region's centre lies in that
    /// region.
    double certain = 1;
    std::vector<Vec3> centres;
    std::vector<int32_t> neighbours; ///< six per region; a pentagon leaves the last unused
    std::vector<uint8_t> counts;
    std::vector<int32_t> lookup;
};
