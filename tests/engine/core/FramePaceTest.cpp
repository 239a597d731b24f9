#include "engine/core/FramePace.h"

#include <cmath>
#include <gtest/gtest.h>

using namespace engine;

TEST(FramePace, EvensOutJitterAndKeepsUpWithTheClock) {
    FramePace pace;
    double real = 0, game = 0;
    for (int frame = 0; frame < 600; frame++) {
        double measured = 1 / 60.0 + 0.0015 * std::sin(frame * 2.4), step = pace.Even(measured);
        real += measured;
        game += step;
        if (frame > 60) {
            EXPECT_NEAR(step, 1 / 60.0, 0.0004);
        }
        EXPECT_NEAR(game, real, 0.004);
    }
    // A single long frame isn't evened out, and the next frame has the usual length again.
    EXPECT_NEAR(pace.Even(0.1), 0.1, 0.004);
    EXPECT_NEAR(pace.Even(1 / 60.0), 1 / 60.0, 0.0001);
}
