// Two programs on this machine play together, as two friends in one house do.
#include "TestGame.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "play/crew/VaelCrewSession.h"
#include "play/crew/VaelRemotePlayer.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelOnline.h"
#include "services/crew/VaelSharedClock.h"
#include "services/session/IPrelude.h"
#include "services/session/VaelSession.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/strokes/WorldStrokes.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr const char* CodeVariable = "VAEL_TEST_CREW";
const Vec3 HostSwept = Normalize(Vec3(0.006f, 1, 0.004f)), GuestSwept = Normalize(Vec3(-0.005f, 1, 0.006f)),
           Untold = Normalize(Vec3(-0.012f, 1, 0.010f));

/// Frames at the speed of a real clock, by which the network goes.
template <class F> bool Came(F&& holds, double seconds) {
    for (Stopwatch watch; !holds(); usleep(8000)) {
        if (watch.Milliseconds() > seconds * 1000) return false;
        Frame::Run(1 / 60.0);
        AfterFirstScene();
    }
    return true;
}

float Left(const VaelWorld& world, Vec3 place) { return world.dust.RemainingAt(place); }

void Sweep(VaelWorld& world, Vec3 place) {
    ToolStroke stroke;
    stroke.inventory = PlayerId(VaelCrew::LocalPlayerId());
    CrewStroke& shape = stroke.shape;
    shape.from = shape.to = place * world.settings.radius;
    shape.from += Vec3(0, 0, -0.2f);
    shape.fromRight = shape.toRight = Right;
    shape.width = 1, shape.depth = 0.5f, shape.dose = 1, shape.edge = 0.1f;
    ASSERT_TRUE(world.strokes.Queue(stroke));
}

VaelRemotePlayer* Crewmate() {
    for (auto& [id, crewmate] : VaelCrewSession::Instance()->Crewmates()) {
        if (crewmate && crewmate->Object().Active()) return crewmate;
    }
    return nullptr;
}

std::shared_ptr<IPrelude> waiting; // the loading screen, as far as a guest needs it
bool Show(std::string, std::shared_ptr<IPrelude> prelude) {
    waiting = std::move(prelude);
    return true;
}

} // namespace

TEST(CrewShift, TwoProgramsSweepTheSameMoon) {
    TestGame game(true);
    VaelOnline::GoOnline();
    VaelCrewSession::Create();
    Sweep(game.World(), HostSwept);
    ASSERT_TRUE(Came([&] { return Left(game.World(), HostSwept) < 0.1f; }, 10));
    ASSERT_TRUE(Came([] { return VaelOnline::Initialized(); }, 10));
    VaelLobby::Create(VaelLobby::Privacy::CodeOnly, 4);
    ASSERT_TRUE(Came([] { return VaelLobby::InLobby(); }, 20)) << VaelLobby::Status();

    pid_t friends = fork();
    if (friends == 0) {
        setenv(CodeVariable, VaelLobby::Code().c_str(), true);
        execl("/proc/self/exe", "test", "--gtest_filter=CrewShift.DISABLED_Guest",
              "--gtest_also_run_disabled_tests", "--gtest_brief=1", nullptr);
        _exit(9);
    }
    EXPECT_TRUE(Came([] { return Crewmate() != nullptr; }, 90)) << "he never came";
    for (auto& member : VaelLobby::Members()) EXPECT_FALSE(member.look.empty()) << member.name;
    EXPECT_TRUE(Came([&] { return Left(game.World(), GuestSwept) < 0.1f; }, 20)) << "his sweeping isn't seen";
    game.World().strokes.CleanAt(Untold * game.World().settings.radius, 6, 1); // no stroke tells of it
    int result = -1;
    EXPECT_TRUE(Came([&] { return waitpid(friends, &result, WNOHANG) == friends; }, 60));
    EXPECT_EQ(result, 0);
    EXPECT_TRUE(Came([] { return VaelLobby::Members().size() == 1; }, 60)) << "he has left";
    VaelCrewSession::Instance()->Object().DestroyNow();
    VaelOnline::ResetState(), VaelLobby::ResetState();
}

// Runs in the second program.
TEST(CrewShift, DISABLED_Guest) {
    const char* code = getenv(CodeVariable);
    if (!code) GTEST_SKIP();
    TestGame::StartFresh();
    VaelSession::SetCurtain({Show, [] { return waiting != nullptr; }});
    VaelOnline::GoOnline();
    VaelCrewSession::Create();
    ASSERT_TRUE(Came([] { return VaelOnline::Initialized(); }, 10));
    VaelLobby::Join(std::string_view(code));
    ASSERT_TRUE(Came([] { return waiting && (waiting->Ready() || waiting->Failed()); }, 60))
        << VaelLobby::Status();
    ASSERT_TRUE(waiting->Ready()) << VaelLobby::Status();
    waiting.reset();
    Scenes::LoadNow(VaelSession::GameScene);
    VaelWorld& world = *FindFirst<VaelWorld>();
    ASSERT_TRUE(Came([&] { return world.ground.Ready(); }, 60)) << world.ground.Failure();
    EXPECT_TRUE(VaelCrew::Joined());
    EXPECT_LT(Left(world, HostSwept), 0.1f) << "what the host swept before";
    EXPECT_GT(Left(world, GuestSwept), 0.9f);
    EXPECT_GT(Left(world, Untold), 0.9f);
    ASSERT_TRUE(Came([] { return Crewmate() != nullptr; }, 20));
    EXPECT_TRUE(Crewmate()->OnCrewVael());
    Sweep(world, GuestSwept);
    EXPECT_TRUE(Came([&] { return Left(world, Untold) < 0.1f; }, 40)) << "the host's ground repairs his";
    EXPECT_TRUE(VaelSharedClock::Ready());
    VaelLobby::Leave();
    Came([] { return false; }, 0.5);
}
