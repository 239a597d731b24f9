#include "play/onboarding/VaelEndingFlight.h"
#include "rules/onboarding/EndingTimes.h"

#include <gtest/gtest.h>

TEST(VaelEndingFlight, LeavesThePlayersEyesAndEndsWhereMoonAndEarthStandSideBySide) {
    constexpr float Radius = 2000;
    const DVec3 moon(100, -50, 20);
    const Vec3 earth = Normalize(Vec3(0, 0.2133f, -0.977f)), sun = Normalize(Vec3(1, -0.3f, 0));
    // Among the places from which the player sets out are the one right under the flight's last viewpoint,
    // and the one on the opposite side of the moon. All are 5 m below the moon's usual radius.
    for (Vec3 up : {Vec3(0, 1, 0), Vec3(0.28f, 0.01f, -0.96f), Vec3(-0.28f, -0.01f, 0.96f), Vec3(1, 0, 0)}) {
        up = Normalize(up);
        Vec3 ahead = Normalize(ProjectOnPlane(Vec3(0.3f, 0.5f, 0.8f), up));
        VaelEndingFlight::Eye eyes{moon + DVec3(up) * 1995.0, Look(ahead, up), 75, 0.03f};
        VaelEndingFlight flight(eyes, moon, Radius, earth, sun);

        VaelEndingFlight::Eye first = flight.At(1 / 60.0f);
        EXPECT_LT(Distance(first.position, eyes.position), 0.05);
        EXPECT_LT(Angle(first.rotation, eyes.rotation), 0.5f);
        EXPECT_LT(Angle(flight.SunAt(0), sun), 0.1f);

        double height = 0;
        for (float t = 0; t < EndingTimes::FlyOut; t += 0.02f) {
            double now = Distance(flight.At(t).position, moon);
            EXPECT_GE(now, height) << t;
            height = now;
        }
        VaelEndingFlight::Eye last = flight.At(EndingTimes::End);
        Vec3 toMoon(Normalize(moon - last.position)), ahead2 = last.rotation * Forward;
        EXPECT_NEAR(Angle(toMoon, earth), 20, 0.1f);
        EXPECT_NEAR(std::asin(Radius / Distance(moon, last.position)) * 57.2958, 8, 0.5);
        EXPECT_LT(Angle(ahead2, toMoon), 13.5f); // moon and earth are both in the picture
        EXPECT_LT(Angle(ahead2, earth), 13.5f);
        EXPECT_GT(Dot(flight.SunAt(EndingTimes::End), -toMoon), 0.5f); // the sun is behind the camera
    }
}
