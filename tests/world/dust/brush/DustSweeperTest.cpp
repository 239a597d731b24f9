#include "world/dust/brush/DustSweeper.h"

#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/dust/sections/FinishedCells.h"
#include "world/ground/WorldChunk.h"
#include <gtest/gtest.h>

namespace {

/// Untouched dust everywhere, without rocks.
const VaelTerrain& Plain() {
    static const VaelTerrain terrain([] {
        VaelSettings settings;
        settings.dustCoverage = 1;
        settings.showExampleCleanTrail = false;
        settings.rockKit.clear();
        return settings;
    }());
    return terrain;
}

struct Ground {
    const VaelSettings& settings = Plain().settings;
    std::vector<std::unique_ptr<WorldChunk>> chunks = [] {
        std::vector<std::unique_ptr<WorldChunk>> made(384);
        for (auto& chunk : made) chunk = std::make_unique<WorldChunk>();
        return made;
    }();
    MoonDust dust{chunks, settings.chunksPerFace, settings.radius};
    GroundDust untouched{Plain(), [](Vec3) { return false; }};
    DustSweeper sweeper{dust, untouched, settings.cleaningAnimationDuration};
    FinishedCells finished;

    /// A stroke along a spiral round `middle`, with a head 1.1 m wide. It consists of the spiral's pieces
    /// from number `from` to `to` − 1.
    DustSweeper::Stroke Curve(Vec3 middle, int from, int to, float dose = 1) const {
        Vec3 east = Normalize(Cross(middle, Vec3(0.3f, 0.2f, 0.9f))), north = Cross(east, middle);
        auto at = [&](int i) {
            float angle = float(i) * 0.25f, metres = 1.5f + 0.05f * float(i);
            return Normalize(middle +
                             (east * std::cos(angle) + north * std::sin(angle)) * (metres / settings.radius));
        };
        DustSweeper::Stroke stroke{.edge = 0.1f, .polishRadius = 0.15f, .now = 5, .room = 1e9};
        for (int i = from; i < to; i++) {
            Vec3 side = Normalize(at(i) - middle), next = Normalize(at(i + 1) - middle);
            stroke.way.push_back({{at(i), at(i + 1), side, next, 1.1f, 0.3f, settings.radius}, dose});
        }
        return stroke;
    }

    /// Sweeps two lanes with a small brush and leaves a ridge 12 cm wide between them. After a large brush,
    /// polishing would remove so narrow a ridge.
    void LeaveRidge(Vec3 middle) {
        Vec3 east = Normalize(Cross(middle, Vec3(0.3f, 0.2f, 0.9f))), north = Cross(east, middle);
        for (float aside : {-0.1f, 0.1f}) {
            auto at = [&](float along) {
                return Normalize(middle + (east * along + north * aside) / settings.radius);
            };
            DustSweeper::Stroke stroke{.edge = 0.06f, .polishRadius = 0.02f, .now = 5, .room = 1e9};
            stroke.way.push_back({{at(-0.4f), at(0.4f), north, north, 0.08f, 0.08f, settings.radius}});
            sweeper.Sweep(stroke, finished);
        }
    }

    /// Kilograms of dust that have been removed from the masks.
    double Lost() {
        constexpr int Block = GroundDust::BlockCells;
        double lost = 0;
        for (int id = 0; id < int(chunks.size()); id++) {
            if (!dust[id].cleaning.mask) continue;
            ChunkCells cells = dust.Cells(id);
            for (const VaelPageSnapshot& page : dust[id].cleaning.mask->SnapshotPages()) {
                for (int j = 0; j < 257; j++) {
                    int x = page.key % 64 * 256, y = page.key / 64 * 256 + j;
                    for (int i = 0; i < 257; i++) {
                        int levels = 255 - (*page.data)[j * 257 + i];
                        if (levels == 0) continue;
                        const GroundDust::Tile& tile = untouched.TileAt(cells, id, x + i, y);
                        lost += VaelCleanMask::Run{x, y, 257}.Weight(i) * levels / 255 *
                                tile.kilograms[y % 32 / Block][(x + i) % 32 / Block];
                    }
                }
            }
        }
        return lost;
    }

    /// All bytes of the masks' raw or visible layer, for comparison.
    std::vector<std::pair<int, std::vector<uint8_t>>> Bytes(bool raw) {
        std::vector<std::pair<int, std::vector<uint8_t>>> bytes;
        for (int id = 0; id < int(chunks.size()); id++) {
            if (!dust[id].cleaning.mask) continue;
            for (const VaelPageSnapshot& page : dust[id].cleaning.mask->SnapshotPages()) {
                const DustPage& cells = raw ? *page.raw : *page.data;
                bytes.emplace_back(id * 4096 + page.key, std::vector<uint8_t>(cells.begin(), cells.end()));
            }
        }
        return bytes;
    }
};

/// Places near the borders between pages. The cells on these borders are stored more than once.
const struct {
    const char* name;
    Vec3 direction;
} Places[] = {{"inside a chunk", ChunkCells({2, 5, 3}, 8, 2000).Direction(5000, 7000)},
              {"where four chunks meet", ChunkCells({2, 5, 3}, 8, 2000).Direction(20, 16370)},
              {"on an edge of the cube", Normalize(Vec3(1, 1.0005f, 0.3f))},
              {"at a corner of the cube", Normalize(Vec3(1, 1.0002f, 0.9999f))}};

} // namespace

TEST(DustSweeper, CollectsEveryKilogramOnce) {
    for (auto& [name, direction] : Places) {
        SCOPED_TRACE(name);
        Ground ground;
        double taken = 0;
        for (int i = 0; i < 20; i++)
            taken += ground.sweeper.Sweep(ground.Curve(direction, i, i + 1), ground.finished).kilograms;
        EXPECT_NEAR(taken, ground.Lost(), 1e-6);
        EXPECT_GT(taken, 0.5);
        EXPECT_LT(taken, 1.2);
        EXPECT_EQ(ground.sweeper.Sweep(ground.Curve(direction, 3, 17), ground.finished).kilograms, 0);
    }
}

// However many strokes a frame cleans together, here or on a crewmate's computer, they must leave the same
// ground.
TEST(DustSweeper, LeavesTheSameMasksWhateverIsCleanedTogether) {
    for (float dose : {1.0f, 0.3f}) {
        for (auto& [name, direction] : Places) {
            SCOPED_TRACE(name);
            Ground single, some, all;
            for (Ground* ground : {&single, &some, &all}) ground->LeaveRidge(direction);
            for (int i = 0; i < 20; i++)
                single.sweeper.Sweep(single.Curve(direction, i, i + 1, dose), single.finished);
            for (int i = 0; i < 20; i += 5)
                some.sweeper.Sweep(some.Curve(direction, i, i + 5, dose), some.finished);
            all.sweeper.Sweep(all.Curve(direction, 0, 20, dose), all.finished);
            for (bool raw : {true, false}) {
                EXPECT_TRUE(single.Bytes(raw) == some.Bytes(raw)) << raw;
                EXPECT_TRUE(single.Bytes(raw) == all.Bytes(raw)) << raw;
            }
        }
    }
}

TEST(DustSweeper, LeavesWhatTheContainerCannotHold) {
    Ground ground;
    DustSweeper::Stroke stroke = ground.Curve(Places[0].direction, 0, 10);
    stroke.room = 0.1;
    double taken = ground.sweeper.Sweep(stroke, ground.finished).kilograms;
    EXPECT_LE(taken, 0.1);
    EXPECT_GT(taken, 0.0999);
    EXPECT_NEAR(taken, ground.Lost(), 1e-6);
    double rest = ground.sweeper.Sweep(ground.Curve(Places[0].direction, 0, 10), ground.finished).kilograms;

    Ground atOnce;
    double whole = atOnce.sweeper.Sweep(atOnce.Curve(Places[0].direction, 0, 10), atOnce.finished).kilograms;
    EXPECT_NEAR(taken + rest, whole, 1e-3);
}

// A crewmate's computer doesn't know how much room there was, only where the container got full.
TEST(DustSweeper, CrewmatesLeaveWhatTheContainerCannotHold) {
    for (auto& [name, direction] : Places) {
        SCOPED_TRACE(name);
        for (double room = 0.01; room < 0.5; room += 0.04) {
            Ground own, crewmates;
            DustSweeper::Stroke stroke = own.Curve(direction, 0, 10);
            stroke.room = room;
            stroke.end = own.sweeper.Sweep(stroke, own.finished).end;
            EXPECT_TRUE(stroke.end);
            stroke.room = 1e9;
            crewmates.sweeper.Sweep(stroke, crewmates.finished);
            for (bool raw : {true, false}) EXPECT_TRUE(own.Bytes(raw) == crewmates.Bytes(raw)) << room << raw;
        }
    }
}

TEST(DustSweeper, ShowsNoSeamBetweenChunks) {
    Ground ground;
    ground.sweeper.Sweep(ground.Curve(Places[1].direction, 0, 20), ground.finished);
    ChunkGrid grid{8};
    const VaelCleanMask &left = *ground.dust[grid.Id({2, 4, 3})].cleaning.mask,
                        &right = *ground.dust[grid.Id({2, 5, 3})].cleaning.mask;
    int cleaned = 0;
    for (int y = 16200; y <= 16384; y++) {
        float v = float(y) / 16384;
        EXPECT_NEAR(left.Sample(1, v), right.Sample(0, v), 1.01f / 255) << y;
        cleaned += right.Sample(0, v) < 1;
    }
    EXPECT_GT(cleaned, 30);
}

TEST(DustSweeper, StopsAtFinishedRegions) {
    Ground ground;
    static const VaelRegions regions(ground.settings.radius, ground.settings.regionDiameter, {});
    Vec3 border = regions.Corners(70000)[0];
    std::vector<VaelRegionState> states(regions.Count(), VaelRegionState::Open);
    states[70000] = VaelRegionState::Completed;
    FinishedCells finished(regions, states, border, 6, ground.settings.radius);
    ground.sweeper.Sweep(ground.Curve(border, 0, 20), finished);

    int cleaned = 0, wrong = 0;
    ChunkCells cells(ChunkGrid{8}.At(border).chunk, 8, ground.settings.radius);
    DVec2 middle = cells.Place(border);
    for (int y = int(middle.y) - 120; y <= int(middle.y) + 120; y++) {
        for (int x = int(middle.x) - 120; x <= int(middle.x) + 120; x++) {
            Vec3 direction = cells.Direction(x, y);
            bool clean = ground.dust.Remaining(direction) < 0.99f;
            cleaned += clean;
            wrong += clean && regions.Find(direction) == 70000;
        }
    }
    EXPECT_GT(cleaned, 2000);
    EXPECT_EQ(wrong, 0);
}
