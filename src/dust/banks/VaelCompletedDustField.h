#pragma once
#include "Game.h"

#include "dust/masks/VaelPageSnapshot.h"
#include "world/regions/VaelRegionState.h"
#include <bitset>
#include <map>
#include <memory>
#include <span>
#include <vector>

class VaelRegions;

/// Some of a chunk's pages, by their keys.
using DustPageSet = std::bitset<64 * 64>;

/// The dust of one chunk as its finished regions leave it: none inside them, all of it outside, with an edge
/// one mask cell wide. The dust banks see the lower of this field and the clean mask. Made for one job on a
/// worker.
class VaelCompletedDustField {
public:
    using States = std::shared_ptr<const std::vector<VaelRegionState>>;
    using PageData = std::shared_ptr<const DustPage>;

    /// The page without any dust; always this one array, so that it is recognised without looking inside.
    static const PageData& ClearPage();
    static bool IsClearPage(const PageData& page) { return page == ClearPage(); }

    /// `cx` and `cy` are the chunk's column and row on its cube face, `chunks` the number along the face's
    /// edge.
    VaelCompletedDustField(std::shared_ptr<const VaelRegions> regions, States states, int face, int cx,
                           int cy, int chunks);

    /// The field on one page; none where no finished region reaches.
    PageData Page(int key) const;

    /// Whether all four corners of the page lie in one finished region.
    bool WhollyCompleted(int key) const;

    /// What was made of each page, kept until the regions' states change. One a chunk.
    class Cache {
    public:
        /// The pages that the banks of the active pages need, each lowered to the field.
        std::vector<VaelPageSnapshot> Compose(std::span<const VaelPageSnapshot> pages,
                                              const DustPageSet& active, const VaelCompletedDustField& field);
        void Clear();

    private:
        struct Entry {
            PageData clip, source, combined;
        };
        States states;
        std::map<int, Entry> entries;
    };

private:
    std::shared_ptr<const VaelRegions> regions;
    States states;
    int face, cx, cy, chunks;
};
