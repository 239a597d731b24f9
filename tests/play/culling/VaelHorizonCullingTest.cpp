#include "play/culling/VaelHorizonCulling.h"
#include "TestMoon.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/MeshRenderer.h"
#include "services/settings/VaelGameSettings.h"

#include <gtest/gtest.h>

namespace {

struct HorizonCullingTest : testing::Test {
    TestMoon moon;
    SceneObject& eye = SceneObject::Create("eye");
    VaelHorizonCulling& culling = moon->Object().GetOrAdd<VaelHorizonCulling>();
    std::vector<Ref<SceneObject>> made{eye};

    HorizonCullingTest() {
        eye.Add<Camera>().main = true;
        eye.SetPosition(OnGround({0, 1, 0}, 2));
    }
    ~HorizonCullingTest() override {
        VaelGameSettings::DetailCullRatio = VaelGameSettings::DetailCullDistance = 0;
        for (SceneObject* object : made) {
            if (object) object->DestroyNow();
        }
        culling.DestroyNow();
    }

    DVec3 OnGround(Vec3 direction, float above) const {
        direction = Normalize(direction);
        return DVec3(direction) * double(moon->ground.MeshGround(direction) + above);
    }
    /// A pillar of cubes, each 1 m wide, up to a given height.
    SceneObject& Pillar(Vec3 direction, int metres) {
        SceneObject& pillar = SceneObject::Create("pillar");
        made.push_back(pillar);
        pillar.SetPose(OnGround(direction, 0), FromTo(Up, direction));
        for (int i = 0; i < metres; i++) {
            SceneObject& cube = SceneObject::Create("cube", &pillar);
            cube.SetLocalPosition({0, i + 0.5, 0});
            cube.Add<MeshRenderer>(Mesh::Cube(), nullptr);
        }
        VaelHorizonCulling::Track(*moon, pillar);
        return pillar;
    }
    static bool Shown(const SceneObject& pillar) {
        auto all = pillar.AllInChildren<Renderer>();
        return std::none_of(all.begin(), all.end(), [](Renderer* renderer) { return renderer->Hidden(); });
    }
};

TEST_F(HorizonCullingTest, HidesWhatIsBelowTheHorizonWithItsTop) {
    SceneObject &near = Pillar({0.02f, 1, 0}, 3), &far = Pillar({1, 0.2f, 0}, 3),
                &tower = Pillar({1, 1, 0.3f}, 1400);
    EXPECT_TRUE(Shown(near));
    EXPECT_FALSE(Shown(far)) << "a tracked object must not flash up first";
    EXPECT_TRUE(Shown(tower)) << "its foot is hidden, but not its top";

    Ref<Renderer> part = far.InChildren<Renderer>();
    part->Object().SetParent(nullptr, Keep::WorldPose);
    made.push_back(part->Object());
    eye.SetPosition(OnGround({1, 0.2f, 0.02f}, 2));
    TestMoon::Frames(20);
    EXPECT_TRUE(Shown(far));
    EXPECT_FALSE(part->Hidden()) << "what left the object while it was hidden";
    EXPECT_FALSE(Shown(near));
    EXPECT_EQ(culling.Hidden(), 1);

    near.Destroy();
    TestMoon::Frames(20);
    EXPECT_EQ(culling.Tracked(), 2);
    culling.SetEnabled(false);
    EXPECT_TRUE(Shown(tower));
}

TEST_F(HorizonCullingTest, HidesPartsTooSmallToBeSeen) {
    SceneObject& pillar = Pillar({0.02f, 1, 0}, 2); // 40 m away; its cubes have a radius of 0.87 m
    auto hiddenWith = [&](float ratio, float distance) {
        VaelGameSettings::DetailCullRatio = ratio;
        VaelGameSettings::DetailCullDistance = distance;
        TestMoon::Frames(20);
        EXPECT_EQ(Shown(pillar), culling.SmallHidden() == 0);
        return culling.SmallHidden();
    };
    EXPECT_EQ(hiddenWith(0, 0), 0);
    EXPECT_EQ(hiddenWith(0.03f, 0), 2);
    EXPECT_EQ(hiddenWith(0.03f, 50), 0) << "near things keep all their parts";
    EXPECT_EQ(hiddenWith(0.015f, 0), 0);
}

} // namespace
