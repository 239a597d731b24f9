#pragma once
#include "Game.h"

#include "engine/graphics/MeshData.h"
#include "world/dust/banks/VaelCompletedDustField.h"
#include <array>
#include <map>
#include <span>
#include <utility>
#include <vector>

/// Builds the rounded edges of lying dust: where cleaned ground meets dust, a small bank leads from the
/// dust's top down to the bare ground. One mesh for each page of a chunk's clean mask. For workers.
namespace VaelDustBankGeometry {

/// The chunk's ground with all its dust.
struct Ground {
    /// (cells + 1)² points on top of the dust, row by row, in the space of the chunk's mesh.
    std::span<const Vec3> positions, normals;
    std::span<const Vec4> colours; ///< alpha is the thickness of the dust in metres
    int cells = 48;                ///< along one edge of the chunk
    ChunkAddress chunk;
    ChunkGrid grid;
    float roundness = 0.035f; ///< how far a bank reaches onto the cleaned ground, at most; metres
};

/// Each vertex has: in `uvs`, a place in the dust by the edge, 0 to 1 across the chunk; in `uvs2`, the edge's
/// place in pictures of the whole moon (see `VaelSurfaceUV`); in `colours`, the ground's colour there.
using Result = MeshData;

/// What changed since the last update of a chunk.
struct Batch {
    std::vector<std::pair<int, Result>> updates; ///< pages with a new mesh, never an empty one
    std::vector<int> removed;                    ///< pages whose mesh goes away
};

/// What the banks of one chunk were built from. The bank of an active page is built again only if the page or
/// one of the eight round it has become a different array. Used by one job at a time.
struct Cache {
    struct Entry {
        std::array<DustPageRef, 9> block; ///< the page in the middle of its neighbours
        bool hasBank = false;
    };
    std::map<int, Entry> entries;
    VaelCompletedDustField::Cache completed;
};

/// Brings the banks of the `active` pages, those close to observers, up to date, and removes all others.
/// `field` is null while no region is finished.
Batch UpdatePages(std::span<const VaelPageSnapshot> pages, const Ground& ground, Cache& cache,
                  const DustPageSet& active, const VaelCompletedDustField* field);

/// Builds the bank of one page. The other pages are needed for the dust beyond its border.
Result Extract(const DustPageMap& pages, const Ground& ground, int key);

/// The banks of all pages in one mesh.
Result Build(std::span<const VaelPageSnapshot> pages, const Ground& ground);

} // namespace VaelDustBankGeometry
