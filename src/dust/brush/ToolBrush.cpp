#include "dust/brush/ToolBrush.h"

#include "dust/brush/StrokeSpans.h"
#include "tools/footprint/VaelToolFootprint.h"
#include <algorithm>

namespace {

struct EdgeCell {
    size_t place; ///< in the brush's bytes
    int x, y;
};

/// Shows cells in the footprint's plane.
class Plane {
public:
    Plane(const ChunkCells& chunk, const VaelToolFootprint& footprint)
        : radius(chunk.Radius()), corner(chunk.CubePoint(0, 0)), column(chunk.CubePoint(1, 0) - corner),
          row(chunk.CubePoint(0, 1) - corner), axisX(footprint.AxisX()), axisY(footprint.AxisY()) {
        x = {Dot(corner, axisX), Dot(column, axisX), Dot(row, axisX)};
        y = {Dot(corner, axisY), Dot(column, axisY), Dot(row, axisY)};
    }

    Vec2 Place(const EdgeCell& cell) const {
        DVec3 onCube = corner + column * double(cell.x) + row * double(cell.y); // on the moon it has length 1
        float scale = radius / std::sqrt(float(Dot(onCube, onCube)));
        return Vec2(float(x.x + x.y * cell.x + x.z * cell.y), float(y.x + y.y * cell.x + y.z * cell.y)) *
               scale;
    }

private:
    float radius;
    DVec3 corner, column, row, axisX, axisY, x, y;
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
        bytes.resize(bytes.size() + size_t(row.last - row.first + 1)); // clean, but for those near the edge
        for (int x = row.first; x <= row.last; x++) {
            if (x == inside.first && !inside.Empty()) x = inside.last + 1;
            if (x <= row.last) edgeCells.push_back({rows.back().first + size_t(x - row.first), x, y});
        }
    }

    constexpr size_t Together = VaelToolFootprint::Together;
    Plane plane(chunk, footprint);
    for (size_t done = 0; done < edgeCells.size(); done += Together) {
        size_t count = std::min(Together, edgeCells.size() - done);
        VaelToolFootprint::Floats x{}, y{};
        for (size_t k = 0; k < count; k++) {
            Vec2 place = plane.Place(edgeCells[done + k]);
            x[k] = place.x, y[k] = place.y;
        }
        auto distances = footprint.SignedDistances(x, y);
        for (size_t k = 0; k < count; k++)
            bytes[edgeCells[done + k].place] = DustByte(Smoothstep(distances[k] / edge));
    }
}

void ToolBrush::Remaining(VaelCleanMask::Run run, uint8_t* remaining) const {
    const Row& row = rows[size_t(run.y - cells.y0)];
    std::copy_n(&bytes[row.first + size_t(run.x - row.span.first)], run.count, remaining);
}
