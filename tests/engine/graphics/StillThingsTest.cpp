#include "engine/graphics/StillThings.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/FrameContents.h"
#include "engine/graphics/FrameGatherer.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Mesh.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/MeshTools.h"
#include "engine/graphics/gl/KeptLampMaps.h"
#include "engine/maths/Rotation.h"

#include <gtest/gtest.h>
#include <map>

using namespace engine;

namespace {

/// Things 2 km from the world's centre, seen by a camera that looks along +z.
struct Base : testing::Test {
    static constexpr double Height = 2000;
    SceneObject& scene = SceneObject::Create("base");
    StillThings& still = scene.Add<StillThings>();
    Camera& camera = SceneObject::Create("camera", &scene).Add<Camera>();
    std::shared_ptr<StillLook> look = std::make_shared<StillLook>();
    FrameGatherer gatherer;

    Base() {
        look->Add(Mesh::Cube(), std::make_shared<Material>("Lit"));
        camera.sky = false;
        camera.Object().SetPosition({0, Height, 0});
    }
    ~Base() override { scene.DestroyNow(); }

    /// The places of everything in view, relative to the camera.
    std::vector<Vec3> Seen() {
        FrameGatherer::Volume view;
        for (Vec4 plane : camera.Planes()) view.planes[size_t(view.count++)] = plane;
        gatherer.Gather(camera, {&view, 1});
        std::vector<Vec3> places;
        for (const GatheredItem& item : gatherer.items) {
            for (uint32_t i = 0; i < item.count; i++) {
                DrawRecord record = item.Record(i);
                places.push_back({record.x.w, record.y.w, record.z.w});
            }
        }
        std::sort(places.begin(), places.end(), [](Vec3 a, Vec3 b) { return a.z < b.z; });
        return places;
    }
    void Add(uint64_t id, float x, float z) { still.Add(id, look, {x, Height, z}, Quat(1, 0, 0, 0)); }
};

} // namespace

TEST_F(Base, ShowsWhatIsInViewNearAndFar) {
    Add(1, 0, 10);
    Add(2, 0, -10); // behind the camera
    Add(3, 1, 300);
    Add(3, 2, 301); // a second one with the same id
    Add(4, 900, 10);
    std::vector<Vec3> seen = Seen();
    ASSERT_EQ(seen.size(), 3u);
    EXPECT_LT(Distance(seen[0], {0, 0, 10}), 1e-4f);
    EXPECT_LT(Distance(seen[1], {1, 0, 300}), 1e-4f);
    EXPECT_LT(Distance(seen[2], {2, 0, 301}), 1e-4f);

    still.Remove(3);
    EXPECT_FALSE(still.Has(3));
    EXPECT_EQ(Seen().size(), 1u);
    still.Remove(77);
}

TEST_F(Base, PiecesShowBetweenTheirDistances) {
    look->pieces[0].to = 80;
    look->Add(Mesh::Sphere(), std::make_shared<Material>("Lit"), Compose({0, 1, 0}, Quat(1, 0, 0, 0)), 80);
    for (uint64_t z : {20, 75, 85, 400}) Add(z, 0, float(z));
    std::vector<Vec3> seen = Seen();
    ASSERT_EQ(seen.size(), 4u);
    for (Vec3 place : seen) EXPECT_EQ(place.y, place.z > 80 ? 1 : 0) << place.z;
}

TEST_F(Base, ListsStayRightWhileThingsComeAndGo) {
    auto other = std::make_shared<StillLook>(*look);
    std::vector<uint64_t> there;
    uint32_t dice = 1;
    for (uint64_t id = 0; id < 2000; id++) {
        dice = dice * 1664525 + 1013904223;
        if (there.size() > 20 && dice >> 31) {
            size_t gone = (dice >> 8) % there.size();
            still.Remove(there[gone]);
            there.erase(there.begin() + ptrdiff_t(gone));
        }
        still.Add(id, dice & 1 << 20 ? other : look, {0, Height, 2 + double(id) / 8}, Quat(1, 0, 0, 0));
        there.push_back(id);
    }
    std::vector<Vec3> seen = Seen();
    ASSERT_EQ(seen.size(), there.size());
    for (size_t i = 0; i < seen.size(); i++) EXPECT_NEAR(seen[i].z, 2 + double(there[i]) / 8, 1e-3);
}

TEST_F(Base, AModelGivesItsLook) {
    SceneObject& model = SceneObject::CreateInactive("model");
    model.SetPose({50, 60, 70}, Euler({0, 90, 0}));
    auto red = std::make_shared<Material>("Lit");
    SceneObject& wheel = SceneObject::Create("wheel", &model);
    wheel.SetLocalPosition({0, 0, 2});
    wheel.Add<MeshRenderer>(Mesh::Cube(), red);
    SceneObject::CreateInactive("spare", &model).Add<MeshRenderer>(Mesh::Cube(), red);
    auto taken = StillLook::Of(model);
    model.DestroyNow();
    ASSERT_EQ(taken->pieces.size(), 1u);
    EXPECT_EQ(taken->pieces[0].material, red);
    EXPECT_LT(Distance(Vec3(taken->pieces[0].place[3]), {0, 0, 2}), 1e-5f);
}

TEST_F(Base, WallsHideWhatNoWindowShows) {
    constexpr uint32_t Indoors = 4;
    auto chair = std::make_shared<StillLook>();
    chair->Add(Mesh::Cube(), std::make_shared<Material>("Lit"));
    chair->pieces[0].options.lightMask = Indoors;
    auto roomAt = [&](double z, double window, bool aroundEye) {
        Environment::Room room{.lightMask = Indoors, .aroundEye = aroundEye, .hides = true};
        room.middle = {0, Height, z};
        room.halfAxes = Mat3(6);
        room.openings = {{DVec3(-1, Height - 1, window), DVec3(1, Height - 1, window),
                          DVec3(1, Height + 1, window), DVec3(-1, Height + 1, window)}};
        Environment::Current().room = room;
    };
    for (float x : {0.0f, 4.5f}) still.Add(1, chair, {x, Height, 20}, Quat(1, 0, 0, 0));
    Add(2, 4.5f, 22); // the window doesn't show this place, but the cube isn't part of the room
    roomAt(20, 14, false);
    std::vector<Vec3> seen = Seen();
    ASSERT_EQ(seen.size(), 2u);
    EXPECT_LT(Distance(seen[0], {0, 0, 20}), 1e-4f);
    EXPECT_LT(Distance(seen[1], {4.5f, 0, 22}), 1e-4f);

    roomAt(0, 6, true); // now the camera looks out of the room
    Add(3, 2, 4);
    seen = Seen();
    ASSERT_EQ(seen.size(), 2u);
    EXPECT_LT(Distance(seen[0], {2, 0, 4}), 1e-4f);
    EXPECT_LT(Distance(seen[1], {0, 0, 20}), 1e-4f);
    Environment::Current().room = {};
}

// In the game, thousands of rocks surround the camera, and most of them are out of view.
TEST_F(Base, OfManyCopiesTheProcessorDrawsThoseInViewTheFarOnesSimpler) {
    MeshData ball = SphereMesh(0.5f, 40, 60);
    AddLevels(ball);
    std::vector<Mat4> places;
    for (Vec3 at : {Vec3(0, 0, 10), Vec3(0, 0, -10), Vec3(60, 0, 10), Vec3(1, 0, 20)})
        places.push_back(Compose(at, Quat(1, 0, 0, 0)));
    SetGraphicsSettings(GraphicsSettings::Plain());
    DrawInstances({.mesh = std::make_shared<Mesh>("ball", ball),
                   .material = std::make_shared<Material>("Lit"),
                   .matrices = places,
                   .origin = {0, Height, 0},
                   .bounds = Bounds::Around(Vec3(0), Vec3(200)),
                   .levelWithin = 15});
    std::vector<Vec3> seen = Seen();
    SetGraphicsSettings({});
    FrameContents::Current().Clear();
    ASSERT_EQ(seen.size(), 2u);
    EXPECT_EQ(seen[0], Vec3(0, 0, 10));
    EXPECT_EQ(seen[1], Vec3(1, 0, 20));
    ASSERT_EQ(gatherer.items.size(), 2u);
    EXPECT_EQ(gatherer.items[0].level, 0);
    EXPECT_EQ(gatherer.items[1].level, 1);
}

// The game draws rocks in groups. A shadow map near the camera may contain only a few rocks of a group.
TEST_F(Base, OfManyCopiesEachViewGetsThoseThatShowInIt) {
    std::vector<Mat4> places;
    for (Vec3 at : {Vec3(0, 0, 10), Vec3(0, 0, -10), Vec3(60, 0, -10), Vec3(1, 0, 20), Vec3(1, 0, 11)})
        places.push_back(Compose(at, Quat(1, 0, 0, 0)));
    auto material = std::make_shared<Material>("Lit");
    auto gather = [&] {
        DrawInstances({.mesh = Mesh::Cube(),
                       .material = material,
                       .matrices = places,
                       .origin = {0, Height, 0},
                       .bounds = Bounds::Around(Vec3(0), Vec3(200))});
        std::array volumes{FrameGatherer::Volume::Of(camera.Planes()), FrameGatherer::Volume()};
        volumes[1].planes = {Vec4(0, 0, 1, 15), Vec4(0, 0, -1, 15), Vec4(1, 0, 0, 5), Vec4(-1, 0, 0, 5)};
        volumes[1].count = 4;
        gatherer.Gather(camera, volumes);
        FrameContents::Current().Clear();
    };
    gather();
    // For each view, by its bit: how many metres ahead of the camera the copies in it are.
    std::map<uint32_t, std::vector<float>> seen;
    for (const GatheredItem& item : gatherer.items) {
        for (uint32_t i = 0; i < item.count; i++) seen[item.views].push_back(item.Record(i).z.w);
    }
    EXPECT_EQ(seen, (std::map<uint32_t, std::vector<float>>{{1, {10, 20, 11}}, {2, {10, -10, 11}}}));

    KeptLampMaps maps;
    EXPECT_FALSE(maps.Shows(0, Mat4(1), 1, gatherer));
    camera.Object().SetRotation(AxisTurn(Up, 90));
    gather();
    EXPECT_TRUE(maps.Shows(0, Mat4(1), 1, gatherer)) << "a lamp's map is drawn anew when the eye turns";
}

TEST_F(Base, CoarserLevelsShowSoonerWhereTheProcessorDraws) {
    MeshData ball = SphereMesh(0.5f, 40, 60);
    AddLevels(ball);
    look->pieces[0].mesh = std::make_shared<Mesh>("ball", ball);
    Add(1, 0, 10);
    auto levelWith = [&](const GraphicsSettings& settings) {
        SetGraphicsSettings(settings);
        Seen();
        SetGraphicsSettings({});
        return int(gatherer.items.at(0).level);
    };
    EXPECT_EQ(levelWith({}), 0);
    EXPECT_GE(levelWith(GraphicsSettings::Plain()), 2);
}
