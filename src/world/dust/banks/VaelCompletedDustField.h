#pragma once
#include "Game.h"

#include "rules/places/ChunkGrid.h"
#include "rules/regions/VaelRegionState.h"
#include "world/dust/banks/DustPageMap.h"
#include <map>
#include <memory>
#include <vector>

class VaelRegions;

/// The dust of one chunk as its finished regions leave it: none inside them, all of it outside, with an edge
/// one mask cell wide. The dust banks are built from the lower of this field and the clean mask. Each field
/// is made for one job on a worker.
class VaelCompletedDustField {
public:
    /// The state of each region; never changed once workers have it.
    using States = std::shared_ptr<const std::vector<VaelRegionState>>;

    VaelCompletedDustField(std::shared_ptr<const VaelRegions> regions, States states, ChunkAddress chunk,
                           ChunkGrid grid)
        : regions(std::move(regions)), states(std::move(states)), chunk(chunk), grid(grid) {}

    /// A page without any dust. It is always the same array, so it can be recognised by its pointer.
    static const DustPageRef& ClearPage();

    /// The field on one page; null if no finished region reaches it.
    DustPageRef Page(int key) const;

    /// Whether all four corners of the page lie in one finished region.
    bool WhollyCompleted(int key) const;

    /// Keeps the pages that `Compose` has made for a chunk, for its next call.
    class Cache {
    public:
        /// Returns the active pages and the eight round each, with the lower dust of `pages` and `field`.
        /// Untouched ones are left out.
        std::vector<VaelPageSnapshot> Compose(const DustPageMap& pages, const DustPageSet& active,
                                              const VaelCompletedDustField& field);

    private:
        struct Entry {
            DustPageRef clip, source, combined;
        };
        States states;
        std::map<int, Entry> entries;
    };

private:
    /// One of a region's borders. `At` returns how many cells inside it a page's cell lies; negative outside.
    struct Plane {
        double a, b, c;
        double At(int x, int y) const { return a * x + b * y + c; }
    };
    std::vector<int> FinishedRegionsNear(int key) const;
    std::vector<Plane> BordersOf(int region, int key) const;

    std::shared_ptr<const VaelRegions> regions;
    States states;
    ChunkAddress chunk;
    ChunkGrid grid;
};
