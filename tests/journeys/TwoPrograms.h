#pragma once
#include "TestGame.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Reader.h"
#include "engine/core/Time.h"
#include "engine/core/Writer.h"
#include "play/crew/VaelCrewSession.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/fleet/VaelFleet.h"
#include "rules/building/StructureKinds.h"
#include "screens/onboarding/VaelFirstShift.h"
#include "screens/onboarding/contract/VaelNewHire.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelOnline.h"
#include "services/session/IPrelude.h"
#include "services/session/VaelSession.h"
#include "world/building/WorldStructures.h"
#include "world/economy/WorldMoney.h"
#include "world/player/HeldContract.h"
#include "world/vehicles/WorldVehicles.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>
#include <utility>

// Two programs on this computer play together, like two friends in one house. The first one starts the
// second, which runs a test of its own.

inline constexpr const char* CodeVariable = "VAEL_TEST_CREW";
inline constexpr int PaceLine = 100; ///< the second program's file descriptor for the socket to the first

/// The clocks of both programs, including those of the network, advance only with their frames. Neither
/// program begins a frame before the other has ended its own, so they play the same game however busy the
/// computer is.
struct SharedPace {
    int line = -1; ///< the socket to the other program; -1 without one
    /// Numbers that the tests of both programs tell each other: `says` is sent from here, and `hears` is what
    /// came from the other one last.
    uint64_t says = 0, hears = ~0;
    /// Where a player is, the code of their crew, and what they are doing, all according to their own
    /// program.
    struct Whereabouts {
        DVec3 place{0};
        char crew[8]{}, doing[200]{};
    } own, friends;

    /// What each player sees round them, as `Eyes::Sights` returns it, once their program tells it.
    std::map<std::string, Vec3> sights, friendsSights;

    void Keep() {
        if (line >= 0 && (!Swap(says, hears) || !Swap(own, friends) || !SwapSights())) End();
    }
    bool SwapSights() {
        constexpr int Most = 2000;
        Writer writer;
        writer.List(sights, Most, "Sights");
        size_t size = writer.Size(), friendsSize = 0;
        if (!Swap(size, friendsSize)) return false;
        std::vector<uint8_t> told(friendsSize);
        auto length = ssize_t(size), friendsLength = ssize_t(friendsSize);
        if (send(line, writer.Data().data(), size, MSG_NOSIGNAL) != length ||
            recv(line, told.data(), friendsSize, MSG_WAITALL) != friendsLength)
            return false;
        Reader(told).List(friendsSights, Most, "Sights");
        return true;
    }
    template <class T> bool Swap(const T& tells, T& told) const {
        return send(line, &tells, sizeof tells, MSG_NOSIGNAL) == sizeof tells &&
               recv(line, &told, sizeof told, MSG_WAITALL) == sizeof told;
    }
    void End() {
        if (line >= 0) close(std::exchange(line, -1));
    }
};
inline SharedPace pace;
inline void KeepPace() {
    Frame::Hook(FrameStep::Present, [] { pace.Keep(); });
}

inline void OneFrame() {
    static constexpr double Uneven[] = {0.6, 1.7, 0.8, 0.9}; // like the frames of real players
    static size_t frame = 0;
    Frame::Run(Uneven[frame++ % std::size(Uneven)] / 60);
    AfterFirstScene();
}
/// Runs frames until something holds. Returns false if it doesn't within this many seconds of the game.
template <class F> bool Came(F&& holds, double seconds) {
    for (double end = Time::Unscaled() + seconds; !holds(); OneFrame()) {
        if (Time::Unscaled() > end) return false;
    }
    return true;
}
inline void Pass(double seconds) {
    Came([] { return false; }, seconds);
}
/// Like `Came`, for things that workers do, such as loading a world. Frames wait a little, so as not to run
/// ahead of them.
template <class F> bool Await(F&& holds) {
    for (Stopwatch patience; !holds() && patience.Milliseconds() < 300'000; OneFrame()) usleep(5000);
    return holds();
}

inline VaelRemotePlayer* Crewmate() {
    for (auto& [id, crewmate] : VaelCrewSession::Instance()->Crewmates()) {
        if (crewmate && crewmate->Object().Active()) return crewmate;
    }
    return nullptr;
}

inline std::shared_ptr<IPrelude> waiting; // the work that a guest's loading screen would show
inline bool Show(std::string, std::shared_ptr<IPrelude> prelude) {
    waiting = std::move(prelude);
    return true;
}

/// How many seconds of game time random play lasts: 20, unless VAEL_PLAY_MINUTES is set. VAEL_PLAY_SEED sets
/// its seed.
inline double PlaySeconds() {
    const char* minutes = getenv("VAEL_PLAY_MINUTES");
    return minutes ? std::atof(minutes) * 60 : 20;
}
inline unsigned PlaySeed() {
    const char* seed = getenv("VAEL_PLAY_SEED");
    return seed ? unsigned(std::atoi(seed)) : 1;
}

/// Starts this program afresh as the second one, which runs a single test. `plays` is that test's name
/// without its `DISABLED_`.
[[noreturn]] inline void BecomeFriend(const char* plays) {
    std::string filter = std::string("--gtest_filter=*.DISABLED_") + plays;
    execl("/proc/self/exe", "test", filter.c_str(), "--gtest_also_run_disabled_tests", "--gtest_brief=1",
          nullptr);
    _exit(9);
}

/// The first program: a player whose crew a friend joins.
struct Host {
    TestGame game{true};
    pid_t friends = 0;

    Host() {
        Time::UseTestClock();
        KeepPace();
        VaelOnline::GoOnline();
        VaelCrewSession::Create();
    }
    ~Host() {
        pace.End();
        VaelCrewSession::Instance()->Object().DestroyNow();
        VaelOnline::ResetState();
        VaelLobby::ResetState();
    }
    void FoundCrew() {
        ASSERT_TRUE(Came([] { return VaelOnline::Initialized(); }, 10));
        if (!VaelLobby::InLobby()) VaelLobby::Create(VaelLobby::Privacy::CodeOnly, 4);
        Await([] { return VaelLobby::InLobby() || VaelLobby::StatusIsError(); });
        ASSERT_TRUE(VaelLobby::InLobby()) << VaelLobby::Status();
    }
    /// Starts the second program, and waits until its player is there. `plays` is the test that it runs: see
    /// `BecomeFriend`.
    void Invite(const char* plays) {
        ASSERT_NO_FATAL_FAILURE(FoundCrew());
        int ends[2];
        ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM, 0, ends), 0);
        friends = fork();
        if (friends == 0) {
            setenv(CodeVariable, VaelLobby::Code().c_str(), true);
            dup2(ends[1], PaceLine);
            close(ends[0]);
            close(ends[1]);
            BecomeFriend(plays);
        }
        close(ends[1]);
        pace.line = ends[0];
        EXPECT_TRUE(Await([] { return Crewmate() != nullptr; })) << "he never came";
    }
    void SeeOff() {
        int result = -1;
        EXPECT_TRUE(Came([] { return pace.line < 0; }, 200)) << "he stays for ever";
        pace.End();
        double since = Time::Unscaled();
        EXPECT_TRUE(Await([] { return VaelLobby::Members().size() == 1; })) << "he has left";
        EXPECT_LT(Time::Unscaled() - since, 10) << "he didn't say so";
        EXPECT_EQ(waitpid(friends, &result, 0), friends);
        EXPECT_EQ(result, 0) << "his own test failed";
    }
};

/// The second program's player joins the crew with this code, and comes into the host's world.
inline VaelWorld* Join(const char* code) {
    waiting.reset();
    VaelLobby::Join(std::string_view(code));
    Await([] { return waiting && (waiting->Ready() || waiting->Failed()); });
    EXPECT_TRUE(waiting && waiting->Ready()) << VaelLobby::Status();
    waiting.reset();
    Scenes::LoadNow(VaelSession::GameScene);
    auto* world = FindFirst<VaelWorld>();
    EXPECT_TRUE(Await([&] { return world->ground.Ready(); })) << world->ground.Failure();
    auto& player = *FindFirst<VaelWalker>();
    EXPECT_TRUE(Came([&] { return player.Arrived(); }, 30));
    VaelFirstShift::Skip(player);
    EXPECT_TRUE(VaelCrew::Joined());
    EXPECT_TRUE(Came([] { return Crewmate() != nullptr; }, 20)) << "where is the host?";
    return world;
}

/// Does what the game does when the friend closes it in the middle of a shift.
inline void Quit() {
    pace.End();
    Application::QuittingNow()();
}

/// Lets the friend join the host's crew, and returns the world; null unless this was started as the second
/// program. Pass `known` if the host's world already has the friend's signed contract; otherwise one is
/// signed for them.
inline VaelWorld* ComeIn(bool known = false) {
    const char* code = getenv(CodeVariable);
    if (!code) return nullptr;
    TestGame::StartFresh();
    Time::UseTestClock(1000); // the friend's computer has been running for longer
    pace.line = PaceLine;
    KeepPace();
    // The friend has the same identity each time.
    files::CreateFolder(Application::Facts().dataFolder);
    files::WriteSecret(Application::Facts().dataFolder + "/device.key", std::vector<uint8_t>(32, 7));
    VaelSession::SetCurtain({Show, [] { return waiting != nullptr; }});
    VaelOnline::GoOnline();
    VaelCrewSession::Create();
    Came([] { return VaelOnline::Initialized(); }, 10);
    if (!known) VaelNewHire::Skip(HeldContract::Crew);
    return Join(code);
}

/// A host who sits in a van, out in the open.
struct Driver : Host {
    VaelWorld& world = game.World();
    Ref<VaelPrototypeVehicle> van;

    Driver() {
        world.money.SetTeamDollars(100'000);
        MoonPlace here = game.Player().Where();
        here.Turn(180);
        auto ground = [&](Vec3 offset) {
            Vec3 up = MoonPlace::UpAt(here.Offset(offset));
            return up * (world.ground.MeshGround(up) + offset.y);
        };
        StructurePlan plan{.kind = structure::Garage,
                           .position = ground({-60, 0, 60}),
                           .rotation = here.Rotation(),
                           .hint = {}};
        StructureId garage;
        constexpr int Van = VaelPrototypeCatalog::CrewTransport;
        Answer built = world.structures.Build(PlayerId::Host(), plan, plan.position, &garage);
        EXPECT_TRUE(built) << built.Text();
        EXPECT_TRUE(world.vehicles.TryBuyVehicle(PlayerId::Host(), garage, Van));
        StorageId id = StorageId::Vehicle(garage, Van, PlayerId::Host());
        world.vehicles.holders.BringOut(id, ground({0, 0.5f, 12}), here.Rotation());
        auto& fleet = *world.Object().Get<VaelFleet>();
        EXPECT_TRUE(Came([&] { return fleet.Own(id) != nullptr; }, 5));
        van = fleet.Own(id);
        game.Player().Teleport(DVec3(ground({-3, 1, 12})));
        EXPECT_TRUE(Came([&] { return bool(van->Enter(game.Player())); }, 5));
    }
};
