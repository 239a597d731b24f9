#include "play/sky/VaelSolarSystem.h"
#include "TestWorld.h"
#include "engine/core/Reader.h"
#include "engine/core/Time.h"
#include "engine/core/Writer.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelSharedClock.h"

#include <gtest/gtest.h>

namespace {

constexpr double Utc = 1'800'000'900; // the time at which tests begin: a quarter past a full hour

/// A viewer above the moon's north pole, with the sun and the earthshine. The clock stands still.
struct SkyTest : testing::Test {
    TestWorld moon;
    Light& sun = SceneObject::Create("Sun").Add<Light>();
    Light& earthshine = SceneObject::Create("Earthshine").Add<Light>();
    SceneObject& eye = SceneObject::Create("eye");
    SceneObject& skyObject = SceneObject::CreateInactive("sky");
    VaelSolarSystem& sky = skyObject.Add<VaelSolarSystem>();

    SkyTest() {
        Time::UseTestClock(100, Utc);
        VaelSolarSystem::ResetState();
        VaelCrew::ResetState();
        VaelSharedClock::ResetState();
        Environment::Current() = {};
        Environment::Current().ambientSky = Colour(0.4f, 0.4f, 0.4f);
        sun.kind = earthshine.kind = Light::Kind::Sun;
        sun.intensity = 2;
        sun.shadows = LightShadows::Soft;
        earthshine.intensity = 0.1f;
        sky.skyMaterial = std::make_shared<Material>("Vael/Sky");
        sky.sunlight = sun;
        eye.Add<Camera>().main = true;
        eye.SetPosition({0, 2002, 0});
        moon->Object().SetActive(true);
        skyObject.SetActive(true);
    }
    ~SkyTest() override {
        VaelCrew::Leave();
        VaelSharedClock::Forget();
    }

    /// The fraction of the day at which the sun is highest above the pole, or lowest.
    static float Extreme(bool noon) {
        float best = 0;
        for (float t = 0; t < 1; t += 0.001f) {
            float height = VaelSolarSystem::SunDirectionAt(t).y,
                  known = VaelSolarSystem::SunDirectionAt(best).y;
            if (noon ? height > known : height < known) best = t;
        }
        return best;
    }
    void GoTo(float time) {
        sky.SetLunarTime(time);
        sky.LateUpdate();
    }

    /// Receives a host's message that the sky's clock shows `value` seconds at the shared time of 100 s, and
    /// runs `speed` times as fast as real time.
    static void Receive(double value, float speed) {
        Writer writer;
        writer.Double(100);
        writer.Double(value);
        writer.Float(speed);
        Reader reader(writer.Data());
        VaelSolarSystem::ApplyCrewClock(reader);
    }
};

TEST_F(SkyTest, EveryMachineShowsTheSameTimeOfDay) {
    EXPECT_NEAR(sky.LunarTime(), 0.25, 1e-5);
    VaelSolarSystem::SetTimeSpeed(10);
    EXPECT_NEAR(sky.LunarTime(), 0.25, 1e-5) << "another speed must not make the sky jump";
    Time::UseTestClock(100, Utc + 36);
    EXPECT_NEAR(sky.LunarTime(), 0.35, 1e-5);
    VaelSolarSystem::SetTimeSpeed(-3);
    Time::UseTestClock(100, Utc + 500);
    EXPECT_NEAR(sky.LunarTime(), 0.35, 1e-5) << "a sky that runs backwards stands still";

    for (auto [asked, shown] : {std::pair(0.5f, 0.5f), {1.25f, 0.25f}, {-0.25f, 0.75f}}) {
        sky.SetLunarTime(asked);
        EXPECT_NEAR(sky.LunarTime(), shown, 1e-5);
    }
}

TEST_F(SkyTest, GuestsFollowTheHost) {
    Receive(1800, 1);
    EXPECT_NEAR(sky.LunarTime(), 0.25, 1e-5) << "who is nobody's guest has a sky of his own";
    VaelCrew::Join("host's world", 7);
    VaelSharedClock::Measured(0);
    EXPECT_NEAR(sky.LunarTime(), 0.25, 1e-5) << "the host hasn't told yet";
    Receive(1800, 2);
    EXPECT_NEAR(sky.LunarTime(), 0.5, 1e-5);
    Time::UseTestClock(109, Utc + 9);
    EXPECT_NEAR(sky.LunarTime(), 0.505, 1e-5);

    double infinite = std::numeric_limits<double>::infinity();
    Receive(infinite, 1);
    Receive(1e300, 1);
    Receive(0, 20000);
    Receive(0, -1);
    Receive(0, float(infinite));
    Receive(0, NAN);
    EXPECT_NEAR(sky.LunarTime(), 0.505, 1e-5) << "a broken record changes nothing";

    VaelCrew::Leave();
    VaelCrew::Join("another world", 8);
    EXPECT_NEAR(sky.LunarTime(), 0.2525, 1e-5) << "the clock of an earlier host";
}

TEST_F(SkyTest, DayAndNightComeToTheGround) {
    GoTo(Extreme(true));
    EXPECT_TRUE(sun.Enabled());
    EXPECT_FLOAT_EQ(sun.intensity, 2);
    EXPECT_FLOAT_EQ(earthshine.intensity, 0.1f) << "by day it fills the shadows";
    EXPECT_LT(Dot(-earthshine.Object().ForwardAxis(), sky.SunDirectionAt(Extreme(true))), 0.5f);
    EXPECT_FLOAT_EQ(VaelSolarSystem::Daylight(), 1);
    EXPECT_EQ(Environment::Current().sun, &sun);

    GoTo(Extreme(false));
    EXPECT_FALSE(sun.Enabled());
    EXPECT_NEAR(Dot(-earthshine.Object().ForwardAxis(), Normalize(sky.earthDirection)), 1, 1e-4);
    EXPECT_GT(earthshine.intensity, 0.1f);
    EXPECT_FLOAT_EQ(VaelSolarSystem::Daylight(), 0);
    EXPECT_LT(Environment::Current().ambientSky.r, 0.15f);
    EXPECT_EQ(Environment::Current().sun, &earthshine) << "shadows come from the only light there is";

    float dark = 0, time = Extreme(false);
    for (; sun.intensity < 2; GoTo(time += 0.0005f)) dark = sun.Enabled() ? dark : earthshine.intensity;
    EXPECT_GT(earthshine.intensity, 0.9f * dark) << "a sun that only skims the ground doesn't light it yet";
    GoTo(Extreme(false));

    eye.SetPosition({0, 2500, 0});
    sky.LateUpdate();
    EXPECT_TRUE(sun.Enabled()) << "high above the ground there is no horizon";
    EXPECT_FLOAT_EQ(sun.intensity, 2);
    EXPECT_EQ(Environment::Current().sun, &sun);
}

TEST_F(SkyTest, GivesTheSceneBackAsItWas) {
    GoTo(Extreme(false));
    skyObject.SetActive(false);
    EXPECT_TRUE(sun.Enabled() && earthshine.Enabled());
    EXPECT_FLOAT_EQ(sun.intensity, 2);
    EXPECT_FLOAT_EQ(earthshine.intensity, 0.1f);
    EXPECT_FLOAT_EQ(Environment::Current().ambientSky.r, 0.4f);
    EXPECT_EQ(Environment::Current().sky, nullptr);
    EXPECT_EQ(Environment::Current().sun, nullptr);
    EXPECT_FLOAT_EQ(VaelSolarSystem::Daylight(), 1);
}

} // namespace
