#include "world/dust/brush/ToolBrush.h"

#include "engine/maths/Rotation.h"
#include "rules/tools/VaelToolFootprint.h"
#include <gtest/gtest.h>

namespace {

constexpr float Radius = 2000;

struct Place {
    const char* name;
    ChunkAddress chunk;
    int x, y; ///< the cell in which the stroke starts
};

} // namespace

// To be fast, `ToolBrush` fills the middle of each row without measuring distances. Still, every cell must
// come out as if its distance had been measured, even where a face's cells are narrow and skewed.
TEST(ToolBrush, FindsExactlyTheCellsOfTheFootprint) {
    const Place places[] = {{"middle of a face", {4, 4, 4}, 900, 700},
                            {"corner of the cube", {0, 7, 7}, 16100, 16120},
                            {"edge of a face", {3, 0, 3}, 60, 8000}};
    for (const Place& place : places) {
        SCOPED_TRACE(place.name);
        ChunkCells chunk(place.chunk, 8, Radius);
        Vec3 from = chunk.Direction(place.x, place.y), side = Normalize(Cross(from, Vec3(0.3f, 0.5f, -0.2f)));
        Vec3 to = Normalize(from + Cross(from, side) * (1.7f / Radius));
        VaelToolFootprint footprint(from, to, side, AxisTurn(from, 35) * side, 1.8f, 0.3f, Radius);
        const float edge = 0.1f;
        ToolBrush brush(chunk, footprint, edge);

        int cleaned = 0;
        CellRect all = brush.Cells();
        for (int y = all.y0 - 20; y <= all.y1 + 20; y++) {
            std::vector<uint8_t> remaining(all.Width() + 40 + ToolBrush::Together, 255);
            if (y >= all.y0 && y <= all.y1) brush.Lower({all.x0, y, all.Width()}, &remaining[20]);
            for (int x = all.x0 - 20; x <= all.x1 + 20; x++) {
                if (CellRect{x, y, x, y}.Within(ChunkCells::All).Empty()) continue;
                Vec3 direction = chunk.Direction(x, y);
                Vec2 point =
                    Vec2(Dot(direction, footprint.AxisX()), Dot(direction, footprint.AxisY())) * Radius;
                float share = Smoothstep(footprint.SignedDistance(point) / edge);
                ASSERT_NEAR(remaining[x - all.x0 + 20], share * 255, 3) << x << " " << y;
                cleaned += share == 0;
            }
        }
        EXPECT_GT(cleaned, 3000);
    }
}
