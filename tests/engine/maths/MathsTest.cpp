#include "engine/maths/Exact.h"
#include "engine/maths/Random.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"

#include <bit>
#include <gtest/gtest.h>

using namespace engine;

TEST(Maths, AxesAndTurnsAgree) {
    EXPECT_EQ(Cross(Up, Forward), Right);
    EXPECT_LT(Distance(AxisTurn(Up, 90) * Forward, Right), 1e-6f);
    EXPECT_NEAR(SignedAngle(Forward, Right, Up), 90, 1e-4);
    EXPECT_LT(Distance(Euler({30, 0, 0}) * Forward, Vec3(0, -0.5f, std::sqrt(0.75f))), 1e-6f);
    for (Vec3 degrees : {Vec3(10, 20, 30), Vec3(300, 170, 200), Vec3(90, 40, 0)}) {
        Quat turn = Euler(degrees);
        EXPECT_LT(Angle(turn, Euler(EulerDegrees(turn))), 0.1f) << degrees.x;
    }
    Vec3 forward = Normalize(Vec3(1, 2, 3));
    EXPECT_LT(Distance(Look(forward) * Forward, forward), 1e-6f);
    EXPECT_GT(Dot(Look(forward) * Up, Up), 0);
    for (Vec3 to : {Right, -Forward, forward}) EXPECT_LT(Distance(FromTo(Forward, to) * Forward, to), 1e-5f);
}

TEST(Maths, DegenerateVectorsGiveZeroNotNan) {
    EXPECT_EQ(Normalize(Vec3(9e-6f, 0, 0)), Vec3(0));
    EXPECT_EQ(Angle(Vec3(0), Up), 0);
    EXPECT_EQ(ProjectOnPlane(Up, Vec3(0)), Up);
    EXPECT_EQ(Slerp(Up, Vec3(0), 0.5f), Vec3(0, 0.5f, 0));
    EXPECT_LT(Distance(Slerp(Right, -Right, 1), -Right), 1e-5f);
}

TEST(Maths, RoundsHalvesAsNamed) {
    EXPECT_EQ(RoundHalfEven(2.5), 2);
    EXPECT_EQ(RoundHalfEven(3.5), 4);
    EXPECT_EQ(RoundHalfAway(-2.5), -3);
    EXPECT_EQ(FloorMod(-1, 12), 11);
}

// World generation depends on these exact bits. `./test` runs this suite a second time, as if on a processor
// without FMA.
TEST(ExactMaths, KeepsItsBits) {
    uint64_t hash = 14695981039346656037ull;
    auto add = [&](double x) { hash = (hash ^ std::bit_cast<uint64_t>(x)) * 1099511628211ull; };
    for (int i = 1; i < 20000; i++) {
        double x = i * 0.00137;
        add(exact::Sin(x * 50));
        add(exact::Cos(-x));
        add(exact::Exp(x));
        add(exact::Log(x));
        add(exact::Pow(x, 2.37));
        add(exact::Atan2(x - 9, 3 - x));
        add(exact::Asin(x / 28));
        add(exact::Acos(x / 28));
    }
    EXPECT_EQ(hash, 14865302945817461572ull);
}

TEST(ExactMaths, IsAsGoodAsTheLibrary) {
    for (double x = -30; x < 30; x += 0.0173) {
        EXPECT_NEAR(exact::Sin(x), std::sin(x), 1e-15);
        EXPECT_NEAR(exact::Exp(x) / std::exp(x), 1, 1e-15);
        EXPECT_NEAR(exact::Atan2(x, 3), std::atan2(x, 3), 1e-15);
        if (x > 0) EXPECT_NEAR(exact::Pow(x, 0.45), std::pow(x, 0.45), 1e-14);
    }
}

TEST(SeededRandom, GivesTheSameNumbersForever) {
    SeededRandom numbers(73129);
    double first = numbers.Next();
    for (int i = 0; i < 998; i++) numbers.Next();
    EXPECT_EQ(first, 0.16704460706889843);
    EXPECT_EQ(numbers.Next(), 0.29299963093036768);
    EXPECT_EQ(SeededRandom(-5).Next(), SeededRandom(5).Next());
}
