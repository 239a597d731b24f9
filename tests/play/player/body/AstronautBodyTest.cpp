#include "TestGame.h"
#include "content/astronaut/Astronaut.h"
#include "engine/animation/Animator.h"
#include "engine/audio/AudioSource.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/SkinnedRenderer.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/BoxCollider.h"
#include "play/player/body/VaelHelmetLamp.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/body/VaelSuitGearPiece.h"
#include "play/tools/pose/PoseMaths.h"
#include "services/audio/VaelOneShot.h"
#include "services/settings/VaelUserSettings.h"
#include "world/dust/masks/WorldDust.h"

#include <array>
#include <gtest/gtest.h>

namespace {

/// A crewmate in the real game's scene, 1 km above the ground, who moves as if on it.
struct Crewmate {
    explicit Crewmate(Vec3 velocity = Vec3(0))
        : body(SceneObject::Create("crewmate")), visual(AddAstronaut(body)) {
        body.SetPosition({0, 3000, 0});
        visual.state.grounded = true;
        visual.state.velocity = velocity;
    }
    ~Crewmate() { body.DestroyNow(); }
    SceneObject* Part(const char* name) const { return visual.animator->Object().FindDeep(name); }

    SceneObject& body;
    VaelPlayerVisual& visual;
};

} // namespace

TEST(AstronautBody, FeetStandStillOnTheGroundInAWalk) {
    TestGame game;
    for (float pace : {2.0f, 3.62f, 7.0f}) {
        Crewmate mate({0, 0, pace});
        game.Seconds(1);
        float slid = 0, low = 1e9f, steps = 0;
        std::array<DVec3, 2> before{};
        for (int frame = 0; frame < 240; frame++) {
            game.Frames(1);
            mate.body.SetPosition(mate.body.ExactPosition() + DVec3(0, 0, pace / 60));
            for (size_t side = 0; side < 2; side++) {
                SceneObject* toes = mate.Part(side ? "Toes.R" : "Toes.L");
                DVec3 now = toes->ExactPosition();
                float height = float(now.y - mate.visual.animator->Object().ExactPosition().y);
                low = std::min(low, height);
                if (height < 0.06f && frame > 0) {
                    slid += std::abs(float(now.z - before[side].z));
                    steps++;
                }
                before[side] = now;
            }
        }
        EXPECT_GT(steps, 10) << pace;
        EXPECT_LT(slid / steps, 0.25f * pace / 60) << pace; // a rolling sole moves its toes a little
        EXPECT_GT(low, 0.03f) << pace;                      // the toes never sink into the ground
    }
}

TEST(AstronautBody, StandsInTheDustAndLeavesSteps) {
    TestGame game;
    auto& visual = *game.Player().Object().Get<VaelPlayerVisual>();
    auto boots = [&] { // how many metres the soles are above the dust
        SceneObject* foot = visual.animator->Object().FindDeep("Foot.L");
        Vec3 normal, up = game.Player().Up(), rock = game.World().dust.BedrockPoint(foot->Position(), normal);
        return Dot(Way(DVec3(rock), visual.animator->Object().ExactPosition()), up) -
               game.World().dust.VisibleHeight(foot->Position());
    };
    game.Land();
    game.Seconds(1);
    EXPECT_NEAR(boots(), -0.015f, 0.02f);
    int before = visual.footfalls;
    game.Hold(Key::W, 2);
    EXPECT_GE(visual.footfalls - before, 3);
}

TEST(AstronautBody, StandsOnLowDecksAndNotInThem) {
    TestGame game;
    MoonPlace here = game.Player().Where();
    SceneObject& deck = SceneObject::Create("deck");
    deck.SetPose(here.Offset({0, -1, 0}), here.Rotation()); // its top is 0.15 m above the ground
    deck.Add<BoxCollider>(Vec3(0), Vec3(6, 0.3f, 6));
    game.Player().Place(here.Offset({0, 0.5f, 0}), here.ahead, 0);
    game.Land();
    game.Seconds(1);
    auto& visual = *game.Player().Object().Get<VaelPlayerVisual>();
    double soles = Length(visual.animator->Object().ExactPosition()) - Length(deck.ExactPosition());
    deck.DestroyNow();
    EXPECT_NEAR(soles, 0.15, 0.03);
}

TEST(AstronautBody, ShowsOnlyItsShadowFromInside) {
    TestGame game;
    auto* suit = game.Player().Object().InChildren<SkinnedRenderer>();
    ASSERT_TRUE(suit);
    game.Seconds(1);
    EXPECT_EQ(suit->options.castShadows, CastShadows::Only);
    game.Press(Key::C);
    game.Seconds(1);
    EXPECT_EQ(suit->options.castShadows, CastShadows::On);
}

TEST(AstronautBody, JumpsAreAsLongAsTheyLast) {
    TestGame game;
    Crewmate mate;
    game.Seconds(1);
    Animator& animator = *mate.visual.animator;
    constexpr int Jump = 2;
    float leaving = std::sqrt(2 * 1.62f * 2.5f);
    mate.visual.world = &game.World();
    Vec3 up = mate.visual.UpHere();
    mate.visual.state.grounded = false;
    struct Moment {
        float rise, clip;
    };
    for (Moment moment : {Moment{leaving, 1}, {0, 2.1335f}, {-leaving, 3.267f}}) {
        mate.visual.state.velocity = up * moment.rise;
        game.Frames(1);
        EXPECT_NEAR(animator.Time(Jump), moment.clip, 0.01f);
    }
    game.Seconds(0.5);
    EXPECT_FLOAT_EQ(animator.Weight(Jump), 1);
    mate.visual.state.grounded = true;
    mate.visual.state.velocity = Vec3(0);
    game.Frames(2);
    EXPECT_GT(animator.Weight(Jump), 0.9f); // the landing is playing
    game.Seconds(1);
    EXPECT_EQ(animator.Weight(Jump), 0);
}

TEST(SuitGear, ShowsWhatIsWornAndLeft) {
    TestGame game;
    Crewmate mate;
    game.Frames(2);
    auto shown = [&](const char* name) { return mate.Part(name)->ActiveSelf(); };
    EXPECT_FALSE(shown("SuitGear_Jetpack"));
    EXPECT_FALSE(shown("SuitGear_Boot_L"));

    mate.visual.state.jetpackWorn = mate.visual.state.thrusting = true;
    mate.visual.state.boostsLeft = 2;
    game.Seconds(0.2);
    EXPECT_TRUE(shown("SuitGear_Jetpack"));
    EXPECT_TRUE(shown("SuitGear_Jetpack_Flame_R"));
    for (int pip = 1; pip <= 4; pip++) {
        SceneObject* object = mate.Part(("SuitGear_Jetpack_Pip_" + std::to_string(pip)).c_str());
        auto* place = object->Get<VaelSuitGearPiece>();
        EXPECT_EQ(object->Get<Renderer>()->MaterialOf(0), (pip <= 2 ? place->lit : place->dark).get()) << pip;
    }
    mate.visual.state.jetpackWorn = false;
    game.Seconds(0.2);
    EXPECT_FALSE(shown("SuitGear_Jetpack"));
    EXPECT_FALSE(shown("SuitGear_Jetpack_Flame_R"));
}

TEST(SuitGear, CrewmatesBurstsFollowTheEffectsVolume) {
    TestGame game;
    Crewmate mate;
    game.Frames(2);
    VaelUserSettings::Current().effectsVolume = 0.5f;
    mate.visual.state.jetpackWorn = mate.visual.state.thrusting = true;
    game.Frames(1);
    const AudioSource* burst = nullptr;
    for (const AudioSource* source : FindAll<AudioSource>()) {
        if (source->Clip() && source->Clip() == VaelOneShot::Library()->jetpackBurst) burst = source;
    }
    ASSERT_NE(burst, nullptr);
    EXPECT_FLOAT_EQ(burst->volume, 0.5f * 0.8f);
}

TEST(HelmetLamp, ShinesWhereThePlayerLooks) {
    TestGame game;
    auto& lamp = *game.Player().Object().Get<VaelHelmetLamp>();
    Light& light = *game.Player().Object().InChildren<Light>();
    game.Seconds(1);
    EXPECT_TRUE(light.Running());
    EXPECT_FLOAT_EQ(light.range, 10);
    SceneObject& eyes = game.Player().viewCamera->Object();
    EXPECT_LT(Angle(light.Object().ForwardAxis(), eyes.ForwardAxis()), 1);

    lamp.testLevel = 9; // above the best level
    game.Frames(1);
    EXPECT_FLOAT_EQ(light.range, 40);
    lamp.testLevel = -1;
    game.Press(Key::N);
    EXPECT_FALSE(light.Running());
    EXPECT_FALSE(game.Player().Object().FindDeep("Helmet lamp lenses")->ActiveSelf());
    game.Press(Key::N);
    EXPECT_TRUE(light.Running());
}

TEST(HelmetLamp, ComesOnAtMostThreeTimesASecond) {
    TestGame game;
    const Light& light = *game.Player().Object().InChildren<Light>();
    game.Seconds(1);
    int flashes = 0;
    for (int i = 0; i < 16; i++) {
        bool before = light.Running();
        game.Press(Key::N);
        flashes += light.Running() && !before;
    }
    EXPECT_GE(flashes, 1);
    EXPECT_LE(flashes, 3);
    game.Seconds(1);
    EXPECT_TRUE(light.Running());
}

TEST(HelmetLamp, OldOnesFlickerOneAfterTheOther) {
    TestGame game;
    std::array<Crewmate, 4> crew;
    for (Crewmate& one : crew) {
        one.visual.world = &game.World();
        one.body.Add<VaelHelmetLamp>().Receive(true, 0, 0);
    }
    game.Seconds(1);
    float steady = crew[0].body.InChildren<Light>()->intensity;
    const Crewmate* last = nullptr; // whose lamp was dark last, and in which frame
    int darkAt = -60, others = 0;
    for (int frame = 0; frame < 20 * 60; frame++) {
        game.Frames(1);
        for (const Crewmate& one : crew) {
            if (one.body.InChildren<Light>()->intensity > 0.8f * steady) continue;
            if (last != &one) {
                ASSERT_GE(frame - darkAt, 60);
                others++;
            }
            last = &one;
            darkAt = frame;
        }
    }
    EXPECT_GT(others, 1);
}
