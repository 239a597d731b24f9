#pragma once
#include "Game.h"

#include "rules/records/VaelPageSnapshot.h"
#include "world/dust/masks/ChunkCells.h"
#include <array>
#include <deque>
#include <functional>
#include <memory>
#include <span>
#include <vector>

class CleanMaskTextures;
struct VaelChunkSnapshot;
namespace engine {
class ShaderValues;
}

/// How much dust is left on one terrain chunk, cell by cell: 255 is untouched, 0 is clean. Cells are kept in
/// pages that exist only where dust was touched. Each page has two layers: the raw one holds what the strokes
/// left, the visible one is smoother and never higher; what is seen, collected and measured is the visible
/// one. Cells only ever lose dust. Belongs to the main thread once its chunk has it.
class VaelCleanMask {
public:
    static constexpr int PagesPerAxis = DustPagesPerAxis;
    static constexpr int PageCells = DustPageCells; ///< from page to page
    static constexpr int PageSize = DustPageSize;   ///< the last row and column are the next pages' first
    static constexpr int PageKeys = PagesPerAxis * PagesPerAxis;

    /// The checksum of a page that doesn't exist.
    static constexpr uint64_t BlankSum = 0xacb188529ffbe101;

    /// Neighbouring cells of one row.
    struct Run {
        int x, y, count;

        /// The share of a cell that this copy stands for: cells on a page's border are painted in each page
        /// that has them, but their dust lies there once.
        float Weight(int index) const {
            return ((x + index) % PageCells == 0 ? 0.5f : 1.0f) * (y % PageCells == 0 ? 0.5f : 1.0f);
        }
    };

    /// What a paint does to the cells. The functions see the same cell the same way whichever page or row
    /// asks.
    struct Brush {
        CellRect cells;
        /// Gets the raw dust of a run of cells and lowers it to what may remain. Behind the last one is room
        /// for 32 more.
        std::function<void(Run run, uint8_t* remaining)> remaining;
        /// Has the last word where dust would go: sees the visible dust and may raise what remains. It may
        /// rely on the visible dust becoming exactly the lower one of both.
        std::function<void(Run run, const uint8_t* visible, uint8_t* remaining)> admit;
        int removal = 255; ///< the most that one cell loses
        bool fades = true; ///< cleaned cells fade from what they showed; otherwise they change at once
    };

    VaelCleanMask();
    ~VaelCleanMask();
    VaelCleanMask(const VaelCleanMask&) = delete;

    /// Lowers raw and visible dust; returns how many cells lost raw dust.
    int Paint(const Brush& brush);
    /// Lowers the visible dust alone; returns how many cells lost some.
    int PaintProcessed(const Brush& brush);

    /// For the paints that follow: the game time at which their cells begin to fade, and how long that takes.
    void PrepareAnimation(double now, float seconds);

    /// The share of dust left at a place of the chunk, 0 to 1 each way: visible, raw, and as shown while
    /// cells fade.
    float Sample(float u, float v) const;
    float SampleRaw(float u, float v) const;
    float SampleVisual(float u, float v, double now) const;

    /// Copies the raw dust of every second cell of a row, from `x` on. They must lie in the chunk.
    void ReadRaw(int x, int y, std::span<uint8_t> out) const;

    /// Whether no dust is left in a part of the chunk. Also false when it leaves the chunk or has over 65,536
    /// cells.
    bool IsAreaClear(const Rect& part) const;
    /// Calls `dirty(x, y)` for each cell that still has dust, until it returns false; returns whether it
    /// never did.
    bool VisitDirty(const Rect& part, const std::function<bool(int x, int y)>& dirty) const;

    int PageCount() const { return pageCount; }
    /// The keys of all pages, rising.
    std::vector<int> Pages() const;

    /// The checksum by which crewmates compare pages, of the raw dust.
    static uint64_t Sum(std::span<const uint8_t> bytes);
    uint64_t PageSum(int key);
    /// None when the page doesn't exist.
    const DustPage* PageRaw(int key) const;
    /// The pages whose raw dust changed since the last call.
    std::vector<int> TakeChangedPages();

    /// All pages as they are now, in the order of their keys. They stay as they are while the mask goes on
    /// changing, and an unchanged page gives the same arrays again.
    std::vector<VaelPageSnapshot> SnapshotPages();
    /// A mask with the pages of a saved chunk. From any thread; throws `InvalidData` for pages that can't be.
    static std::unique_ptr<VaelCleanMask> Restore(const VaelChunkSnapshot& snapshot);

    /// Takes over what saving made smaller: pages marked as compacted, and the loss of pages that it left
    /// out. Only right when nothing was painted since. Returns how many pages changed.
    int Adopt(const VaelChunkSnapshot& snapshot);
    /// Removes the pages that the predicate accepts; returns how many.
    int PruneCompleted(const std::function<bool(int key)>& isCompleted);
    void RemovePage(int key);

    /// The cells whose visible dust changed since the last clearing, and one cell round them.
    bool HasVisualChanges() const { return !changed.Empty(); }
    CellRect ChangedCells() const { return changed.Grown(1); }
    void ClearVisualChanges() { changed = {}; }

    /// Brings the textures up to date with all that changed; to be called after painting.
    void Upload();
    /// Gives a renderer the values from which the ground's shader reads this mask.
    void Bind(ShaderValues& values) const;
    /// Lets go of the textures; the next `Upload` makes them anew.
    void DisposeGpu();

    /// How a cell changes its looks: from the dust it showed when its fade began to what is left. The lowest
    /// byte is that dust, the others are the game time in 256ths of a second; 0: it never faded. Every
    /// cleaned cell writes one, so they are kept small.
    using Fade = uint32_t;
    using FadePage = std::array<Fade, PageSize * PageSize>;
    /// A game time as fades count it. Shaders get it as a float, which holds all of its 24 bits: seconds
    /// since the game began lose their fractions within a day.
    static uint32_t FadeTick(double now);

private:
    struct Page;

    int Apply(const Brush& brush, bool processed);
    int Lower(int px, int py, Run run, const Brush& brush, bool processed);
    void StartFades(Page& page, int index, int count, const uint8_t* target);
    template <class Value> float Blend(float u, float v, Value value) const;
    Page& AddPage(int key);
    void Follow(int key);
    void SettleCalm(double now);

    std::array<std::unique_ptr<Page>, PageKeys> pages;
    int pageCount = 0;
    CellRect changed;
    std::vector<int> lively;                 ///< pages whose textures have to follow: they changed, or fade
    std::vector<int> removed;                ///< since the last upload
    std::deque<std::pair<double, int>> calm; ///< since when which pages are no longer lively
    std::unique_ptr<CleanMaskTextures> textures;
    double animationTime = 0;
    float animationSeconds = 0;
};
