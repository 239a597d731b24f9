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
/// left; the visible one is smoother and never higher, and is what is seen, collected and measured. Painting
/// only ever removes dust. Saving may reset cells inside finished sections to untouched, since that ground
/// counts as clean anyway. Once a mask belongs to a chunk, only the main thread may use it.
class VaelCleanMask {
public:
    static constexpr int PagesPerAxis = DustPagesPerAxis;
    static constexpr int PageCells = DustPageCells; ///< cells from the start of one page to the next
    static constexpr int PageSize = DustPageSize;   ///< cells along an edge, including the next page's first
    static constexpr int PageKeys = PagesPerAxis * PagesPerAxis;

    /// The checksum of an untouched page, used for pages that don't exist.
    static constexpr uint64_t BlankSum = 0xacb188529ffbe101;

    /// Neighbouring cells of one row.
    struct Run {
        int x, y, count;
        int before = 0; ///< how many cells of the brush come before it; those on borders count in each page

        /// How much the run's cell at `index` counts when dust is weighed. A cell on the border between pages
        /// is painted in each of them, but its dust lies there only once.
        float Weight(int index) const {
            return ((x + index) % PageCells == 0 ? 0.5f : 1.0f) * (y % PageCells == 0 ? 0.5f : 1.0f);
        }
    };

    /// What `Paint` and `PaintProcessed` do to the cells. A cell on a border is painted in each page that has
    /// it, so the functions must give it the same result every time.
    struct Brush {
        CellRect cells;
        /// Gets the raw dust of a run of cells and replaces it by what may remain. May write up to 32 cells
        /// beyond the run.
        std::function<void(Run run, uint8_t* remaining)> remaining;
        /// Called afterwards for the run from the first to the last cell that would lose dust: may raise
        /// `remaining` again, to spare cells. The visible dust then becomes the lower of `visible` and
        /// `remaining`.
        std::function<void(Run run, const uint8_t* visible, uint8_t* remaining)> admit;
        int removal = 255; ///< the most that one cell may lose
        bool fades = true; ///< cleaned cells fade from what they showed; otherwise they change at once
    };

    VaelCleanMask();
    ~VaelCleanMask();
    VaelCleanMask(const VaelCleanMask&) = delete;

    /// Lowers raw and visible dust; returns about how many cells lost raw dust: those on borders count in
    /// each page.
    int Paint(const Brush& brush);
    /// Lowers the visible dust alone; returns about how many cells lost some.
    int PaintProcessed(const Brush& brush);

    /// Sets the game time at which the cells painted next begin to fade, and how many seconds that takes.
    void PrepareAnimation(double now, float seconds);

    /// The share of visible dust left at a place of the chunk: `u` and `v` run from 0 to 1 across it.
    float Sample(float u, float v) const;
    /// The same for the raw dust.
    float SampleRaw(float u, float v) const;
    /// Roughly the share that is drawn at a game time, while cleaned cells fade.
    float SampleVisual(float u, float v, double now) const;

    /// Copies the raw dust of every second cell of row `y`, from column `x` on. All of them must lie in the
    /// chunk.
    void ReadRaw(int x, int y, std::span<uint8_t> out) const;

    /// Whether no visible dust is left in a part of the chunk. Also false if the part reaches beyond the
    /// chunk or has more than 65,536 cells.
    bool IsAreaClear(const Rect& part) const;
    /// Calls `dirty` for each cell with visible dust, until it returns false. Returns whether all calls
    /// returned true.
    bool VisitDirty(const Rect& part, const std::function<bool(int x, int y)>& dirty) const;

    int PageCount() const { return pageCount; }
    /// The keys of all pages, in rising order.
    std::vector<int> Pages() const;

    /// The checksum of raw dust by which crewmates compare pages.
    static uint64_t Sum(std::span<const uint8_t> bytes);
    uint64_t PageSum(int key);
    /// The raw dust of a page; null if the page doesn't exist.
    const DustPage* PageRaw(int key) const;
    /// The pages that lost raw dust since the last call.
    std::vector<int> TakeChangedPages();

    /// Returns all pages as they are now, in the order of their keys. Later changes to the mask don't affect
    /// them, and a page that hasn't changed returns the same arrays again.
    std::vector<VaelPageSnapshot> SnapshotPages();
    /// Creates a mask from a saved chunk, on any thread. Throws `InvalidData` if the pages are invalid.
    static std::unique_ptr<VaelCleanMask> Restore(const VaelChunkSnapshot& snapshot);

    /// Takes over the pages that saving has compacted, and removes those that it left out. Only allowed if
    /// nothing was painted since the snapshot. Returns how many pages changed.
    int Adopt(const VaelChunkSnapshot& snapshot);
    /// Removes the pages that the predicate accepts; returns how many.
    int PruneCompleted(const std::function<bool(int key)>& isCompleted);
    void RemovePage(int key);

    /// Whether painting has changed visible dust since `ClearVisualChanges`.
    bool HasVisualChanges() const { return !changed.Empty(); }
    /// A rectangle round the cells that changed since then, one cell wider on each side.
    CellRect ChangedCells() const { return changed.Grown(1); }
    void ClearVisualChanges() { changed = {}; }

    /// Updates the textures; to be called after painting.
    void Upload();
    /// Gives a renderer the values from which the ground's shader reads this mask.
    void Bind(ShaderValues& values) const;
    /// Frees the textures; the next `Upload` creates new ones.
    void DisposeGpu();

    /// How a cell fades from the dust that it showed to the dust that is left. The lowest byte is the dust
    /// that it showed, the others are the game time at which the fade began, in 256ths of a second. 0 means
    /// no fade. They are kept small, since cleaning writes very many of them.
    using Fade = uint32_t;
    using FadePage = std::array<Fade, PageSize * PageSize>;
    /// Converts a game time to the 24-bit count of 256ths of a second in which fades are timed. A shader gets
    /// it as a float, which holds 24 bits exactly; a time in seconds would lose precision as the game goes
    /// on.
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
    std::vector<int> lively;  ///< pages whose textures must be updated: they changed or are fading
    std::vector<int> removed; ///< pages removed since the last upload
    std::deque<std::pair<double, int>> calm; ///< when each page stopped being lively, and its key
    std::unique_ptr<CleanMaskTextures> textures;
    double animationTime = 0;
    float animationSeconds = 0;
};
