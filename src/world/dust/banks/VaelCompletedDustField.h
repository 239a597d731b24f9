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
/// one mask cell wide. The dust banks see the lower of this field and the clean mask. Made for one job on a
/// worker.
class VaelCompletedDustField {
public:
    /// One a region, never changed once workers have them.
    using States = std::shared_ptr<const std::vector<VaelRegionState>>;

    VaelCompletedDustField(std::shared_ptr<const VaelRegions> regions, States states, ChunkAddress chunk,
                           ChunkGrid grid)
        : regions(std::move(regions)), states(std::move(states)), chunk(chunk), grid(grid) {}

    /// The page without any dust; always this one array, so that nobody has to look inside.
    static const DustPageRef& ClearPage();

    /// The field on one page; none where no finished region reaches.
    DustPageRef Page(int key) const;

    /// Whether all four corners of the page lie in one finished region.
    bool WhollyCompleted(int key) const;

    /// What was made of each page, kept until the regions' states change. One a chunk.
    class Cache {
    public:
        /// The pages that the banks of the active pages need, each lowered to the field.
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
    /// The signed distance in cells from the border between two regions, for the cell (x, y) of a page.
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
