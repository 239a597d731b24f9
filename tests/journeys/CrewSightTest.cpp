// What each player sees of the other, whatever happens to their connection and their games.
#include "AtHome.h"
#include "engine/core/Log.h"
#include "journeys/TwoPrograms.h"
#include "play/leisure/bunks/VaelBunks.h"
#include "play/leisure/kitchen/VaelCoffee.h"
#include "play/leisure/kitchen/VaelKitchen.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "play/player/prompts/Prompts.h"
#include "services/crew/VaelNet.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldStations.h"
#include "world/economy/WorldPurchases.h"
#include "world/tools/WorldInventories.h"

#include <cstdio>
#include <deque>
#include <netinet/in.h>
#include <random>

namespace {

constexpr const char* RoundVariable = "VAEL_TEST_ROUND"; ///< holds the round in which the friend restarted
constexpr size_t Lately = 30;                            ///< frames by which a friend may be seen late

enum class Mishap { LineBreaks, GameEnds, GameDies, GameHangs, MachineSleeps, HostLeaves, Count };
enum class Pastime { Walk, Sweep, Carry, Drink, Climb, Lie, Sit, Drive, Count };

/// What happens in a round. Both programs make the same plan from the round's number.
struct Plan {
    Mishap mishap;
    Pastime host, guest;
    double before, seconds; ///< seconds of play until the mishap, and seconds that it lasts

    explicit Plan(unsigned round) : mishap(Mishap(round % unsigned(Mishap::Count))) {
        // With the default seed, six rounds include every mishap and every pastime.
        std::mt19937 random(PlaySeed() * 186848 + round);
        host = Pastime(random() % unsigned(Pastime::Count));
        guest = Pastime(random() % unsigned(Pastime::Count));
        before = 1 + double(random() % 20);
        constexpr double Seconds[] = {4, 10, 25, 50}; // after 30 s, connections and friends are given up
        seconds = Seconds[random() % std::size(Seconds)];
        // After half a minute the van returns to its owner, and a game that hung may have returned to the
        // menu.
        if (guest == Pastime::Drive || mishap == Mishap::GameHangs) seconds = std::min(seconds, 25.0);
    }
    std::string Text() const {
        constexpr const char* Mishaps[] = {"the line breaks",       "the guest's game ends",
                                           "the guest's game dies", "the guest's game hangs",
                                           "the guest's PC sleeps", "the host leaves"};
        constexpr const char* Pastimes[] = {"walks",  "sweeps", "carries", "drinks",
                                            "climbs", "lies",   "sits",    "drives"};
        return Format("The host {}, the guest {}; after {} s {} for {} s", Pastimes[int(host)],
                      Pastimes[int(guest)], before, Mishaps[int(mishap)], seconds);
    }
};

/// Describes what an astronaut is seen doing, whether it is the player's own or the friend's.
std::string Doing(SceneObject& astronaut, StorageId vehicle, int seat) {
    const AstronautState& state = astronaut.Get<VaelPlayerVisual>()->state;
    std::string text = state.carrying ? "carries a capsule"
                       : state.mug    ? "holds a mug"
                       : state.tool   ? "holds " + state.tool->toolId
                                      : "holds nothing";
    if (state.climbing) text += ", climbs";
    if (state.resting) text += state.lounge == AstronautState::Lounge::Nowhere ? ", lies" : ", sits";
    if (state.mounted) text += Format(", in seat {} of {}", seat, vehicle.Text());
    return text;
}

void TellOwn() {
    auto* player = pace.line >= 0 ? FindFirst<VaelWalker>() : nullptr;
    if (!player) return;
    const Ride* ride = player->Ridden();
    int seat = player->Passenger() ? player->Object().Get<VaelVehiclePassenger>()->Seat() : 0;
    auto& [place, crew, doing] = pace.own;
    place = player->Object().ExactPosition();
    std::snprintf(crew, sizeof crew, "%s", VaelLobby::Code().c_str());
    std::snprintf(doing, sizeof doing, "%s",
                  Doing(player->Object(), ride ? ride->Storage() : StorageId(), seat).c_str());
}

/// While this exists, the program's network socket neither sends nor receives anything.
class PulledPlug {
public:
    PulledPlug() {
        for (; file < 100; file++) {
            int kind = 0;
            socklen_t size = sizeof kind;
            if (getsockopt(file, SOL_SOCKET, SO_PROTOCOL, &kind, &size) == 0 && kind == IPPROTO_UDP) break;
        }
        int ends[2];
        EXPECT_EQ(socketpair(AF_UNIX, SOCK_DGRAM | SOCK_NONBLOCK, 0, ends), 0);
        kept = dup(file);
        EXPECT_EQ(dup2(ends[0], file), file);
        close(ends[0]);
        close(ends[1]);
    }
    ~PulledPlug() {
        for (char lost; recv(kept, &lost, 1, MSG_DONTWAIT) >= 0;) {
        }
        dup2(kept, file);
        close(kept);
    }

private:
    int file = 3, kept = -1;
};

/// This program's player. Both programs play the same rounds at the same time.
class Player {
public:
    Player(TestGame& game, bool hosts) : game(game), hosts(hosts) {
        Frame::Hook(FrameStep::Present, TellOwn);
        PlayerId me = VaelCrew::LocalPlayerId();
        if (!World().inventories.OwnsTool(me, "household_broom"))
            EXPECT_TRUE(World().purchases.TryPurchaseTool(me, "household_broom"));
        EXPECT_TRUE(World().inventories.TryAssignTool(me, "household_broom", 0));
    }

    /// Waits until the other program has also reached this point.
    void Meet() {
        pace.says = ++met;
        OneFrame(); // sends `says`
        Came([&] { return pace.line < 0 || pace.hears >= met; }, 300);
        ASSERT_GE(pace.hears, met) << "the friend's test has ended";
    }

    void Begin(Pastime what);
    void ExpectToSeeFriend();

    TestGame& game;
    const bool hosts;
    uint64_t met = 0;

private:
    VaelWorld& World() { return game.World(); }
    void Stop();
    void Drive();
    void GoOut();
};

void Player::Stop() {
    VaelWalker& player = game.Player();
    Input::ReleaseAll();
    auto* passenger = player.Object().Get<VaelVehiclePassenger>();
    auto* own = player.Driven() ? player.Driven()->Object().Get<VaelPrototypeVehicle>() : nullptr;
    if (own) own->Exit();
    if (passenger) passenger->GetOut();
    player.Object().Get<VaelLoungePlayer>()->Leave();
    player.GetUp();
    player.Object().Get<VaelCoffee>()->Drop();
    PlayerId me = VaelCrew::LocalPlayerId();
    if (CapsuleId held = World().capsules.InHand(me)) World().capsules.ReleaseCarriedCapsule(me, held);
    OneFrame();
}

/// Each player goes to their own side of the station, so that they don't run into anybody.
void Player::GoOut() {
    Vec3 up = Normalize(World().stations.All()[0].ToWorld({hosts ? 60.0f : -60.0f, 0, 60}));
    game.Player().Teleport(DVec3(up * (World().ground.MeshGround(up) + 1.5f)));
    game.Player().Face(Vec3(game.Position()) - World().stations.All()[0].place, 20);
    Pass(1); // the player may slide off capsules from earlier rounds
}

void Player::Drive() {
    StorageId van = World().vehicles.All().begin()->first;
    auto& fleet = *World().Object().Get<VaelFleet>();
    EXPECT_TRUE(Came(
        [&] {
            Ride* ride = fleet.Find(van);
            if (game.Player().Mounted() || !ride) return game.Player().Mounted();
            MoonPlace beside(ride->Object().ExactPosition(), ride->Object().ForwardAxis());
            if (Distance(game.Position(), beside.position) > 4)
                game.Player().Teleport(beside.Offset({3, 1, 0}));
            Answer in = ride->Driver().empty() ? ride->Enter(game.Player()) : ride->Board(game.Player());
            return in && game.Player().Mounted();
        },
        20))
        << "no seat";
    game.Hold(Key::W);
    game.Hold(Key::D);
}

void Player::Begin(Pastime what) {
    Stop();
    PlayerId me = VaelCrew::LocalPlayerId();
    switch (what) {
    case Pastime::Walk:
        GoOut();
        return game.Hold(Key::W);
    case Pastime::Sweep:
        GoOut();
        Input::SetMouseButton(MouseButton::Left, true);
        return game.Hold(Key::W);
    case Pastime::Carry: {
        GoOut();
        CapsuleId capsule;
        Vec3 here(game.Position());
        World().inventories.Add(me, 3);
        EXPECT_TRUE(World().capsules.PackDustPortion(me, here, Normalize(here), 1, capsule));
        EXPECT_TRUE(World().capsules.CarryCapsule(me, capsule, here));
        return game.Hold(Key::W);
    }
    case Pastime::Drink: {
        auto& coffee = *game.Player().Object().Get<VaelCoffee>();
        auto& kitchen = *FindFirst<VaelKitchen>();
        auto take = [&] {
            coffee.MakeCoffee(kitchen); // tries again if the friend was quicker
            return coffee.TakeCoffee(kitchen);
        };
        EXPECT_TRUE(Came(take, 30));
        GoOut();
        return game.Hold(Key::W);
    }
    case Pastime::Lie: {
        VaelBunks::Lying bed = FindFirst<VaelBunks>()->RestPose(hosts ? 0 : 1);
        return game.Player().Rest(bed.position, bed.rotation, bed.look);
    }
    case Pastime::Climb: {
        const WorldStations::Station& home = World().stations.All()[0];
        const VaelBunks::Ladder& ladder = FindFirst<VaelBunks>()->ladders[0];
        game.Player().Teleport(DVec3(home.ToWorld(ladder.foot + ladder.normal * 1.2f + Up * 1.1f)));
        game.Land();
        game.Player().LookAt(DVec3(home.ToWorld(ladder.foot + Up * 1.6f)));
        game.Hold(Key::W, hosts ? 1 : 2);
        EXPECT_TRUE(game.Player().Climbing());
        return;
    }
    case Pastime::Sit: {
        using Kind = VaelLoungeSpot::Kind;
        game.Player().Object().Get<VaelLoungePlayer>()->Take(
            *AtHome<VaelGameLounge>().SpotOf(hosts ? Kind::Seat : Kind::ChessWhite));
        EXPECT_TRUE(game.Player().Resting());
        return;
    }
    case Pastime::Drive:
    case Pastime::Count:
        return Drive();
    }
}

/// For a second, the friend must be seen doing what they do, where they were less than half a second ago.
void Player::ExpectToSeeFriend() {
    std::deque<SharedPace::Whereabouts> lately;
    for (size_t frames = 60 + Lately; frames > 0; frames--) {
        OneFrame();
        lately.push_back(pace.friends);
        if (lately.size() <= Lately) continue;
        lately.pop_front();
        std::string sees = "nobody";
        double away = 1e9;
        if (VaelRemotePlayer* friends = Crewmate()) {
            sees = Doing(friends->Object(), friends->Latest().vehicle, friends->Latest().seat);
            for (auto& was : lately)
                away = std::min(away, Distance(was.place, friends->Object().ExactPosition()));
            if (game.Player().Mounted() && friends->Latest().vehicle) away = 0; // both sit in the same van
        }
        if (away < 1 && sees == pace.friends.doing) continue;
        ADD_FAILURE() << (hosts ? "The host sees the guest " : "The guest sees the host ") << away
                      << " m away from where they are: " << sees << "; but they say: " << pace.friends.doing;
        return;
    }
}

unsigned Rounds() { return std::max(unsigned(Mishap::Count), unsigned(PlaySeconds() / 60)); }

/// Waits until both players are connected again. Then each must see the other.
void ExpectBothToSee(Player& player) {
    player.Meet();
    EXPECT_TRUE(Came(
        [] {
            return VaelLobby::Members().size() == 2 && Crewmate() && VaelNet::Connected(Crewmate()->NetId());
        },
        60))
        << "no line";
    player.Meet();
    Pass(1);
    player.ExpectToSeeFriend();
    player.Meet();
}

void LeaveAndComeBack(Host& host, double seconds) {
    Input::ReleaseAll();
    VaelSession::ReturnToMenu();
    Pass(seconds);
    host.game.Restart();
    host.FoundCrew();
}

/// Joins the host's new crew, after the host has left the old one.
void Follow() {
    std::string left = getenv(CodeVariable);
    ASSERT_TRUE(Came([] { return VaelSession::Loading(); }, 60)) << "he plays on without a host";
    Scenes::LoadNow(VaelSession::MenuScene);
    auto& code = pace.friends.crew;
    ASSERT_TRUE(Came([&] { return *code && code != left; }, 120));
    setenv(CodeVariable, code, true);
    Join(getenv(CodeVariable));
}

/// Stops this program for this many seconds, while the host's plays on.
void Sleep(double seconds) {
    for (double frames = seconds * 60; frames > 0; frames--) pace.Keep();
}

/// Makes the round's mishap happen to the guest.
void Suffer(const Plan& plan, unsigned round) {
    switch (plan.mishap) {
    case Mishap::LineBreaks: {
        PulledPlug plug;
        return Pass(plan.seconds);
    }
    case Mishap::GameEnds:
        Application::QuittingNow()();
        [[fallthrough]];
    case Mishap::GameDies:
        Sleep(plan.seconds);
        setenv(RoundVariable, std::to_string(round).c_str(), true);
        BecomeFriend("Friend");
    case Mishap::GameHangs:
        Sleep(plan.seconds);
        return Frame::Run(plan.seconds); // its clocks ran on meanwhile
    case Mishap::MachineSleeps: {
        PulledPlug plug;
        return Sleep(plan.seconds);
    }
    case Mishap::HostLeaves:
    case Mishap::Count:
        return Follow();
    }
}

} // namespace

TEST(CrewSight, FriendsSeeEachOtherWhateverHappens) {
    Driver host;
    host.Invite("Friend");
    Player player(host.game, true);
    for (unsigned round = 0; round < Rounds() && pace.line >= 0; round++) {
        Plan plan(round);
        SCOPED_TRACE(plan.Text());
        std::printf("%s\n", plan.Text().c_str());
        player.Begin(plan.host);
        player.Meet();
        Pass(plan.before);
        if (plan.mishap == Mishap::HostLeaves) {
            LeaveAndComeBack(host, plan.seconds);
            player.Begin(plan.host);
        }
        ExpectBothToSee(player);
    }
    host.SeeOff();
}

TEST(CrewSight, DISABLED_Friend) {
    const char* again = getenv(RoundVariable);
    if (!ComeIn(again)) GTEST_SKIP();
    TestGame game(TestGame::Running{});
    Player player(game, false);
    for (unsigned round = again ? unsigned(std::atoi(again)) : 0; round < Rounds() && pace.line >= 0;
         round++) {
        Plan plan(round);
        SCOPED_TRACE(plan.Text());
        player.Begin(plan.guest);
        if (std::exchange(again, nullptr)) {
            player.met = pace.hears - 1; // takes over the count of the host, who is already waiting
        } else {
            player.Meet();
            Pass(plan.before);
            if (HasFailure()) return; // a restarted program would forget the failure
            Suffer(plan, round);
            if (plan.mishap == Mishap::HostLeaves) player.Begin(plan.guest);
        }
        ExpectBothToSee(player);
    }
    Quit();
}

// A guest's world ends a minute after the host's last message. Until then, the guest must be warned again and
// again, because whatever they do in that time is lost.
TEST(CrewSight, NobodyIsLeftToWorkForAHostWhoIsGone) {
    Host host;
    host.Invite("Orphan");
    pace.says = 1;
    host.SeeOff();
}

TEST(CrewSight, DISABLED_Orphan) {
    if (!ComeIn()) GTEST_SKIP();
    EXPECT_TRUE(Await([] { return pace.hears == 1; })) << "nobody saw him come";
    static double told = 0; // when the last warning came, in unscaled time
    double untold = 0;
    {
        PulledPlug plug;
        told = Time::Unscaled();
        FindFirst<Prompts>()->Noticed.Add([](std::string_view, float) { told = Time::Unscaled(); });
        EXPECT_TRUE(Came(
            [&] {
                untold = std::max(untold, Time::Unscaled() - told);
                return VaelSession::Loading();
            },
            100))
            << "he plays on without a host";
    }
    EXPECT_LT(untold, 12);
    Quit();
}
