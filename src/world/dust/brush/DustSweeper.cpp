#include "world/dust/brush/DustSweeper.h"
#include "engine/core/Profiler.h"
#include "services/dev/VaelMarkers.h"
#include "world/dust/brush/ToolBrush.h"
#include "world/dust/sections/FinishedCells.h"
#include "world/ground/WorldChunk.h"
#include <algorithm>
#include <map>

namespace {

constexpr int Levels = 255;
constexpr float LeastPolish = 0.001f; ///< metres; with a smaller radius, the ground isn't polished
// For `StrokeEnd`: how far apart the numbers of the first cells of two chunks or two parts are. Cells that
// are polished come after those of all parts.
constexpr int64_t CellsOfChunk = int64_t(1) << 32, CellsOfPart = int64_t(1) << 48,
                  FirstPolished = CellsOfPart << 14;

/// Returns the cells of chunk `in` that cover the same ground as a part of chunk `from`.
CellRect Seen(const ChunkCells& from, const CellRect& part, const ChunkCells& in) {
    CellRect seen;
    for (int x : {part.x0, part.x1}) {
        for (int y : {part.y0, part.y1}) {
            DVec2 place = in.Place(from.Direction(x, y));
            seen.Add(
                {FloorToInt(place.x), FloorToInt(place.y), FloorToInt(place.x) + 1, FloorToInt(place.y) + 1});
        }
    }
    return seen;
}

} // namespace

struct DustSweeper::Work {
    const Stroke& stroke;
    const FinishedCells& finished;
    double kilograms = 0;
    CellRect swept; ///< round the cells that may have lost dust, in the chunk that is being painted
    StrokeEnd end = stroke.end;
    int64_t firstCell = 0; ///< for `end`: the number of the first cell of what is being painted
};

DustSweeper::Result DustSweeper::Sweep(const Stroke& stroke, const FinishedCells& finished) {
    Work work{stroke, finished};
    Result result;
    std::map<int, Cells> swept;
    float beyond = 2 * stroke.polishRadius + 0.3f;
    int64_t number = 0;
    for (const Part& part : stroke.way) {
        Vec3 middle = part.footprint.Middle();
        float reach = part.footprint.Reach() + stroke.edge;
        work.firstCell = number++ * CellsOfPart;
        for (int id : dust.Near(middle, reach)) {
            work.swept = {};
            result.cells += Paint(work, id, part);
            if (work.swept.Empty()) continue;
            for (int near : dust.Near(middle, reach + beyond))
                swept[near].push_back(near == id ? work.swept
                                                 : Seen(dust.Cells(id), work.swept, dust.Cells(near)));
        }
    }
    if (stroke.page.dust) {
        int changed = PaintPage(work);
        result.cells += changed;
        if (changed > 0) swept[stroke.page.chunk].push_back(work.swept);
    }
    work.firstCell = FirstPolished;
    if (stroke.polishRadius > LeastPolish) {
        for (auto& [id, parts] : swept) result.cells += Polish(work, id, parts);
        for (auto& [id, parts] : swept) result.cells += ShareBorders(work, id, parts);
    }
    for (auto& [id, parts] : swept) {
        if (dust[id].cleaning.mask && dust[id].cleaning.mask->HasVisualChanges()) result.chunks.push_back(id);
    }
    result.kilograms = work.kilograms;
    result.end = work.end;
    return result;
}

int DustSweeper::Paint(Work& work, int chunkId, const Part& part) {
    ProfileScope scope(VaelMarkers::CleanPaint);
    ToolBrush tool(dust.Cells(chunkId), part.footprint, work.stroke.edge);
    VaelCleanMask::Brush brush{.cells = tool.Cells()};
    brush.remaining = [&](VaelCleanMask::Run run, uint8_t* remaining) { tool.Lower(run, remaining); };
    brush.removal = std::max(1, int(RoundHalfEven(Clamp01(part.dose) * Levels)));
    return Apply(work, chunkId, brush, false);
}

int DustSweeper::PaintPage(Work& work) {
    constexpr int Cells = VaelCleanMask::PageCells, Size = VaelCleanMask::PageSize;
    const Stroke::Page& page = work.stroke.page;
    int left = page.key % VaelCleanMask::PagesPerAxis * Cells,
        bottom = page.key / VaelCleanMask::PagesPerAxis * Cells;
    VaelCleanMask::Brush brush{.cells = {left, bottom, left + Cells, bottom + Cells}};
    brush.remaining = [&](VaelCleanMask::Run run, uint8_t* remaining) {
        const uint8_t* theirs = page.dust + (run.y - bottom) * Size + run.x - left;
        for (int i = 0; i < run.count; i++) remaining[i] = std::min(remaining[i], theirs[i]);
    };
    return Apply(work, page.chunk, brush, false);
}

int DustSweeper::Apply(Work& work, int chunkId, VaelCleanMask::Brush& brush, bool processed) {
    brush.cells = brush.cells.Within(ChunkCells::All);
    if (brush.cells.Empty()) return 0;
    ChunkCells cells = dust.Cells(chunkId);
    brush.fades = dust[chunkId].near;
    brush.admit = [&](VaelCleanMask::Run run, const uint8_t* visible, uint8_t* remaining) {
        Admit(work, chunkId, cells, run, visible, remaining);
    };
    std::unique_ptr<VaelCleanMask>& mask = dust[chunkId].cleaning.mask;
    auto fresh = mask ? nullptr : std::make_unique<VaelCleanMask>();
    VaelCleanMask& painted = mask ? *mask : *fresh;
    painted.PrepareAnimation(work.stroke.now, fadeSeconds);
    int changed = processed ? painted.PaintProcessed(brush) : painted.Paint(brush);
    if (changed > 0 && fresh) mask = std::move(fresh);
    work.firstCell += CellsOfChunk;
    return changed;
}

void DustSweeper::Admit(Work& work, int chunkId, const ChunkCells& cells, VaelCleanMask::Run run,
                        const uint8_t* visible, uint8_t* remaining) {
    work.swept.Add({run.x, run.y, run.x + run.count - 1, run.y});
    auto keep = [&](CellSpan part) {
        std::fill(remaining + (part.first - run.x), remaining + (part.last - run.x + 1), uint8_t(Levels));
    };
    work.finished.InRow(cells, run.y, {run.x, run.x + run.count - 1}, keep);

    double before = work.kilograms;
    for (int done = 0; done < run.count;) {
        int x = run.x + done,
            count = std::min(run.count - done, GroundDust::TileCells - x % GroundDust::TileCells);
        const GroundDust::Tile& tile = ground.TileAt(cells, chunkId, x, run.y);
        if (!tile.open) {
            uint32_t fixed = tile.fixed[run.y % GroundDust::TileCells] >> x % GroundDust::TileCells;
            for (int i = 0; i < count; i++) {
                if (fixed >> i & 1) remaining[done + i] = Levels;
            }
        }
        VaelCleanMask::Run part{x, run.y, count, run.before + done};
        if (work.end) SpareAfterEnd(work, part, remaining + done);
        if (work.stroke.collected) Weigh(work, tile, part, visible + done, remaining + done);
        done += count;
    }
    if (work.stroke.removed && work.kilograms > before) work.stroke.removed(chunkId, run, visible, remaining);
}

void DustSweeper::Weigh(Work& work, const GroundDust::Tile& tile, VaelCleanMask::Run run,
                        const uint8_t* visible, uint8_t* remaining) const {
    constexpr int Block = GroundDust::BlockCells;
    int x = run.x % GroundDust::TileCells, y = run.y % GroundDust::TileCells;
    const float* weights = tile.kilograms[y / Block];
    uint8_t gone[GroundDust::TileCells] = {};
    for (int i = 0; i < run.count; i++) gone[x + i] = uint8_t(std::max(visible[i] - remaining[i], 0));
    for (int i = x; tile.bare[y] != 0 && i < x + run.count; i++)
        gone[i] = tile.bare[y] >> i & 1 ? 0 : gone[i];

    // Cells on a page's border lie in two pages, those at its corners in four, and each copy counts for its
    // share of their dust.
    float share = run.y % VaelCleanMask::PageCells == 0 ? 0.5f : 1;
    double kilograms = 0;
    if (run.x % VaelCleanMask::PageCells == 0) kilograms -= weights[0] * gone[0] / 2.0f;
    for (int first = 0; first < GroundDust::TileCells; first += Block) {
        int levels = 0;
        for (int i = 0; i < Block; i++) levels += gone[first + i];
        kilograms += weights[first / Block] * float(levels);
    }
    kilograms *= share / Levels;

    double room = work.stroke.room - work.kilograms;
    if (kilograms > room) {
        // The container gets full within this run: the last cell gives as many levels as still fit.
        kilograms = 0;
        for (int i = 0; i < run.count && !work.end; i++) {
            double level = weights[(x + i) / Block] / Levels * run.Weight(i);
            int wanted = gone[x + i];
            if (wanted == 0 || level <= 0) continue;
            int taken = int(std::min(double(wanted), std::floor(std::max(room - kilograms, 0.0) / level)));
            remaining[i] = uint8_t(visible[i] - taken);
            kilograms += level * taken;
            if (taken < wanted) work.end = {work.firstCell + run.before + i, remaining[i]};
        }
        SpareAfterEnd(work, run, remaining);
    }
    work.kilograms += kilograms;
}

/// Leaves the dust on the cells of a run that come after the one where the container got full.
void DustSweeper::SpareAfterEnd(const Work& work, VaelCleanMask::Run run, uint8_t* remaining) {
    int64_t last = work.end.cell - work.firstCell - run.before;
    if (last >= run.count) return;
    if (last >= 0) remaining[last] = std::max(remaining[last], work.end.dust);
    std::fill(remaining + std::max<int64_t>(last + 1, 0), remaining + run.count, uint8_t(Levels));
}

/// Polishes a chunk round the parts of it that were swept, and extends `parts` to all cells that may have
/// changed.
int DustSweeper::Polish(Work& work, int chunkId, Cells& parts) {
    ProfileScope scope(VaelMarkers::CleanPolish);
    ChunkCells cells = dust.Cells(chunkId);
    // The steps on the ground, in metres, between neighbouring cells of the image, which has every second
    // cell of the mask. They are always measured in the middle of the chunk, so that every stroke finds the
    // same crumbs.
    constexpr double Middle = ChunkCells::PerAxis / 2, Far = 32;
    float scale = dust.Radius() / float(Far);
    Vec3 stepX = (cells.Direction(Middle + Far, Middle) - cells.Direction(Middle - Far, Middle)) * scale;
    Vec3 stepY = (cells.Direction(Middle, Middle + Far) - cells.Direction(Middle, Middle - Far)) * scale;
    VaelDustPolish::Disc disc = VaelDustPolish::Kernel(stepX, stepY, work.stroke.polishRadius);

    CellRect all;
    for (CellRect& part : parts) {
        part = CellRect{part.x0 - 2 * disc.haloX, part.y0 - 2 * disc.haloY, part.x1 + 2 * disc.haloX,
                        part.y1 + 2 * disc.haloY}
                   .Within(ChunkCells::All);
        all.Add(part);
    }
    if (all.Empty()) return 0;

    CellRect image{all.x0 / 2 - disc.haloX, all.y0 / 2 - disc.haloY, (all.x1 + 1) / 2 + disc.haloX,
                   (all.y1 + 1) / 2 + disc.haloY};
    ReadGround(work, chunkId, cells, image);
    ProfileScope step(VaelMarkers::PolishFilter);
    polish.Open(disc);
    step.Next(VaelMarkers::PolishPaint);

    VaelCleanMask::Brush brush{.cells = all};
    brush.remaining = [&](VaelCleanMask::Run run, uint8_t* remaining) {
        polish.Polish(run.x, run.y, run.count, remaining);
        // Other tools may have left crumbs between the parts, which this one must not take.
        CellRect row{run.x, run.y, run.x + run.count - 1, run.y};
        if (std::any_of(parts.begin(), parts.end(),
                        [&](const CellRect& part) { return row.Within(part) == row; }))
            return;
        uint8_t apart[VaelCleanMask::PageSize];
        std::fill_n(apart, run.count, uint8_t(Levels));
        for (const CellRect& part : parts) {
            CellRect covered = row.Within(part);
            if (!covered.Empty())
                std::fill(apart + (covered.x0 - run.x), apart + (covered.x1 + 1 - run.x), uint8_t(0));
        }
        for (int i = 0; i < run.count; i++) remaining[i] = std::max(remaining[i], apart[i]);
    };
    return Apply(work, chunkId, brush, true);
}

/// Reads the raw dust of every second cell into the image, even beyond the chunk's borders. Finished regions
/// count as clean.
void DustSweeper::ReadGround(const Work& work, int chunkId, const ChunkCells& cells, CellRect image) {
    ProfileScope scope(VaelMarkers::PolishGather);
    constexpr int Last = ChunkCells::PerAxis / 2;
    polish.Begin(image.x0, image.y0, image.Width(), image.Height());
    const VaelCleanMask* mask = dust[chunkId].cleaning.mask.get();
    for (int j = image.y0; j <= image.y1; j++) {
        uint8_t* row = polish.SourceRow(j - image.y0);
        bool inside = j >= 0 && j <= Last;
        int first = inside ? std::max(image.x0, 0) : image.x1 + 1, last = std::min(image.x1, Last);
        if (last >= first) {
            std::span<uint8_t> own(row + (first - image.x0), size_t(last - first + 1));
            if (mask)
                mask->ReadRaw(2 * first, 2 * j, own);
            else
                std::fill(own.begin(), own.end(), uint8_t(Levels));
        }
        auto ask = [&](int from, int to) {
            for (int i = from; i <= to; i++)
                row[i - image.x0] = DustByte(dust.RawRemaining(cells.Direction(2 * i, 2 * j)));
        };
        ask(image.x0, first - 1);
        ask(std::max(first, last + 1), image.x1);
        auto clear = [&](CellSpan part) {
            for (int i = (part.first + 1) >> 1; i <= part.last >> 1; i++) row[i - image.x0] = 0;
        };
        work.finished.InRow(cells, 2 * j, {2 * image.x0, 2 * image.x1}, clear);
    }
}

/// Lowers the cells on the chunk's borders to what its neighbours show there, so that no seam is seen.
int DustSweeper::ShareBorders(Work& work, int chunkId, const Cells& parts) {
    ProfileScope scope(VaelMarkers::PolishEdges);
    constexpr int Last = ChunkCells::PerAxis;
    CellRect part;
    for (const CellRect& swept : parts) part.Add(swept);
    ChunkCells cells = dust.Cells(chunkId);
    int changed = 0;
    for (CellRect line : {CellRect{0, part.y0, 0, part.y1}, CellRect{Last, part.y0, Last, part.y1},
                          CellRect{part.x0, 0, part.x1, 0}, CellRect{part.x0, Last, part.x1, Last}}) {
        VaelCleanMask::Brush brush{.cells = line.Within(part)};
        brush.remaining = [&](VaelCleanMask::Run run, uint8_t* remaining) {
            for (int i = 0; i < run.count; i++)
                remaining[i] = DustByte(dust.SharedRemaining(cells.Direction(run.x + i, run.y)));
        };
        changed += Apply(work, chunkId, brush, true);
    }
    return changed;
}
