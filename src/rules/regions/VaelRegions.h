#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

/// The regions into which the moon's surface is divided: hexagonal cells about 25 m across, and twelve
/// pentagons. A region's id is its index here; ids are saved, sent and drawn, so their order never changes. A
/// finished grid is never changed either: any thread may read it.
class VaelRegions {
public:
    /// Cells of the lookup table along one edge of a cube face.
    static constexpr int LookupSize = 512;

    /// How often the icosahedron is subdivided, 0 to 7, for regions about `diameter` metres across.
    static int LevelFor(float radius, float diameter);

    /// Builds the grid of a moon, with all cores. `evenCentres` are the centres of the level's region table;
    /// without them the cells are those of the plain icosahedron, as in the oldest saves.
    VaelRegions(float radius, float diameter, std::vector<Vec3> evenCentres);

    /// Starts building the grid that all worlds of these settings share, unless it is there or on its way.
    /// This and the next three are for the main thread.
    static void Prepare(float radius, float diameter);
    /// Whether `For` would answer at once.
    static bool IsPrepared(float radius, float diameter);
    /// The shared grid; waits for it if need be, and throws what went wrong with it. The next start of the
    /// game will prepare the same one.
    static std::shared_ptr<const VaelRegions> For(float radius, float diameter);
    /// Prepares the grid that was used last, before anybody has chosen a world.
    static void PrepareLast();

    /// The region that a direction from the moon's centre points to.
    int Find(Vec3 direction) const;

    /// The same for a unit direction when a region close to it is known already; the closer, the faster.
    int Nearest(Vec3 direction, int hint) const;

    /// The directions of a cell's five or six corners, in order round it.
    std::vector<Vec3> Corners(int id) const;

    int Count() const { return int(centres.size()); }
    int Level() const { return level; }
    /// Whether the cells were evened out by a region table. Saves remember it, since the borders differ.
    bool Even() const { return even; }
    /// The mean corner-to-corner width of a cell in metres.
    float ActualDiameter() const { return actualDiameter; }

    /// The unit direction of each region's centre.
    std::span<const Vec3> Centers() const { return centres; }

    int NeighbourCount(int id) const { return counts[id]; }
    int Neighbour(int id, int index) const { return neighbours[id * 6 + index]; }

    /// A region close to each point of a grid over the cube's six faces: face, then row, then column.
    std::span<const int32_t> Lookup() const { return lookup; }

private:
    void Link(std::span<const std::array<int, 3>> triangles);
    void MeasureSpacing(std::span<const std::array<int, 3>> triangles);
    void FillLookup();

    int level = 0;
    bool even = false;
    float actualDiameter = 0;
    double certain = 1; ///< squared cosine of the angle round any centre within which no other is nearer
    std::vector<Vec3> centres;
    std::vector<int32_t> neighbours; ///< six a region
    std::vector<uint8_t> counts;
    std::vector<int32_t> lookup;
};
