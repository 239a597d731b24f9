#include "world/dust/brush/ToolBrush.h"
#include "rules/tools/VaelToolFootprint.h"
#include <algorithm>

namespace {

/// Metres by which the areas beside a footprint's sides overlap, so that no cell falls between them.
constexpr double Seam = 0.001;

/// A range of columns, which each border shortens.
struct Columns {
    double first, last;

    template <class Border> void Keep(const Border& border, int row) {
        double column = border.column + row * border.perRow;
        if (border.last)
            last = std::min(last, column);
        else
            first = std::max(first, column);
    }
    CellSpan Cells() const {
        return first <= last ? CellSpan{-FloorToInt(-first), FloorToInt(last)} : CellSpan();
    }
};

} // namespace

ToolBrush::Border::Border(const Metres& length, double most) {
    double perColumn = length.perColumn == 0 ? 1e-12 : length.perColumn;
    column = (most - length.atOrigin) / perColumn;
    perRow = -length.perRow / perColumn;
    last = perColumn > 0;
}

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
    // Towards the corners of a face, a metre covers more cells, by a factor of at most the square of the
    // place's distance from the cube's centre.
    double reach = (edge + corner) / chunk.Radius() / chunk.Step() * depth * depth * 1.05 + 1;
    for (const VaelToolFootprint::Hull& hull : footprint.Hulls()) {
        Hull& sides = hulls.emplace_back();
        sides.reserve(size_t(hull.count));
        for (int i = 0; i < hull.count; i++) {
            const VaelToolFootprint::Edge& side = hull.edges[i];
            Vec2 to = side.from + side.side * side.length;
            DVec2 a = chunk.Place(footprint.Direction(side.from)), b = chunk.Place(footprint.Direction(to));
            DVec2 low = glm::min(a, b) - reach, high = glm::max(a, b) + reach;
            CellRect near{FloorToInt(low.x), FloorToInt(low.y), FloorToInt(high.x), FloorToInt(high.y)};
            Metres out = metres(side.from, side.normal), in = metres(side.from, -side.normal),
                   after = metres(to, side.side);
            sides.push_back({out,
                             metres(side.from, -side.side),
                             after,
                             {out, 0},
                             {{out, edge + corner}, {in, Seam}, {after, Seam}},
                             near});
            cells.Add(near);
        }
    }
    cells = cells.Within(ChunkCells::All);
}

void ToolBrush::Lower(VaelCleanMask::Run run, uint8_t* dust) const {
    const float perMetre = 1 / edge;
    const Columns all{double(run.x), double(run.x + run.count - 1)};
    for (const Hull& hull : hulls) {
        Columns inside = all;
        for (const Side& side : hull) inside.Keep(side.line, run.y);
        CellSpan clean = inside.Cells();
        if (!clean.Empty())
            std::fill(dust + (clean.first - run.x), dust + (clean.last + 1 - run.x), uint8_t(0));

        for (const Side& side : hull) {
            if (run.y < side.near.y0 || run.y > side.near.y1) continue;
            Columns columns{double(std::max(run.x, side.near.x0)),
                            double(std::min(run.x + run.count - 1, side.near.x1))};
            for (const Border& border : side.around) columns.Keep(border, run.y);
            CellSpan near = columns.Cells();
            if (near.Empty()) continue;

            // Measured from the brush's first column, not the run's, so that a cell gets exactly the same
            // result in every run.
            float out = float(side.out.At(cells.x0, run.y)), outStep = float(side.out.perColumn);
            float before = float(side.before.At(cells.x0, run.y)), beforeStep = float(side.before.perColumn);
            float after = float(side.after.At(cells.x0, run.y)), afterStep = float(side.after.perColumn);
            for (int x = near.first; x <= near.last; x += Together) {
                uint8_t *cell = dust + (x - run.x), remaining[Together];
                // Skips clean cells, such as those under the rear of a dragged head.
                if (std::all_of(cell, cell + Together, [](uint8_t left) { return left == 0; })) continue;
                for (int k = 0; k < Together; k++) {
                    float i = float(x - cells.x0 + k), aside = out + i * outStep;
                    float past = std::max(std::max(before + i * beforeStep, after + i * afterStep), 0.0f);
                    float distance = std::sqrt(aside * aside + past * past) - corner;
                    remaining[k] = DustByte(Smoothstep(distance * perMetre));
                }
                for (int k = 0; k < Together; k++) cell[k] = std::min(cell[k], remaining[k]);
            }
        }
    }
}
