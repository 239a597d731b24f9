#include "world/dust/masks/VaelDustPolish.h"

#include "world/dust/masks/ChunkCells.h"
#include <gtest/gtest.h>

namespace {

constexpr float Cell = 0.0305f;
constexpr int Size = 120; ///< mask cells along an edge of the test's ground

/// The dust on a piece of ground, 255 in untouched cells. `Polished` smooths it with a disc of the given
/// radius.
struct Ground {
    uint8_t dust[Size][Size];

    Ground() { std::fill_n(&dust[0][0], Size * Size, uint8_t(255)); }

    void Clean(CellRect cells, uint8_t left = 0) {
        for (int y = cells.y0; y <= cells.y1; y++) {
            for (int x = cells.x0; x <= cells.x1; x++) dust[y][x] = std::min(dust[y][x], left);
        }
    }

    Ground Polished(float radius) const {
        VaelDustPolish polish;
        auto disc = VaelDustPolish::Kernel({2 * Cell, 0, 0}, {0, 2 * Cell, 0}, radius);
        int halo = disc.haloX, side = Size / 2 + 2 * halo;
        polish.Begin(-halo, -halo, side, side);
        for (int j = 0; j < side; j++) {
            for (int i = 0; i < side; i++) {
                int x = Clamp(2 * (i - halo), 0, Size - 1), y = Clamp(2 * (j - halo), 0, Size - 1);
                polish.SourceRow(j)[i] = dust[y][x];
            }
        }
        polish.Open(disc);
        Ground result = *this;
        for (int y = 0; y < Size; y++) polish.Polish(0, y, Size, result.dust[y]);
        return result;
    }

    int Count(CellRect cells, int from, int to) const {
        int count = 0;
        for (int y = cells.y0; y <= cells.y1; y++) {
            for (int x = cells.x0; x <= cells.x1; x++) count += dust[y][x] >= from && dust[y][x] <= to;
        }
        return count;
    }
    int Count(int from, int to) const { return Count({0, 0, Size - 1, Size - 1}, from, to); }
};

} // namespace

TEST(VaelDustPolish, CoversTheDiscOnSkewedGround) {
    Vec3 stepX(0.05f, 0.01f, 0), stepY(0.02f, 0.045f, 0.01f);
    for (float radius : {0.01f, 0.2f, 0.35f}) {
        auto disc = VaelDustPolish::Kernel(stepX, stepY, radius);
        int cells = 0, expected = 0;
        for (auto& row : disc.rows) {
            cells += row.max - row.min + 1;
            for (int x : {row.min, row.max}) {
                EXPECT_LE(Length(stepX * float(x) + stepY * float(row.y)), radius + 1e-5f);
                EXPECT_GE(disc.haloX, 2 * std::abs(x) + 3);
            }
            EXPECT_GE(disc.haloY, 2 * std::abs(row.y) + 3);
        }
        for (int y = -20; y <= 20; y++) {
            for (int x = -20; x <= 20; x++) expected += Length(stepX * float(x) + stepY * float(y)) <= radius;
        }
        EXPECT_EQ(cells, expected) << radius;
    }
}

TEST(VaelDustPolish, TakesSliversAndKeepsDust) {
    Ground ground;
    ground.Clean({0, 20, Size - 1, 50});
    ground.Clean({0, 55, Size - 1, 85}); // leaves a sliver that is 4 cells, or 12 cm, wide
    ground.dust[30][30] = ground.dust[31][30] = ground.dust[30][31] = 255; // leaves a crumb, too
    Ground polished = ground.Polished(0.15f);
    EXPECT_EQ(polished.Count({0, 20, Size - 1, 85}, 1, 255), 0);
    EXPECT_EQ(polished.Count(255, 255), Size * (Size - 66));

    // A ridge wider than the disc stays, with its edges as sharp as before.
    Ground wide;
    wide.Clean({0, 20, Size - 1, 50});
    wide.Clean({0, 70, Size - 1, 85});
    EXPECT_EQ(wide.Polished(0.15f).Count(255, 255), wide.Count(255, 255));
}

// The edge of a swept path is one or two cells wide. Removing only some of these cells would show as saw
// teeth.
TEST(VaelDustPolish, KeepsTheEdgesOfPathsAtEveryAngle) {
    for (bool island : {false, true}) {
        Ground ground;
        for (int y = 0; y < Size; y++) {
            for (int x = 0; x < Size; x++) {
                float outside = Length(Vec2(float(x) - 60.3f, float(y) - 59.6f)) - 45;
                ground.dust[y][x] = DustByte(Smoothstep(island ? -outside : outside));
            }
        }
        for (float radius : {0.05f, 0.15f, 0.35f}) {
            Ground polished = ground.Polished(radius);
            int taken = 0;
            for (int i = 0; i < Size * Size; i++) {
                int raw = (&ground.dust[0][0])[i];
                taken += (&polished.dust[0][0])[i] < raw;
            }
            EXPECT_EQ(taken, 0) << island << " " << radius;
        }
    }
}

TEST(VaelDustPolish, LeavesFineLinesWholeOrNotAtAll) {
    Ground ground;
    ground.Clean({0, 0, Size - 1, Size - 1});
    for (int x = 0; x < Size; x++) ground.dust[20 + x / 3][x] = 255; // a slanted line, one cell wide
    EXPECT_EQ(ground.Polished(0.05f).Count(255, 255), Size);
    EXPECT_EQ(ground.Polished(0.1f).Count(1, 255), 0);
}

TEST(VaelDustPolish, WipesFaintRestsOnly) {
    const struct {
        int raw, polished;
    } cases[] = {{0, 0}, {25, 0}, {26, 1}, {40, 10}, {60, 43}, {79, 79}, {150, 150}, {255, 255}};
    for (auto [raw, polished] : cases) {
        Ground ground;
        ground.Clean({0, 0, Size - 1, Size - 1}, uint8_t(raw));
        EXPECT_EQ(ground.Polished(0.1f).Count(polished, polished), Size * Size) << raw;
    }
}

// Each stroke is polished before the next one is made. This mustn't remove dust that would have stayed if all
// of them had been polished together.
TEST(VaelDustPolish, NeverTakesMoreThanAfterTheLastStroke) {
    Ground ground, visible;
    for (int stroke = 0; stroke < 12; stroke++) {
        int x = 10 + stroke * 7, y = 30 + stroke * stroke / 3;
        ground.Clean({x, y, x + 17, y + 11}, uint8_t(stroke % 3 * 20));
        Ground polished = ground.Polished(0.15f);
        for (int i = 0; i < Size * Size; i++)
            (&visible.dust[0][0])[i] = std::min((&visible.dust[0][0])[i], (&polished.dust[0][0])[i]);
    }
    Ground atOnce = ground.Polished(0.15f);
    int lost = 0;
    for (int i = 0; i < Size * Size; i++) lost += (&visible.dust[0][0])[i] < (&atOnce.dust[0][0])[i];
    EXPECT_EQ(lost, 0);
}
