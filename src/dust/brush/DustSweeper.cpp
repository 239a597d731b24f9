#include "dust/brush/DustSweeper.h"

#include "dust/brush/StrokeSpans.h"
#include "dust/brush/ToolBrush.h"
#include "dust/sections/FinishedCells.h"
#include "world/ground/WorldChunk.h"
#include <algorithm>
#include <map>

namespace {

constexpr int Levels = 255;
constexpr float LeastPolish = 0.001f; ///< metres; smaller discs find nothing
/// Cells beyond a stroke and its crumbs to which polishing reaches, since it looks at every second cell.
constexpr int PolishMargin = 6;

/// The row of all footprints of a way together.
CellSpan RowOf(const std::vector<StrokeSpans>& way, int y) {
    CellSpan row;
    for (const StrokeSpans& spans : way) {
        CellSpan part = spans.RowOf(y);
        if (part.Empty()) continue;
        row = row.Empty() ? part : CellSpan{std::min(row.first, part.first), std::max(row.last, part.last)};
    }
    return row;
}

} // namespace

struct DustSweeper::Work {
    const Stroke& stroke;
    const FinishedCells& finished;
    double kilograms = 0;
};

DustSweeper::Result DustSweeper::Sweep(const Stroke& stroke, const FinishedCells& finished) {
    Work work{stroke, finished};
    Result result;
    std::map<int, CellRect> polished;
    float beyond = stroke.edge + 2 * stroke.polishRadius + 0.3f;
    for (const Part& part : stroke.way) {
        Vec3 middle = part.footprint.Middle();
        float reach = part.footprint.Reach();
        for (int id : dust.Near(middle, reach + stroke.edge)) result.cells += Paint(work, id, part);
        for (int id : dust.Near(middle, reach + beyond)) polished[id];
    }
    if (result.cells == 0) return result;

    if (stroke.polishRadius > LeastPolish) {
        for (auto& [id, part] : polished) result.cells += Polish(work, id, part);
        for (auto& [id, part] : polished) result.cells += ShareBorders(work, id, part);
    }
    for (auto& [id, part] : polished) {
        if (dust[id].mask && dust[id].mask->HasVisualChanges()) result.chunks.push_back(id);
    }
    result.kilograms = work.kilograms;
    return result;
}

int DustSweeper::Paint(Work& work, int chunkId, const Part& part) {
    ChunkCells cells = dust.Cells(chunkId);
    ToolBrush tool(cells, part.footprint, work.stroke.edge);
    VaelCleanMask::Brush brush{.cells = tool.Cells()};
    brush.row = [&](int y) { return tool.RowOf(y); };
    brush.remaining = [&](VaelCleanMask::Run run, uint8_t* remaining) { tool.Remaining(run, remaining); };
    brush.removal = std::max(1, int(RoundHalfEven(Clamp01(part.dose) * Levels)));
    return Apply(work, chunkId, brush, false);
}

int DustSweeper::Apply(Work& work, int chunkId, VaelCleanMask::Brush& brush, bool processed) {
    brush.cells = brush.cells.Within(ChunkCells::All);
    if (brush.cells.Empty()) return 0;
    ChunkCells cells = dust.Cells(chunkId);
    brush.fades = dust[chunkId].near;
    brush.admit = [&](VaelCleanMask::Run run, const uint8_t* visible, uint8_t* remaining) {
        Admit(work, chunkId, cells, run, visible, remaining);
    };
    std::unique_ptr<VaelCleanMask>& mask = dust[chunkId].mask;
    auto fresh = mask ? nullptr : std::make_unique<VaelCleanMask>();
    VaelCleanMask& painted = mask ? *mask : *fresh;
    painted.PrepareAnimation(work.stroke.now, fadeSeconds);
    int changed = processed ? painted.PaintProcessed(brush) : painted.Paint(brush);
    if (changed > 0 && fresh) mask = std::move(fresh);
    return changed;
}

void DustSweeper::Admit(Work& work, int chunkId, const ChunkCells& cells, VaelCleanMask::Run run,
                        const uint8_t* visible, uint8_t* remaining) {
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
        if (work.stroke.collected) Weigh(work, tile, {x, run.y, count}, visible + done, remaining + done);
        done += count;
    }
    if (work.stroke.removed && work.kilograms > before) work.stroke.removed(chunkId, run, visible, remaining);
}

void DustSweeper::Weigh(Work& work, const GroundDust::Tile& tile, VaelCleanMask::Run run,
                        const uint8_t* visible, uint8_t* remaining) const {
    int x = run.x % GroundDust::TileCells, y = run.y % GroundDust::TileCells;
    const float* weights = tile.kilograms[y / GroundDust::BlockCells];
    uint32_t bare = tile.bare[y];
    auto levelWeight = [&](int i) {
        bool none = bare >> (x + i) & 1;
        return none ? 0 : weights[(x + i) / GroundDust::BlockCells] / Levels * run.Weight(i);
    };
    double kilograms = 0;
    for (int i = 0; i < run.count; i++)
        kilograms += levelWeight(i) * float(std::max(visible[i] - remaining[i], 0));

    double room = work.stroke.room - work.kilograms;
    if (kilograms > room) {
        // The container gets full within this run: each cell gives as many levels as still fit.
        kilograms = 0;
        for (int i = 0; i < run.count; i++) {
            double level = levelWeight(i);
            int wanted = visible[i] - remaining[i];
            if (wanted <= 0 || level <= 0) continue;
            int taken = int(std::min(double(wanted), std::floor(std::max(room - kilograms, 0.0) / level)));
            remaining[i] = uint8_t(visible[i] - taken);
            kilograms += level * taken;
        }
    }
    work.kilograms += kilograms;
}

/// Polishes what the way touched of a chunk, and says which cells that are.
int DustSweeper::Polish(Work& work, int chunkId, CellRect& part) {
    ChunkCells cells = dust.Cells(chunkId);
    std::vector<StrokeSpans> way;
    for (const Part& piece : work.stroke.way) {
        float reach = work.stroke.edge + piece.footprint.Corner() + 2 * work.stroke.polishRadius;
        way.emplace_back(cells, piece.footprint, reach, PolishMargin);
        part.Add(way.back().Extent());
    }
    part = part.Within(ChunkCells::All);
    if (part.Empty()) return 0;

    // Steps of the image, measured in the middle of the chunk, so that a crumb is one whichever stroke finds
    // it.
    constexpr double Middle = ChunkCells::PerAxis / 2, Far = 32;
    float scale = dust.Radius() / float(Far);
    Vec3 stepX = (cells.Direction(Middle + Far, Middle) - cells.Direction(Middle - Far, Middle)) * scale;
    Vec3 stepY = (cells.Direction(Middle, Middle + Far) - cells.Direction(Middle, Middle - Far)) * scale;
    VaelDustPolish::Disc disc = VaelDustPolish::Kernel(stepX, stepY, work.stroke.polishRadius);

    CellRect image{part.x0 / 2 - disc.haloX, part.y0 / 2 - disc.haloY, (part.x1 + 1) / 2 + disc.haloX,
                   (part.y1 + 1) / 2 + disc.haloY};
    ReadGround(work, chunkId, cells, image);
    polish.Open(disc);

    VaelCleanMask::Brush brush{.cells = part};
    brush.row = [&](int y) { return RowOf(way, y); };
    brush.remaining = [&](VaelCleanMask::Run run, uint8_t* remaining) {
        polish.Polish(run.x, run.y, run.count, remaining);
    };
    return Apply(work, chunkId, brush, true);
}

/// Reads the raw dust of every second cell into the image, beyond the chunk's borders too. Finished regions
/// are clean.
void DustSweeper::ReadGround(const Work& work, int chunkId, const ChunkCells& cells, CellRect image) {
    constexpr int Last = ChunkCells::PerAxis / 2;
    polish.Begin(image.x0, image.y0, image.Width(), image.Height());
    const VaelCleanMask* mask = dust[chunkId].mask.get();
    for (int j = image.y0; j <= image.y1; j++) {
        uint8_t* row = polish.SourceRow(j - image.y0);
        bool inside = j >= 0 && j <= Last;
        int first = inside ? std::max(image.x0, 0) : image.x1 + 1,
            last = inside ? std::min(image.x1, Last) : image.x1;
        if (last >= first) {
            std::span<uint8_t> own(row + (first - image.x0), size_t(last - first + 1));
            if (mask)
                mask->ReadRaw(2 * first, 2 * j, 2, own);
            else
                std::fill(own.begin(), own.end(), uint8_t(Levels));
        }
        for (int i = image.x0; i <= image.x1; i++) {
            if (i < first || i > last)
                row[i - image.x0] = DustByte(dust.RawRemaining(cells.Direction(2 * i, 2 * j)));
        }
        auto clear = [&](CellSpan part) {
            for (int i = (part.first + 1) >> 1; i <= part.last >> 1; i++) row[i - image.x0] = 0;
        };
        work.finished.InRow(cells, 2 * j, {2 * image.x0, 2 * image.x1}, clear);
    }
}

/// Lowers the cells on the chunk's borders to what its neighbours show there, so that no seam is seen.
int DustSweeper::ShareBorders(Work& work, int chunkId, CellRect part) {
    constexpr int Last = ChunkCells::PerAxis;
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
