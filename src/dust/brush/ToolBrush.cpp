#include "dust/brush/ToolBrush.h"

#include "tools/footprint/VaelToolFootprint.h"
#include <algorithm>

namespace {

constexpr double Seam = 0.001; ///< metres by which neighbouring sides overlap, so that no cell falls between them
constexpr double Endless = 1e9;

} // namespace

ToolBrush::ToolBrush(const ChunkCells& chunk, const VaelToolFootprint& footprint, float edge)
    : edge(edge), corner(footprint.Corner()) {
    DVec3 origin(footprint.Middle());
    DVec2 middle = chunk.Place(footprint.Middle());
    DVec3 onCube = chunk.CubePoint(middle.x, middle.y);
    double depth = Length(onCube);
    DVec3 start = chunk.CubePoint(0, 0), column = chunk.CubePoint(1, 0) - start,
          row = chunk.CubePoint(0, 1) - start;
    auto metres = [&](Vec2 from, Vec2 towards) {
        DVec3 along = footprint.AxisX() * towards.x + footprint.AxisY() * towards.y;
        along = (along * double(chunk.Radius()) - origin * double(Dot(from, towards))) / depth;
        return Metres{Dot(start, along), Dot(column, along), Dot(row, along)};
    };
    // Cells lie closest towards the corners of a face, by the squared length of the point on the cube.
    double reach = (edge + corner) / chunk.Radius() / chunk.Step() * depth * depth * 1.05 + 1;
    for (const VaelToolFootprint::Hull& hull : footprint.Hulls()) {
        Hull& sides = hulls.emplace_back();
        for (int i = 0; i < hull.count; i++) {
            const VaelToolFootprint::Edge& side = hull.edges[i];
            Vec2 to = side.from + side.side * side.length;
            DVec2 a = chunk.Place(footprint.Direction(side.from)), b = chunk.Place(footprint.Direction(to));
            DVec2 low = glm::min(a, b) - reach, high = glm::max(a, b) + reach;
            CellRect near{FloorToInt(low.x), FloorToInt(low.y), FloorToInt(high.x), FloorToInt(high.y)};
            sides.push_back({metres(side.from, side.normal), metres(side.from, -side.side),
                             metres(to, side.side), near.y0, near.y1});
            cells.Add(near);
        }
    }
    cells = cells.Within(ChunkCells::All);
}

/// Keeps the columns in which the length lies between two values.
void ToolBrush::Columns::Keep(const Metres& length, int row, double least, double most) {
    double here = length.At(0, row);
    double a = (least - here) / length.perColumn, b = (most - here) / length.perColumn;
    first = std::max(first, std::min(a, b));
    last = std::min(last, std::max(a, b));
}

void ToolBrush::Lower(VaelCleanMask::Run run, uint8_t* dust) const {
    const Columns all{double(run.x), double(run.x + run.count - 1)};
    for (const Hull& hull : hulls) {
        Columns columns = all;
        for (const Side& side : hull) columns.Keep(side.out, run.y, -Endless, 0);
        CellSpan inside = columns.Whole();
        if (!inside.Empty()) std::fill(dust + (inside.first - run.x), dust + (inside.last + 1 - run.x), uint8_t(0));

        for (const Side& side : hull) {
            if (run.y < side.firstRow || run.y > side.lastRow) continue;
            columns = all;
            columns.Keep(side.out, run.y, -Seam, edge + corner);
            columns.Keep(side.before, run.y, -Endless, edge + corner);
            columns.Keep(side.after, run.y, -Endless, Seam);
            CellSpan near = columns.Whole();
            // Counted from the brush's first column, so that a cell comes out the same in whichever run it is.
            float out = float(side.out.At(cells.x0, run.y)), outStep = float(side.out.perColumn);
            float past = float(side.before.At(cells.x0, run.y)), pastStep = float(side.before.perColumn);
            for (int x = near.first; x <= near.last; x++) {
                float i = float(x - cells.x0), aside = out + i * outStep, along = std::max(past + i * pastStep, 0.0f);
                float distance = std::sqrt(aside * aside + along * along) - corner;
                uint8_t& cell = dust[x - run.x];
                cell = std::min(cell, DustByte(Smoothstep(distance / edge)));
            }
        }
    }
}
