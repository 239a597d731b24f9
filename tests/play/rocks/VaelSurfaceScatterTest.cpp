#include "play/rocks/VaelSurfaceScatter.h"
#include "TestMoon.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/player/spawn/VaelSpawnArea.h"
#include "play/rocks/RockTileMaker.h"
#include "play/rocks/VaelRockKit.h"
#include "rules/terrain/VaelTerrain.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

const Vec3 RockyPlace = Normalize(Vec3(0.5f, 0.8f, -0.3f));

struct SurfaceScatterTest : testing::Test {
    TestMoon moon;
    SceneObject& eye = SceneObject::Create("eye");
    Ref<VaelSurfaceScatter> scatter;
    DVec3 observer = moon.Observer().ExactPosition();

    SurfaceScatterTest() {
        eye.Add<Camera>().main = true;
        LookFrom(RockyPlace, 2);
        scatter = moon->Object().Add<VaelSurfaceScatter>();
    }
    ~SurfaceScatterTest() override {
        eye.DestroyNow();
        scatter->DestroyNow();
        moon.Observer().SetPosition(observer);
        moon->ground.RefreshDetails(true);
    }

    void LookFrom(Vec3 direction, float above) {
        eye.SetPosition(DVec3(direction) * double(moon->ground.MeshGround(direction) + above));
    }
    /// Waits until all rock tiles that are needed now have been made.
    void Settle() {
        for (int quiet = 0; quiet < 14; quiet = scatter->Idle() ? quiet + 1 : 0) {
            TestMoon::Frames(1);
            std::this_thread::sleep_for(std::chrono::microseconds(200));
        }
    }
};

TEST_F(SurfaceScatterTest, ShowsRocksWhereThePlayerLooks) {
    Settle();
    int around = scatter->RenderedRocks();
    EXPECT_GT(around, 1000);

    LookFrom(RockyPlace, 100);
    Settle();
    EXPECT_LT(scatter->RenderedRocks(), around) << "from here no pebble is seen";
    EXPECT_GT(scatter->RenderedRocks(), 0);
    LookFrom(RockyPlace, 600);
    Settle();
    EXPECT_EQ(scatter->RenderedRocks(), 0) << scatter->Diagnostics();
}

TEST_F(SurfaceScatterTest, BouldersStandInTheWayOfObservers) {
    moon.Observer().SetPosition(DVec3(RockyPlace) * 2000.0);
    Settle();
    ASSERT_GT(scatter->BoulderColliders(), 5);
    int met = 0;
    for (SceneObject* tile : moon->Object().Find("Vael surface rocks")->Children()) {
        for (SceneObject* boulder : tile->Children()) {
            Vec3 up = Normalize(boulder->Position());
            RayHit hit;
            ASSERT_TRUE(RayCast(boulder->ExactPosition() + DVec3(up) * 20.0, -up, 40, hit));
            float above = Dot(hit.point, up) - moon->ground.MeshGround(up);
            EXPECT_LT(above, VaelScatterField::MaxBoulderWidth);
            met += &hit.collider->Object() == boulder && above > 0.1f;
        }
    }
    EXPECT_EQ(met, scatter->BoulderColliders());

    moon.Observer().SetPosition(-DVec3(RockyPlace) * 2000.0);
    Settle();
    for (SceneObject* tile : moon->Object().Find("Vael surface rocks")->Children()) {
        if (SceneObject* boulder = tile->FirstChild())
            EXPECT_LT(Distance(boulder->Position(), moon.Observer().Position()), 300);
    }
}

TEST_F(SurfaceScatterTest, StonesGiveWayToWhatIsBuilt) {
    Settle();
    int before = scatter->RenderedRocks();
    RockFreeDisc place{RockyPlace * moon->ground.MeshGround(RockyPlace), 30};
    scatter->SweepAside(place);
    int swept = scatter->RenderedRocks();
    scatter->KeepClear({place});
    Settle();
    int built = scatter->RenderedRocks();
    EXPECT_LT(built, before - 100);
    EXPECT_NEAR(swept, built, 5) << "none waits for the new tiles";
    scatter->KeepClear({});
    Settle();
    EXPECT_EQ(scatter->RenderedRocks(), before);
}

TEST(VaelRockKit, SweptRocksStandAsDeepAsBefore) {
    for (float buried : {0.0f, 0.1f, 0.25f}) {
        float dusty = VaelRockKit::Alpha(buried, true), bare = VaelRockKit::Alpha(buried, false);
        EXPECT_TRUE(VaelRockKit::IsDusty(dusty));
        EXPECT_FALSE(VaelRockKit::IsDusty(bare));
        EXPECT_NEAR(VaelRockKit::WithoutDust(dusty), bare, 1e-6f);
    }
}

TEST(RockTileMaker, RocksStandInTheGround) {
    TestMoon moon;
    auto terrain = moon->ground.Terrain();
    RockTileMaker maker(terrain, moon->ground.Mesher(), {{{0.5f}, {0.5f}, {0.5f, 0.4f}}});
    for (int layer = 0; layer < VaelScatterField::Layers; layer++) {
        RockTileKey key = maker.TileAt(layer, RockyPlace);
        EXPECT_EQ(maker.TileAt(layer, maker.Centre(key)), key);
        RockTile tile = maker.Make(key, {});
        ASSERT_GT(tile.matrices.size(), 1u);
        size_t grouped = 0;
        for (const RockTile::Group& group : tile.groups) grouped += group.count;
        EXPECT_EQ(grouped, tile.matrices.size());
        for (const Mat4& matrix : tile.matrices) {
            Vec3 foot = tile.origin + Vec3(matrix[3]), top = foot + Vec3(matrix[1]) * 0.4f;
            float ground = moon->ground.MeshGround(foot);
            EXPECT_LT(Length(foot), ground + 0.01f);
            EXPECT_GT(Length(top), ground);
            EXPECT_TRUE(tile.bounds.Contains(top - tile.origin));
        }
    }
}

} // namespace
