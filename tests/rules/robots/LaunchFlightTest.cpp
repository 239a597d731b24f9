#include "rules/robots/LaunchFlight.h"
#include "engine/maths/Scalar.h"

#include <gtest/gtest.h>

namespace {

constexpr float Ground = 2000;

/// A capsule's flight from a sweeper at the pole to a catcher, which is `away` metres along the ground.
struct Flight {
    explicit Flight(float away) {
        Vec3 up = AxisTurn(Right, away / Ground * RadiansToDegrees) * Up;
        catcher = {up * (Ground + 7), up * (Ground + 4), up};
        arrival = double(LaunchFlight::Seconds(from, catcher.mouth));
    }
    LaunchFlight Way() const { return {from, Quat(1, 0, 0, 0), catcher, 0, arrival}; }

    Vec3 from{0, Ground + 3, 0};
    LaunchFlight::Catcher catcher;
    double arrival;
};

} // namespace

TEST(LaunchFlight, NothingJumpsOnTheWay) {
    constexpr double Frame = 1 / 60.0;
    for (float away : {40.0f, 60.0f, 300.0f, 340.0f, 1500.0f, 6000.0f, 6283.1853f}) {
        Flight flight(away);
        LaunchFlight way = flight.Way();
        LaunchFlight::Pose last = way.At(0);
        EXPECT_LT(Distance(last.position, flight.from), 0.01f);
        float speed = 0;
        for (double time = Frame; time < flight.arrival; time += Frame) {
            LaunchFlight::Pose pose = way.At(time);
            float now = Distance(pose.position, last.position) / float(Frame);
            EXPECT_LT(std::abs(now - speed), 6) << away << " m, at " << time;
            EXPECT_LT(Angle(pose.rotation, last.rotation), 10) << away << " m, at " << time;
            EXPECT_GT(Length(pose.position), Ground + 2.9f) << away << " m, at " << time;
            last = pose;
            speed = now;
        }
        LaunchFlight::Pose landed = way.At(flight.arrival);
        EXPECT_LT(Distance(landed.position, flight.catcher.seat), 0.01f);
        EXPECT_GT(Dot(landed.rotation * Up, flight.catcher.up), 0.9999f);
        EXPECT_EQ(landed.flame, 0);
    }
}

TEST(LaunchFlight, TakesLongerTheFartherItIs) {
    EXPECT_FLOAT_EQ(LaunchFlight::Seconds(Vec3(0), Vec3(0)), 5.7f);
    EXPECT_NEAR(LaunchFlight::Seconds(Vec3(0), {320, 0, 0}), 3.7f + 10.42f, 0.01f);
    EXPECT_NEAR(LaunchFlight::Seconds(Vec3(0), {480, 0, 0}), 3.7f + 11.42f, 0.01f);
}
