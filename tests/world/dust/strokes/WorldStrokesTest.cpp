#include "world/dust/strokes/WorldStrokes.h"

#include "TestMoon.h"
#include "engine/core/Log.h"
#include "engine/graphics/MeshRenderer.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/WorldChunk.h"
#include "world/player/WorldScores.h"
#include "world/tools/WorldInventories.h"
#include "world/tools/WorldStorages.h"
#include <gtest/gtest.h>

namespace {

constexpr float Radius = 2000;

/// A stroke from one place to the next, with a head of this width that is 0.3 m deep.
ToolStroke Stroke(Vec3 from, Vec3 to, float width, int source = 1) {
    ToolStroke stroke;
    stroke.source = source;
    stroke.inventory = "local";
    Vec3 side = Normalize(Cross(from, to - from));
    stroke.shape = {from * Radius, to * Radius, side, side, Normalize(to - from), width, 0.3f, 1, 0.035f};
    return stroke;
}

/// The place reached by going this many metres along the ground.
Vec3 Beside(Vec3 place, float east, float north) {
    Vec3 x = Normalize(Cross(place, Vec3(0.1f, 0.2f, 1))), y = Cross(x, place);
    return Normalize(place + (x * east + y * north) / Radius);
}

/// Finds a place that nobody has cleaned, with dust all round it; another one for each `index`.
Vec3 DustyPlace(int index) {
    TestMoon moon;
    for (int i = 0;; i++) {
        Vec3 place = Beside(Up, 120 + 4 * float(i % 40), -100 + 20 * float(i / 40));
        bool dusty = true;
        for (int k = 0; k < 36; k++)
            dusty &=
                moon->ground.Terrain()->Dust(Beside(place, float(k % 6) - 2.5f, float(k / 6) - 2.5f)) > 0.5f;
        if (dusty && moon->dust.RemainingAt(place) == 1 && index-- == 0) return place;
    }
}

} // namespace

TEST(WorldStrokes, PutsTheDustIntoTheContainer) {
    TestMoon moon;
    Vec3 place = DustyPlace(0);
    int told = 0;
    EventToken token = moon->strokes.LocalStroke.Add([&](const CrewStroke& stroke) {
        told++;
        EXPECT_EQ(stroke.width, 3);
    });
    double before = moon->inventories.Kilograms("local"), reported = 0;
    int calls = 0;
    ToolStroke wide = Stroke(place, Beside(place, 1, 0), 3); // cleaned in strips
    wide.cleaned = [&](int cells, double kilograms) {
        calls++;
        reported = kilograms;
        EXPECT_GT(cells, 3000);
    };
    ASSERT_TRUE(moon->strokes.Queue(wide));
    EXPECT_GT(moon->strokes.Waiting(), 1);
    moon->strokes.Process(true);
    moon->strokes.LocalStroke.Remove(token);

    EXPECT_EQ(told, 1);
    EXPECT_EQ(calls, 1);
    // 3 × 1.3 m of dust about 10 cm deep, a kilogram for each cubic metre
    EXPECT_GT(reported, 0.2);
    EXPECT_LT(reported, 0.45);
    EXPECT_NEAR(moon->inventories.Kilograms("local") - before, reported, 1e-9);
    EXPECT_EQ(moon->dust.RemainingAt(place), 0);
    EXPECT_EQ(moon->dust.RemainingAt(Beside(place, 0.5f, 2)), 1);
    Vec3 normal, ground = moon->dust.BedrockPoint(place * Radius, normal);
    TestMoon::Frames(60); // until the dust has faded
    EXPECT_EQ(moon->dust.VisibleHeight(ground), 0);
}

TEST(WorldStrokes, CreditsWhoCleanedLastHoweverNarrowTheBrush) {
    TestMoon moon;
    Vec3 place = DustyPlace(1);
    int section = moon->sections.Regions()->Find(place);
    for (int lane = 0; lane < 8; lane++) {
        Vec3 from = Beside(place, 0, 0.13f * float(lane));
        ToolStroke toothbrush = Stroke(from, Beside(from, 0.2f, 0), 0.045f);
        toothbrush.shape.depth = 0.024f;
        toothbrush.credit = lane % 2 ? "crew-7" : "local";
        moon->strokes.Queue(toothbrush);
        moon->strokes.Process(true);
        EXPECT_EQ(moon->scores.LastCleaner(section), toothbrush.credit) << "lane " << lane;
    }
}

TEST(WorldStrokes, RefusesWhatCannotBe) {
    TestMoon moon;
    Vec3 place = DustyPlace(0);
    const float NotANumber = std::nanf("");
    auto refused = [&](auto change) {
        ToolStroke stroke = Stroke(place, Beside(place, 1, 0), 0.5f);
        change(stroke);
        return !moon->strokes.Queue(stroke) && moon->strokes.Waiting() == 0;
    };
    EXPECT_TRUE(refused([](ToolStroke& s) { s.inventory = "  "; }));
    EXPECT_TRUE(refused([](ToolStroke& s) {
        // as a damaged game might send it
        s.shape.fromRight = {1e25f, 0, 0};
        s.shape.toRight = {0, 0, 1e25f};
    }));
    EXPECT_TRUE(refused([](ToolStroke& s) { s.inventory = PlayerId(std::string(129, 'x')); }));
    EXPECT_TRUE(refused([](ToolStroke& s) { s.storage = "vehicle/nobody's"; }));
    EXPECT_TRUE(refused([](ToolStroke& s) { s.shape.dose = 0; }));
    EXPECT_TRUE(refused([&](ToolStroke& s) { s.shape.to.y = NotANumber; }));
    EXPECT_TRUE(refused([&](ToolStroke& s) { s.shape.edge = NotANumber; }));
}

TEST(WorldStrokes, TakesAllStripsOrNone) {
    TestMoon moon;
    Vec3 place = DustyPlace(0);
    ToolStroke dot = Stroke(place, Beside(place, 0.01f, 0), 0.05f);
    dot.shape.dose = 0.001f;
    for (int i = 0; i < StrokeQueue::MostStrokes - 1; i++) {
        dot.source = i * 7;
        ASSERT_TRUE(moon->strokes.Queue(dot));
    }
    EXPECT_FALSE(moon->strokes.Queue(Stroke(place, Beside(place, 1, 0), 4)));
    EXPECT_EQ(moon->strokes.Waiting(), StrokeQueue::MostStrokes - 1);
    TestMoon::Frames(1);
    EXPECT_GE(moon->strokes.Waiting(), StrokeQueue::MostStrokes - 5) << "a frame cleans a few strokes only";
    moon->strokes.Process(true);
    EXPECT_EQ(moon->strokes.Waiting(), 0);
}

// Robots' strokes have to wait for those of all players. If they filled the queue, nobody could clean.
TEST(WorldStrokes, RobotsLeaveRoomInTheQueue) {
    TestMoon moon;
    Vec3 ends[] = {DustyPlace(0), Beside(DustyPlace(0), 0.1f, 0)};
    StorageId bin = StorageId::Robot(StructureId(7));
    moon->storages.Register(bin, 0.01);
    for (int i = 0; i < 1000; i++) {
        ToolStroke stroke = Stroke(ends[i % 2], ends[(i + 1) % 2], 0.1f);
        stroke.shape.robot = StructureId(7);
        stroke.storage = bin;
        ASSERT_TRUE(moon->strokes.Queue(stroke));
    }
    EXPECT_LT(moon->strokes.Waiting(), 200);
    moon->strokes.Process(true);
    moon->storages.Remove(bin);
}

TEST(WorldStrokes, WaitsForTheSavedStateOfTheGround) {
    TestMoon moon;
    Vec3 place = Normalize(Vec3(0.2f, -1, 0.1f)); // far from the observer
    WorldChunk& chunk = *moon->ground.ChunkAt(place);
    moon->strokes.CleanAt(place * Radius, 2, 1);
    ASSERT_TRUE(chunk.cleaning.mask);
    auto saved = moon->dust.SnapshotOf(chunk);
    Promise<std::shared_ptr<VaelChunkSnapshot>> file;
    int reads = 0;
    moon->dust.readSaved = [&](int id) {
        EXPECT_EQ(id, chunk.id);
        reads++;
        return file.GetTask();
    };
    chunk.saving.archived = true;
    chunk.saving.dirty = false;
    EXPECT_TRUE(chunk.renderer->values.Has("_CleanPages"));
    ASSERT_TRUE(moon->dust.Unload(chunk));
    EXPECT_FALSE(chunk.cleaning.mask);
    EXPECT_FALSE(chunk.renderer->values.Has("_CleanPages")) << "its textures stay in memory";
    Vec3 beside = Beside(place, 3, 0);

    EXPECT_EQ(moon->strokes.CleanAt(beside * Radius, 1, 1), -1);
    int cleaned[2] = {};
    for (int robot : {0, 1}) {
        Vec3 from = Beside(place, 6, 3 * float(robot));
        ToolStroke stroke = Stroke(from, Beside(from, 1, 0), 1);
        if (robot) stroke.shape.robot = StructureId(7);
        stroke.cleaned = [&cleaned, robot](int cells, double) { cleaned[robot] += cells; };
        ASSERT_TRUE(moon->strokes.Queue(stroke)); // sent to crewmates at once, but cleaned later
    }
    moon->strokes.Process(true);
    EXPECT_EQ(cleaned[0] + cleaned[1], 0);
    file.Complete(saved);
    moon->strokes.Process(true);
    EXPECT_GT(cleaned[0], 0);
    EXPECT_GT(cleaned[1], 0);
    EXPECT_GT(moon->strokes.CleanAt(beside * Radius, 1, 1), 0);
    EXPECT_EQ(reads, 1);
    EXPECT_EQ(moon->dust.RemainingAt(place), 0);
    EXPECT_EQ(moon->dust.RemainingAt(beside), 0);
    chunk.saving.archived = false;
    moon->dust.readSaved = nullptr;
}

TEST(WorldStrokes, LeavesGroundAloneWhoseSavedStateIsDamaged) {
    TestMoon moon;
    Vec3 place = Normalize(Vec3(0.9f, -1, 0.5f));
    WorldChunk& chunk = *moon->ground.ChunkAt(place);
    int reads = 0;
    moon->dust.readSaved = [&](int) {
        reads++;
        auto page = std::make_shared<DustPage>();
        return DoneTask(
            std::make_shared<VaelChunkSnapshot>(VaelChunkSnapshot{.pages = {{9999, page, page}}}));
    };
    chunk.saving.archived = true;
    LogCapture log;
    for (int i = 0; i < 3; i++) EXPECT_EQ(moon->strokes.CleanAt(place * Radius, 1, 1), 0);
    EXPECT_EQ(reads, 1);
    EXPECT_EQ(log.Count(LogLevel::Error), 1);
    EXPECT_TRUE(chunk.saving.archived);
    EXPECT_FALSE(chunk.cleaning.mask);
    chunk.saving.archived = false;
    moon->dust.readSaved = nullptr;
}

TEST(WorldStrokes, CompletesACleanSectionOnce) {
    TestMoon moon;
    const VaelRegions& regions = *moon->sections.Regions();
    int region = regions.Find(DustyPlace(0));
    ASSERT_TRUE(moon->sections.IsOpen(region));
    Vec3 centre = regions.Centers()[size_t(region)];
    std::vector<int> completed;
    EventToken token = moon->sections.RegionCompleted.Add([&](int id) { completed.push_back(id); });

    auto clean = [&](float from, float to) {
        for (float north = from; north < to; north += 4) {
            for (float east = -20; east < 20; east += 8)
                moon->strokes.CleanStroke(Beside(centre, east, north) * Radius,
                                          Beside(centre, east + 8, north) * Radius, 6, 1);
        }
    };
    clean(-20, 0);
    EXPECT_FALSE(moon->sections.Evaluate(region));
    EXPECT_NEAR(moon->sections.Progress(region), 0.5f, 0.2f);
    EXPECT_TRUE(moon->sections.IsTouched(region));
    clean(0, 20);
    for (int i = 0; i < 3000 && moon->sections.IsOpen(region); i++) TestMoon::Frames(1);

    EXPECT_EQ(moon->sections.State(region), VaelRegionState::Completed);
    EXPECT_EQ(std::count(completed.begin(), completed.end(), region), 1);
    EXPECT_EQ(moon->sections.Progress(region), 1);
    EXPECT_EQ(moon->dust.RemainingAt(centre), 0);
    EXPECT_FALSE(moon->sections.Evaluate(region));
    moon->sections.Commit(region, false);
    EXPECT_EQ(std::count(completed.begin(), completed.end(), region), 1);
    moon->sections.RegionCompleted.Remove(token);

    // A finished section's part of the masks is freed once the last dust has faded.
    int pages = 0;
    TestMoon::Frames(180);
    for (auto& chunk : moon->ground.Chunks()) {
        if (!chunk->cleaning.mask) continue;
        ChunkCells cells(chunk->address, 8, Radius);
        for (int key : chunk->cleaning.mask->Pages()) {
            Vec3 middle = cells.Direction(key % 64 * 256 + 128, key / 64 * 256 + 128);
            pages += Distance(middle, centre) * Radius < 5;
        }
    }
    EXPECT_EQ(pages, 0);
}
