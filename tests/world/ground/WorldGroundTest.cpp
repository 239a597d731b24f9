#include "TestMoon.h"
#include "engine/core/Application.h"
#include "engine/core/Finally.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/GlobalValues.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/resources/Resources.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/ground/WorldChunk.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <unistd.h>

namespace {

/// A separate world for one test, with an observer at its north pole.
struct OwnWorld {
    explicit OwnWorld(VaelSettings settings = {}) {
        TestMoon::StartGame();
        object = SceneObject::Create("own world");
        SceneObject& eye = SceneObject::Create("eye", object);
        eye.SetPosition({0, 2000, 0});
        object->SetActive(false); // each test starts the world itself
        settings.persistCleaning = false;
        world = object->Add<VaelWorld>(settings);
        world->ground.AddObserver(eye);
    }
    ~OwnWorld() { object->DestroyNow(); }
    WorldGround& Ground() { return world->ground; }

    Ref<SceneObject> object;
    Ref<VaelWorld> world;
};

/// Metres from the world's centre to the ground's collider in the direction `up`; 0 if none is loaded there.
float GroundMet(Vec3 up) {
    RayHit hit;
    return RayCast(DVec3(up) * 2300.0, -up, 500, hit) ? Length(hit.point) : 0;
}

/// Runs frames until `holds` returns true. Gives up after 20 s of real time.
template <class F> bool Waited(F&& holds) {
    for (Stopwatch watch; !holds() && watch.Milliseconds() < 20'000; usleep(500)) TestMoon::Frames(1);
    return holds();
}

} // namespace

TEST(WorldGround, CarriesWhoeverStandsOnIt) {
    TestMoon moon;
    ASSERT_TRUE(moon->ground.Ready()) << moon->ground.Failure();
    EXPECT_EQ(moon->ground.Chunks().size(), 384);
    for (Vec3 place : {Vec3(0, 1, 0), Vec3(0.03f, 1, 0.05f), Vec3(-0.2f, 1, 0.1f)}) {
        Vec3 up = Normalize(place);
        RayHit hit;
        ASSERT_TRUE(RayCast(DVec3(up) * 2300.0, -up, 500, hit));
        EXPECT_TRUE(moon->ground.IsTerrainCollider(*hit.collider));
        EXPECT_NEAR(Length(hit.point), moon->ground.MeshGround(up), 0.01f);
        EXPECT_LT(moon->ground.GroundFloorAt(up * 2000.0f), Length(hit.point));
    }
}

// Boots and section borders are drawn on the ground that `BedrockPoint` finds, but players stand on the
// collider: the two must agree.
TEST(WorldGround, KnowsTheGroundThatIsDrawn) {
    TestMoon moon;
    for (int i = 0; i < 200; i++) {
        float turn = float(i) * 2.4f, away = 0.007f * std::sqrt(float(i));
        Vec3 up = Normalize(Vec3(away * std::cos(turn), 1, away * std::sin(turn))), normal;
        RayHit hit;
        ASSERT_TRUE(RayCast(DVec3(up) * 2300.0, -up, 500, hit, {.layers = 1}));
        EXPECT_LT(Distance(moon->dust.BedrockPoint(up * 2100.0f, normal), hit.point), 0.005f) << i;
        EXPECT_GT(Dot(normal, hit.normal), 0.99f) << i;
    }
}

TEST(WorldGround, StartsAnewAfterItSleptThroughItsStart) {
    OwnWorld own;
    Camera& camera = SceneObject::Create("camera", own.object.Get()).Add<Camera>();
    own.object->SetActive(true);
    TestMoon::Frames(3);
    ASSERT_TRUE(own.Ground().Starting());
    own.object->SetActive(false);
    EXPECT_FALSE(own.Ground().Starting());

    own.object->SetActive(true);
    ASSERT_TRUE(Waited([&] { return own.Ground().GroundFloorAt(Up) > 0; })); // true once the chunks exist
    ASSERT_TRUE(own.Ground().Starting());
    own.object->SetActive(false);
    Graphics::BeforeCamera()(camera); // a camera draws while this world is inactive
    own.world->sections.RegionCommitted(0, false);

    own.object->SetActive(true);
    EXPECT_TRUE(Waited([&] { return own.Ground().Ready(); })) << own.Ground().Failure();
    EXPECT_EQ(own.Ground().Chunks().size(), 384);
}

TEST(WorldGround, FollowsItsObservers) {
    TestMoon moon;
    WorldGround& ground = moon->ground;
    Vec3 east(1, 0, 0);
    EXPECT_EQ(GroundMet(east), 0);

    // A second observer far away gets detailed ground of their own, one chunk after another. The first one
    // keeps theirs.
    SceneObject& traveller = SceneObject::Create("traveller");
    Finally leave([&] {
        traveller.DestroyNow();
        TestMoon::Frames(120);
    });
    traveller.SetPosition(DVec3(east) * 2000.0);
    ground.AddObserver(traveller);
    int before = ground.DetailedChunks();
    EXPECT_TRUE(Waited([&] { return ground.ChunkAt(east)->near; }));
    EXPECT_NEAR(GroundMet(east), ground.MeshGround(east), 0.01f);
    EXPECT_TRUE(ground.ChunkAt(Up)->near);
    EXPECT_GT(ground.DetailedChunks(), before);

    // The ground round a crewmate is detailed on their own computer only.
    SceneObject& crewmate = SceneObject::Create("crewmate");
    Finally part([&] { crewmate.DestroyNow(); });
    crewmate.SetPosition(DVec3(0, 0, -2000));
    ground.AddObserver(crewmate, true);
    TestMoon::Frames(60);
    EXPECT_FALSE(ground.ChunkAt(Vec3(0, 0, -1))->near);

    // After a teleport, the new ground is complete before `RefreshDetails` returns. The ground left behind
    // loses its detail later.
    Vec3 west(-1, 0, 0);
    traveller.SetPosition(DVec3(west) * 2000.0);
    ground.RefreshDetails(true);
    EXPECT_NEAR(GroundMet(west), ground.MeshGround(west), 0.01f);
    TestMoon::Frames(120);
    EXPECT_FALSE(ground.ChunkAt(east)->near);
    EXPECT_EQ(GroundMet(east), 0);

    // A chunk loses its detail farther away than it gets it. Otherwise it would switch to and fro for an
    // observer who walks about at that distance.
    WorldChunk* edge = ground.ChunkAt(west);
    auto standAt = [&](float metres) {
        Vec3 way = Normalize(ProjectOnPlane(west - edge->direction, edge->direction));
        traveller.SetPosition(DVec3(edge->direction + way * (metres / 2000)) * 2000.0);
        TestMoon::Frames(120);
    };
    standAt(ground.DetailDistance() + 100);
    EXPECT_TRUE(edge->near);
    standAt(ground.DetailDistance() + 300);
    EXPECT_FALSE(edge->near);
}

TEST(WorldGround, StartsOnceWhilePicturesGoOn) {
    OwnWorld own;
    own.object->SetActive(true);
    own.Ground().Start();
    own.Ground().StartNow(); // does nothing: the ground is already being made
    EXPECT_TRUE(own.Ground().Starting());
    EXPECT_TRUE(Waited([&] { return own.Ground().Ready(); })) << own.Ground().Failure();
    EXPECT_EQ(own.Ground().Chunks().size(), 384);
}

TEST(WorldGround, NamesWhatStopsItsStart) {
    LogCapture log;
    OwnWorld own;
    Resources::Unload<Material>("Vael/Ground");
    Resources::Register<Material>("Vael/Ground", [] { return std::shared_ptr<Material>(); });
    Finally restore([] {
        Resources::Register<Material>("Vael/Ground",
                                      [] { return std::make_shared<Material>("Vael/Ground"); });
        Resources::Unload<Material>("Vael/Ground");
    });
    own.Ground().StartNow();
    EXPECT_FALSE(own.Ground().Ready());
    EXPECT_FALSE(own.Ground().Starting());
    EXPECT_EQ(own.Ground().Failure(), "The ground's material \"Vael/Ground\" is missing.");
    EXPECT_TRUE(log.Contains(own.Ground().Failure()));
    own.object->SetActive(true);
    TestMoon::Frames(3); // frames still run after the failure
}

TEST(WorldGround, NamesADamagedRegionTable) {
    TestMoon shared; // loads the undamaged table before the damaged one is in place
    LogCapture log;
    std::string& assets = Application::Facts().assetFolder;
    std::filesystem::path own =
        std::filesystem::temp_directory_path() / ("vael-tables-" + std::to_string(getpid()));
    Finally restore([&, before = assets] {
        assets = before;
        std::filesystem::remove_all(own);
    });
    std::filesystem::create_directories(own / "Vael");
    std::filesystem::copy_file(assets + "/Vael/RegionGrid_L7.bytes", own / "Vael/RegionGrid_L7.bytes");
    std::filesystem::resize_file(own / "Vael/RegionGrid_L7.bytes", 1'000'000);
    assets = own;

    VaelSettings settings;
    settings.regionDiameter += 0.01f; // otherwise the new world would share the undamaged grid
    OwnWorld world(settings);
    world.Ground().StartNow();
    EXPECT_FALSE(world.Ground().Ready());
    EXPECT_EQ(world.Ground().Failure(), "Region table 7: wrong length");
    EXPECT_EQ(log.Count(LogLevel::Error), 1);
}

TEST(WorldGround, LetsCleanedDustSinkUnderTheFeet) {
    VaelSettings settings;
    settings.dustAffectsCollision = true;
    settings.showExampleCleanTrail = false;
    OwnWorld own(settings);
    own.Ground().StartNow();
    own.object->SetActive(true);
    TestMoon::Frames(2);

    // The vertex with the deepest dust. Cleaning must lower the ground there by just that depth.
    WorldChunk& chunk = *own.Ground().ChunkAt({0.1f, 1, 0.1f});
    size_t deepest = 0;
    for (size_t i = 0; i < chunk.shape.detail->colours.size(); i++) {
        if (chunk.shape.detail->colours[i].a > chunk.shape.detail->colours[deepest].a) deepest = i;
    }
    Vec3 top = chunk.shape.detail->vertices[deepest], up = Normalize(top);
    float before = GroundMet(up);
    own.world->strokes.CleanAt(top, 8, 1);
    own.Ground().QueueCollision(chunk);
    own.Ground().QueueCollision(chunk);

    double cleaned = Time::Now();
    EXPECT_TRUE(Waited([&] { return GroundMet(up) != before; }));
    EXPECT_GE(Time::Now() - cleaned, settings.cleaningAnimationDuration)
        << "not before the dust has visibly gone";
    EXPECT_NEAR(before - GroundMet(up), chunk.shape.detail->colours[deepest].a, 0.02f);
}

// Shaders get the game time as a float. After a week, that is too coarse for the fading of cleaned dust,
// which takes less than half a second. So fades have a clock of their own.
TEST(WorldGround, TellsShadersEachFrameOfAFadeAlsoAfterAWeek) {
    TestMoon moon;
    Time::BeginFrame(7 * 86400);
    TestMoon::Frames(1);
    for (int frame = 0; frame < 5; frame++) {
        float before = GlobalValues().GetFloat("_VaelFadeTick");
        TestMoon::Frames(1);
        EXPECT_NEAR(GlobalValues().GetFloat("_VaelFadeTick") - before, 256 / 60.0f, 1);
    }
}

// If one step of a frame fails, the later ones must still run, above all saving.
TEST(WorldGround, GoesOnWhenAnotherStepOfTheFrameFails) {
    TestMoon moon;
    LogCapture log;
    int failures = 0, queued = 0; // must outlive `leave`, whose frames still clean the last stroke
    SceneObject& traveller = SceneObject::Create("traveller");
    Finally leave([&] {
        traveller.DestroyNow();
        TestMoon::Frames(120);
    });
    traveller.SetPosition({0, 0, 2000});
    moon->ground.AddObserver(traveller);

    bool went = Waited([&] {
        ToolStroke stroke;
        stroke.source = ++queued; // strokes from the same source would be joined
        stroke.inventory = "local";
        stroke.shape = {Up * 2000.0f, Up * 2000.0f, Right, Right, Forward, 1, 1, 1, 0.1f};
        stroke.cleaned = [&](int, double) {
            failures++;
            throw std::runtime_error("the broom broke");
        };
        EXPECT_TRUE(moon->strokes.Queue(stroke));
        return moon->ground.ChunkAt(Forward)->near;
    });
    EXPECT_TRUE(went);
    EXPECT_GT(failures, 1);
    EXPECT_EQ(log.Count(LogLevel::Error), 1) << "it is named once";
    EXPECT_TRUE(log.Contains("WorldStrokes failed: the broom broke"));
}
