#include "dust/brush/ToolBrush.h"

#include "dust/brush/StrokeSpans.h"
#include "tools/footprint/VaelToolFootprint.h"
#include <algorithm>

namespace {

/// A cell near the footprint's edge, seen in the footprint's plane.
struct EdgeCell {
    size_t place;        ///< in the brush's bytes
    float x, y, squared; ///< of its point on the cube, which has length 1 on the moon
};

/// Shows the cells of a row in the footprint's plane.
class RowInPlane {
public:
    RowInPlane(const ChunkCells& chunk, const VaelToolFootprint& footprint, int firstX, int y)
        : first(firstX) {
        DVec3 start = chunk.CubePoint(first, y), step = chunk.CubePoint(first + 1, y) - start;
        DVec3 axisX(footprint.AxisX()), axisY(footprint.AxisY());
        startX = float(Dot(start, axisX)), startY = float(Dot(start, axisY));
        stepX = float(Dot(step, axisX)), stepY = float(Dot(step, axisY));
        squared = float(Dot(start, start)), slope = float(2 * Dot(start, step)),
        bend = float(Dot(step, step));
    }
    EdgeCell At(size_t place, int x) const {
        float i = float(x - first);
        return {place, startX + i * stepX, startY + i * stepY, squared + i * (slope + i * bend)};
    }

private:
    int first;
    float startX, startY, stepX, stepY, squared, slope, bend;
};

} // namespace

ToolBrush::ToolBrush(const ChunkCells& chunk, const VaelToolFootprint& footprint, float edge) {
    StrokeSpans spans(chunk, footprint, edge + footprint.Corner(), 0);
    cells = spans.Extent().Within(ChunkCells::All);
    if (cells.Empty()) return;
    rows.reserve(size_t(cells.Height()));
    bytes.reserve(size_t(cells.Width()) * size_t(cells.Height()));
    std::vector<EdgeCell> edgeCells;
    for (int y = cells.y0; y <= cells.y1; y++) {
        CellSpan row = spans.RowOf(y), inside = spans.InsideOf(y);
        row = {std::max(row.first, cells.x0), std::min(row.last, cells.x1)};
        rows.push_back({row, bytes.size()});
        if (row.Empty()) continue;
        if (inside.Empty()) inside = {row.last + 1, row.last};
        size_t first = bytes.size();
        bytes.resize(first + size_t(row.last - row.first + 1)); // clean, but for those near the edge
        RowInPlane plane(chunk, footprint, row.first, y);
        auto add = [&](int from, int to) {
            for (int x = from; x <= to; x++) edgeCells.push_back(plane.At(first + size_t(x - row.first), x));
        };
        add(row.first, std::min(inside.first - 1, row.last));
        add(std::max(inside.last + 1, row.first), row.last);
    }

    constexpr size_t Together = VaelToolFootprint::Together;
    size_t count = edgeCells.size();
    edgeCells.resize((count + Together - 1) / Together * Together, EdgeCell{0, 0, 0, 1});
    for (size_t done = 0; done < count; done += Together) {
        const EdgeCell* cell = &edgeCells[done];
        VaelToolFootprint::Floats x, y;
        for (size_t k = 0; k < Together; k++) {
            float scale = chunk.Radius() / std::sqrt(cell[k].squared);
            x[k] = cell[k].x * scale;
            y[k] = cell[k].y * scale;
        }
        auto distances = footprint.SignedDistances(x, y);
        std::array<uint8_t, Together> remaining;
        for (size_t k = 0; k < Together; k++) remaining[k] = DustByte(Smoothstep(distances[k] / edge));
        for (size_t k = 0; k < std::min(Together, count - done); k++) bytes[cell[k].place] = remaining[k];
    }
}

void ToolBrush::Remaining(VaelCleanMask::Run run, uint8_t* remaining) const {
    const Row& row = rows[size_t(run.y - cells.y0)];
    std::copy_n(&bytes[row.first + size_t(run.x - row.span.first)], run.count, remaining);
}
