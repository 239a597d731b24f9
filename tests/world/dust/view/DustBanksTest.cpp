#include "world/dust/view/DustBanks.h"

#include "TestMoon.h"
#include "engine/graphics/MeshRenderer.h"
#include "rules/regions/VaelRegions.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/dust/view/ChunkBanks.h"
#include "world/dust/view/WorldDustView.h"
#include "world/ground/WorldChunk.h"

#include <gtest/gtest.h>

namespace {

constexpr float Radius = 2000;

/// A world for these tests only, with an observer in a dusty place. What one test cleans stays clean for the
/// next ones.
class DustBanksTest : public testing::Test {
protected:
    static void SetUpTestSuite() {
        TestMoon::StartGame();
        SceneObject& object = SceneObject::CreateInactive("own world");
        world = object.Add<VaelWorld>(VaelSettings{.persistCleaning = false});
        observer = SceneObject::Create("observer", &object);
        observer->SetPosition(DVec3(Place(0, 0)));
        world->ground.AddObserver(*observer);
        world->ground.StartNow();
        object.SetActive(true);
        TestMoon::Frames(1);
    }
    static void TearDownTestSuite() { world->Object().DestroyNow(); }

    /// The place this many metres east and north of the observer's first place, 2,000 m from the moon's
    /// centre.
    static Vec3 Place(float east, float north) {
        return Normalize(Vec3(-20 + east, Radius, -40 + north)) * Radius;
    }
    static WorldChunk& ChunkAt(Vec3 place) { return *world->ground.ChunkAt(Normalize(place)); }
    static void MoveObserver(Vec3 place) {
        observer->SetPosition(DVec3(place));
        world->ground.RefreshDetails(true);
        world->dustView.banks.Update(true);
    }
    /// Counts the vertices of the dust's edges within `metres` of a place, in the chunk there.
    static int EdgeVertices(Vec3 place, float metres) {
        int count = 0;
        const WorldChunk& chunk = ChunkAt(place);
        if (!chunk.banks) return 0;
        for (const auto& [key, edge] : chunk.banks->edges) {
            for (Vec3 vertex : edge->mesh->Data().positions)
                count += Distance(Normalize(vertex + chunk.centre) * Radius, place) < metres;
        }
        return count;
    }
    static float Layer(const Ref<MeshRenderer>& renderer) { return renderer->values.GetFloat("_LayerMode"); }

    static inline Ref<VaelWorld> world;
    static inline Ref<SceneObject> observer;
};

} // namespace

TEST_F(DustBanksTest, CleanedGroundGetsLayersAndEdges) {
    Vec3 place = Place(3, 2);
    WorldChunk& chunk = ChunkAt(place);
    ASSERT_TRUE(chunk.near);
    ASSERT_GT(world->strokes.CleanAt(place, 3, 1), 0);
    world->dustView.banks.Update(true);

    ASSERT_TRUE(chunk.banks && chunk.banks->sheet);
    EXPECT_EQ(Layer(chunk.renderer), -1);
    EXPECT_EQ(Layer(chunk.banks->sheet), 1);
    EXPECT_EQ(chunk.banks->sheet->values.GetTexture("_CleanPages"),
              chunk.renderer->values.GetTexture("_CleanPages"));
    EXPECT_GT(EdgeVertices(place, 2), 50);
    EXPECT_EQ(EdgeVertices(place, 0.8f), 0) << "no edge on ground that is all clean";
    for (const auto& [key, edge] : chunk.banks->edges) EXPECT_EQ(Layer(edge), 2);

    // Far from all observers, the edges vanish. Once a chunk is no longer shown in detail, it is drawn in one
    // piece again.
    MoveObserver(Place(100, 0));
    EXPECT_EQ(EdgeVertices(place, 2), 0);
    EXPECT_TRUE(chunk.banks->sheet);
    MoveObserver(-Place(0, 0));
    TestMoon::Frames(90); // its detail fades out first
    world->ground.RefreshDetails(true);
    EXPECT_FALSE(chunk.near);
    EXPECT_FALSE(chunk.banks);
    EXPECT_EQ(Layer(chunk.renderer), 0);
    MoveObserver(Place(0, 0));
    EXPECT_GT(EdgeVertices(place, 2), 50);
}

TEST_F(DustBanksTest, ShowsFewPagesAFrame) {
    Vec3 from = Place(-30, -10);
    auto edges = [&] {
        size_t count = 0;
        for (auto& chunk : world->ground.Chunks()) count += chunk->banks ? chunk->banks->edges.size() : 0;
        return count;
    };
    size_t before = edges();
    for (float way = 0; way < 40; way += 1) world->strokes.CleanAt(Place(-30 + way, -10), 0.5f, 1);
    size_t shown = before;
    bool waited = false;
    auto all = [&] { return shown >= before + 5 && EdgeVertices(from, 2) > 0; };
    for (Stopwatch watch; !all() && watch.Milliseconds() < 20'000;) {
        TestMoon::Frames(1);
        EXPECT_LE(edges(), shown + 2);
        waited |= edges() == shown;
        shown = edges();
    }
    EXPECT_GE(shown, before + 5);
    EXPECT_TRUE(waited) << "workers build them";
    EXPECT_GT(EdgeVertices(from, 2), 0);
}

TEST_F(DustBanksTest, FinishedSectionsEndInAnEdgeWithoutAMask) {
    Vec3 place = Place(40, 0);
    const VaelRegions& regions = *world->sections.Regions();
    int region = regions.Find(Normalize(place));
    ASSERT_TRUE(world->sections.IsOpen(region));
    Vec3 corner = regions.Corners(region)[0] * Radius, next = regions.Corners(region)[1] * Radius;
    Vec3 border = (corner + next) / 2.0f;
    ASSERT_EQ(EdgeVertices(border, 1), 0);

    world->sections.Commit(region, false);
    world->dustView.banks.Update(true);
    EXPECT_GT(EdgeVertices(border, 3), 0);
    EXPECT_EQ(EdgeVertices(regions.Centers()[size_t(region)] * Radius, 5), 0);
}
