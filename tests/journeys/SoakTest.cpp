#include "TestGame.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/maths/Random.h"
#include "journeys/Eyes.h"
#include "world/capsules/WorldDeposits.h"
#include "world/ground/WorldChunk.h"

#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

namespace {

double UsedMegabytes() {
    long pages = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> pages >> resident;
    return double(resident) * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

/// How many megabytes the ground's clean masks may use.
double MaskMegabytes(const VaelWorld& world) {
    int pages = 0;
    for (const auto& chunk : world.ground.Chunks())
        pages += chunk->cleaning.mask ? chunk->cleaning.mask->PageCount() : 0;
    return pages * 3 * sizeof(DustPage) / 1e6; // raw dust, visible dust, and room for the few pages that fade
}

} // namespace

// Takes minutes, so it is only run by hand. VAEL_SOAK_MINUTES sets the game time, 60 by default:
// test-journeys --gtest_also_run_disabled_tests --gtest_filter='Soak*'
TEST(Soak, DISABLED_AWanderingSweeperKeepsMemoryAndPace) {
    const char* wanted = std::getenv("VAEL_SOAK_MINUTES");
    int minutes = wanted ? std::atoi(wanted) : 60;
    TestGame game;
    Eyes eyes(game);
    game.Equip("extra_wide_broom");
    random::Seed(5);

    const char* trace = std::getenv("VAEL_TRACE"); // the file for a profiler's trace
    if (trace) Profiler::Start();
    std::vector<float> frames;
    double settled = 0, swept = 0;
    for (int minute = 1; minute <= minutes; minute++) {
        Input::SetMouseButton(MouseButton::Left, true);
        game.Hold(Key::W);
        for (int turn = 0; turn < 12; turn++) { // a new direction every five seconds, a jump now and then
            game.Player().Face(
                AxisTurn(game.Player().Up(), random::Range(-70.0f, 70.0f)) * game.Player().Heading(), 40);
            if (turn % 6 == 0) game.Press(Key::Space);
            for (int i = 0; i < 300; i++) {
                Stopwatch watch;
                game.Frames(1);
                frames.push_back(float(watch.Milliseconds()));
            }
        }
        Input::ReleaseAll();
        eyes.Look();
        swept += game.World().deposits.DepositAtStation(PlayerId::Host(), 0);
        if (minute == std::max(1, minutes / 6)) settled = UsedMegabytes();
        if (minute % 10 == 0 || minute == minutes) {
            std::ranges::sort(frames);
            std::printf(
                "minute %d: %.0f MB, a frame %.2f ms, 99 of 100 below %.2f, the longest %.1f; %.0f kg\n",
                minute, UsedMegabytes(), frames[frames.size() / 2], frames[frames.size() * 99 / 100],
                frames.back(), swept);
            frames.clear();
        }
    }
    if (trace) Profiler::Write(trace);
    EXPECT_LT(UsedMegabytes(), settled + MaskMegabytes(game.World()) + 100);
}
