#include "TestWorld.h"
#include "engine/graphics/ParticleEmitter.h"
#include "play/tools/hand/VaelBrushDust.h"
#include "play/tools/hand/VaelToolDustGauge.h"

#include <gtest/gtest.h>
#include <limits>

TEST(VaelBrushDust, PuffsOnlySoOften) {
    TestWorld world;
    auto& dust = SceneObject::Create("broom").Add<VaelBrushDust>();
    auto sweep = [&] { dust.EmitContact({0, 2000, 0}, Up, Right, Forward, 0.4f, 0.1f); };
    sweep();
    int first = dust.LiveCount();
    EXPECT_GT(first, 0);
    Frame::Run(0.03);
    sweep();
    EXPECT_EQ(dust.LiveCount(), first);
    Frame::Run(0.04);
    sweep();
    EXPECT_EQ(dust.LiveCount(), 2 * first);

    dust.Clear();
    EXPECT_EQ(dust.LiveCount(), 0);
    sweep();
    EXPECT_EQ(dust.LiveCount(), first);

    // All of the dust is near the head, and rising.
    for (auto& puff : dust.Object().InChildren<ParticleEmitter>()->Particles()) {
        EXPECT_LT(Distance(Vec3(puff.position), {0, 2000, 0}), 0.3f);
        EXPECT_GT(puff.velocity.y, 0);
    }
}

TEST(VaelToolDustGauge, ShowsTheLevelInTheTank) {
    TestWorld world;
    SceneObject& tool = SceneObject::Create("tool");
    SceneObject& dust = SceneObject::Create("Dust", &tool);
    auto& gauge = tool.Add<VaelToolDustGauge>();
    EXPECT_FALSE(dust.Active());

    gauge.SetFill(0.5f); // the first level shows at once, later changes take a moment
    EXPECT_FLOAT_EQ(dust.LocalScale().y, 0.5f);
    gauge.SetFill(1);
    Frame::Run(0.1);
    EXPECT_GT(dust.LocalScale().y, 0.6f);
    EXPECT_LT(dust.LocalScale().y, 0.9f);
    for (int i = 0; i < 120; i++) Frame::Run(1 / 60.0);
    EXPECT_FLOAT_EQ(dust.LocalScale().y, 1);

    gauge.SetFill(std::numeric_limits<float>::quiet_NaN());
    for (int i = 0; i < 120; i++) Frame::Run(1 / 60.0);
    EXPECT_FALSE(dust.Active());
}
