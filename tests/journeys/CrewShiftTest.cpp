// Two friends play together, each in a program of their own.
#include "AtHome.h"
#include "engine/core/Log.h"
#include "engine/core/Writer.h"
#include "engine/physics/Body.h"
#include "journeys/RandomDeeds.h"
#include "journeys/TwoPrograms.h"
#include "play/leisure/chess/VaelChessTable.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "play/leisure/lounge/VaelLoungePlayer.h"
#include "play/onboarding/VaelEnding.h"
#include "play/player/prompts/Prompts.h"
#include "play/vehicles/VaelRunOver.h"
#include "play/vehicles/fleet/VaelRemoteVehicle.h"
#include "rules/regions/VaelRegions.h"
#include "services/crew/VaelNet.h"
#include "services/crew/VaelSharedClock.h"
#include "world/capsules/WorldCapsules.h"
#include "world/conveyors/WorldBelts.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldPurchases.h"
#include "world/save/VaelSaveSlots.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

#include <cmath>
#include <cstdlib>
#include <cstring>
#include <gtest/gtest.h>
#include <random>

namespace {

// Places with dust, as the ground next to the collector is bare. The host sweeps the first and the guest the
// second; the host's game cleans the third without telling the guest's.
const Vec3 HostSwept = Normalize(Vec3(0.02f, 1, 0.004f)), GuestSwept = Normalize(Vec3(0.02f, 1, 0.012f)),
           Untold = Normalize(Vec3(0.026f, 1, -0.004f));

float Left(const VaelWorld& world, Vec3 place) { return world.dust.RemainingAt(place); }

/// This program's player goes to a place and sweeps there.
void Sweep(VaelWorld& world, Vec3 place) {
    FindFirst<VaelWalker>()->Teleport(DVec3(place * (world.settings.radius + 2)));
    ToolStroke stroke;
    stroke.inventory = PlayerId(VaelCrew::LocalPlayerId());
    CrewStroke& shape = stroke.shape;
    shape.from = shape.to = place * world.settings.radius;
    shape.from += Vec3(0, 0, -0.2f);
    shape.fromRight = shape.toRight = Right;
    shape.width = 1;
    shape.depth = 0.5f;
    shape.dose = 1;
    shape.edge = 0.1f;
    ASSERT_TRUE(world.strokes.Queue(stroke));
}

} // namespace

TEST(CrewShift, TwoProgramsSweepTheSameMoon) {
    Host host;
    VaelWorld& world = host.game.World();
    Sweep(world, HostSwept);
    ASSERT_TRUE(Came([&] { return Left(world, HostSwept) < 0.1f; }, 10));
    host.game.Equip("toothbrush");
    host.Invite("Sweeper");
    for (auto& member : VaelLobby::Members()) EXPECT_FALSE(member.look.empty()) << member.name;
    EXPECT_TRUE(Came([&] { return Left(world, GuestSwept) < 0.1f; }, 20)) << "his sweeping isn't seen";
    world.strokes.CleanAt(Untold * world.settings.radius, 6, 1); // sends no stroke to the friend
    host.SeeOff();
}

TEST(CrewShift, DISABLED_Sweeper) {
    VaelWorld* world = ComeIn();
    if (!world) GTEST_SKIP();
    EXPECT_LT(Left(*world, HostSwept), 0.1f) << "what the host swept before";
    EXPECT_GT(Left(*world, GuestSwept), 0.9f);
    EXPECT_GT(Left(*world, Untold), 0.9f);
    EXPECT_TRUE(Crewmate()->OnCrewVael());
    SceneObject* tool = nullptr;
    EXPECT_TRUE(Came(
        [&] {
            tool = Crewmate()->Object().FindDeep("Held tool - third person");
            return tool && tool->Active();
        },
        2))
        << "what the host took before";
    Sweep(*world, GuestSwept);
    EXPECT_TRUE(Came([&] { return Left(*world, Untold) < 0.1f; }, 40)) << "the host's ground repairs his";
    EXPECT_TRUE(VaelSharedClock::Ready());
    Quit();
}

namespace {

/// The texts that rise from places in the world, such as a payment, as this program's player sees them.
struct Seen {
    std::vector<std::string> words;
    Seen() { FindFirst<Prompts>()->Gained.Add(this, &Seen::Note); }
    ~Seen() { FindFirst<Prompts>()->Gained.Remove(this, &Seen::Note); }
    void Note(DVec3, std::string_view text, bool) { words.emplace_back(text); }
    bool operator()(std::string_view text) const { return std::ranges::find(words, text) != words.end(); }
};

/// Makes a vehicle jump high enough for a paid trick.
void Jump(VaelPrototypeVehicle& vehicle) {
    vehicle.Object().Get<Body>()->SetVelocity(MoonPlace::UpAt(vehicle.Object().ExactPosition()) * 3.5f);
}

} // namespace

// Each player jumps with the van and is paid for it, and the other one sees that. Then the friend quits at
// full speed.
TEST(CrewShift, TwoProgramsSeeEachOthersTricks) {
    Driver host;
    host.Invite("Jumper");
    Seen seen;
    Pass(1);
    Decimal before = host.world.money.Balance();
    Jump(*host.van);
    ASSERT_TRUE(Came([&] { return host.world.money.Balance() > before; }, 15)) << "nobody pays him";
    host.van->Exit();
    EXPECT_TRUE(Came([&] { return seen("BIG AIR!"); }, 60)) << "he doesn't see his friend's";
    EXPECT_TRUE(seen("+$0.50"));
    Pass(2);
    EXPECT_EQ(host.world.money.Balance(), before + 1);
    host.SeeOff();
    Pass(3);
    Vec3 van = host.world.vehicles.All().begin()->second.position;
    EXPECT_LT(Distance(DVec3(van), pace.friends.place), 3) << "it jumps back when he quits at the wheel";
}

TEST(CrewShift, DISABLED_Jumper) {
    VaelWorld* world = ComeIn();
    if (!world) GTEST_SKIP();
    Seen seen;
    VaelWalker& player = *FindFirst<VaelWalker>();
    auto van = [] { return FindFirst<VaelRemoteVehicle>(); };
    ASSERT_TRUE(Came([&] { return van() != nullptr; }, 10));
    MoonPlace beside(van()->Object().ExactPosition(), van()->Object().ForwardAxis());
    player.Teleport(beside.Offset({5, 1, 0}));
    EXPECT_TRUE(Came([&] { return seen("BIG AIR!"); }, 20)) << "he doesn't see the host's";
    Pass(1); // until the host's pay has also arrived here
    Decimal before = world->money.Balance();
    StorageId id = van()->Storage();
    auto& fleet = *world->Object().Get<VaelFleet>();
    auto drives = [&] { return fleet.Own(id) && fleet.Own(id)->IsDriven(); };
    ASSERT_TRUE(Came([&] { return drives() || (van() && van()->Enter(player) && false); }, 20))
        << "the host doesn't leave it to him";
    Pass(1);
    Jump(*fleet.Own(id));
    EXPECT_TRUE(Came([&] { return world->money.Balance() > before; }, 15)) << "nobody pays him";
    Pass(3);
    EXPECT_EQ(world->money.Balance(), before + Decimal(std::string_view("0.5")));
    Input::SetKey(Key::W, true);
    Pass(4);
    pace.own.place = fleet.Own(id)->Object().ExactPosition();
    OneFrame(); // tells the host's program this place
    Quit();
}

// The host drives a friend around, lets them out and runs them over.
TEST(CrewShift, TwoProgramsRideInOneVehicle) {
    Driver host;
    VaelPrototypeVehicle& van = *host.van;
    host.Invite("Passenger");
    van.Steer(VehicleControls{.throttle = 0.5f, .steer = 0.4f});
    ASSERT_TRUE(Came([] { return Crewmate() && Crewmate()->Latest().seat > 0; }, 30)) << "he didn't get in";
    EXPECT_EQ(Crewmate()->Latest().vehicle, van.Storage());
    Pass(0.5);
    Vec3 seat = van.Object().PointToLocal(Crewmate()->Object().Position());
    double slipped = 0;
    Came(
        [&] {
            Vec3 now = van.Object().PointToLocal(Crewmate()->Object().Position());
            slipped = std::max(slipped, double(Distance(now, seat)));
            return false;
        },
        2);
    EXPECT_LT(slipped, 0.3) << "he doesn't stay on his seat";
    van.Steer(VehicleControls{.brake = true});

    ASSERT_TRUE(Came([] { return Crewmate() && Crewmate()->Latest().seat == 0; }, 30)) << "he didn't get out";
    Pass(1); // the friend steps in front of the van
    van.Steer(VehicleControls{.throttle = 1});
    EXPECT_TRUE(Came([] { return Crewmate() && Crewmate()->Latest().flags & CrewPose::Flattened; }, 10));
    van.Steer(VehicleControls{.brake = true});
    host.SeeOff();
}

TEST(CrewShift, DISABLED_Passenger) {
    VaelWorld* world = ComeIn();
    if (!world) GTEST_SKIP();
    auto van = [] { return FindFirst<VaelRemoteVehicle>(); };
    ASSERT_TRUE(Came([&] { return van() && van()->Driven() && Length(van()->Velocity()) > 2; }, 20));
    EXPECT_EQ(van()->Driver(), Crewmate()->DisplayName());
    EXPECT_NE(van()->Label().find(Crewmate()->DisplayName()), std::string::npos) << van()->Label();

    // The van must move evenly from frame to frame.
    DVec3 last = van()->Object().ExactPosition();
    double way = 0;
    std::vector<float> jerks;
    float speed = 0;
    Came(
        [&] {
            DVec3 now = van()->Object().ExactPosition();
            double moved = Distance(now, last);
            float shown = Time::UnscaledDelta() > 0 ? float(moved) / Time::UnscaledDelta() : 0;
            if (way > 0) jerks.push_back(std::abs(shown - speed));
            way += moved;
            last = now;
            speed = shown;
            return false;
        },
        4);
    std::ranges::sort(jerks);
    EXPECT_GT(way, 8);
    EXPECT_LT(jerks[jerks.size() * 9 / 10], 0.8f) << "it stutters"; // change of speed between frames, m/s

    VaelWalker& player = *FindFirst<VaelWalker>();
    Answer in = VaelVehiclePassenger::Board(player, *van());
    ASSERT_TRUE(in) << in.Text();
    ASSERT_TRUE(Came([&] { return Length(van()->Velocity()) < 0.1f; }, 30)) << "he never stops";
    player.Object().Get<VaelVehiclePassenger>()->GetOut();
    Pass(0.3);
    MoonPlace before(van()->Object().ExactPosition(), van()->Object().ForwardAxis());
    player.Teleport(before.Offset({0, 1, 12}));
    EXPECT_TRUE(Came([&] { return VaelRunOver::IsFlat(player.Object()); }, 20)) << "it went through him";
    Pass(1);
    Quit(); // while the player is still lying there
}

// A friend's broken game sends what no real game would, on every channel. The host must play on.
TEST(CrewShift, ARascalHarmsNobody) {
    LogCapture log;
    Host host;
    host.Invite("Rascal");
    host.game.Hold(Key::W);
    host.SeeOff();
    host.game.LetGo(Key::W);
    for (auto& line : log.Lines())
        EXPECT_TRUE(line.level != LogLevel::Error || line.text.find("refused") != line.text.npos)
            << line.text;
    EXPECT_TRUE(host.game.Player().Running());
    EXPECT_LT(std::abs(Length(host.game.Position()) - 2000), 100) << "he was sent flying";
}

// VAEL_FUZZ_MINUTES sets for how many minutes the broken game sends messages.
TEST(CrewShift, DISABLED_Rascal) {
    if (!ComeIn()) GTEST_SKIP();
    const char* asked = getenv("VAEL_FUZZ_MINUTES");
    uint64_t to = VaelCrew::HostId();
    std::mt19937 random(3);
    auto send = [&](int channel, std::vector<uint8_t> bytes, size_t head) {
        static const float Odd[] = {0, -1, 1, 2000, -2000, 1e9f, 1e30f, -1e38f, 1e-40f, NAN, INFINITY};
        for (int changes = int(random() % 4); changes > 0 && bytes.size() >= head + 4; changes--) {
            size_t at = head + random() % (bytes.size() - head - 3);
            // Replaces four bytes that belong together: near the beginning of a pose, they are one number.
            if (random() % 2)
                std::memcpy(&bytes[head + (at - head) / 4 * 4], &Odd[random() % std::size(Odd)], 4);
            else
                bytes[at] = uint8_t(random());
        }
        if (random() % 20 == 0) bytes.resize(random() % (bytes.size() + 1));
        VaelNet::Send(to, bytes, channel, channel != VaelNet::Poses);
    };
    Came(
        [&] {
            for (int i = 0; i < 5; i++) {
                CrewPose pose = Crewmate() ? Crewmate()->Latest() : CrewPose();
                pose.sections = 1;
                pose.flags = uint8_t(random());
                pose.gear = uint8_t(random());
                pose.lounge = uint8_t(random());
                pose.coffee = uint8_t(random());
                pose.tool = random() % 2 ? "broom" : "<size=900%>";
                if (random() % 3 == 0) {
                    pose.vehicle = "garage/1/1/local";
                    pose.seat = uint8_t(random() % 8);
                }
                Writer writer;
                writer(pose);
                send(VaelNet::Poses, writer.Take(), 2);
                std::vector<uint8_t> word(2 + random() % 200);
                for (uint8_t& byte : word) byte = uint8_t(random());
                send(random() % 2 ? VaelNet::Poses : VaelNet::Words, word, 0);
                if (word.size() > 2) word[1] = 38;
                send(VaelNet::Words, word, 2);
            }
            return false;
        },
        asked ? std::atof(asked) * 60 : 3);
    EXPECT_TRUE(VaelNet::Connected(to)) << "poses and words are left out; the line stays";
    for (int i = 0; i < 50; i++) {
        std::vector<uint8_t> word(1 + random() % 50);
        for (uint8_t& byte : word) byte = uint8_t(random() % 8);
        VaelNet::Send(to, word, VaelNet::Transfer, true);
    }
    Pass(1);
    Quit();
}

namespace {

/// A checksum of the structures, belts and capsules, which must be the same in both worlds.
uint64_t SumOf(const VaelWorld& world) {
    uint64_t sum = 0;
    auto add = [&](const auto& rows) {
        for (auto& row : rows) sum += FieldHash::Of(row);
        sum = sum * 31 + std::size(rows);
    };
    add(world.structures.All());
    add(world.belts.All());
    add(world.capsules.All());
    return sum;
}

void ActFor(RandomDeeds& deeds, double seconds) {
    for (double end = Time::Unscaled() + seconds; Time::Unscaled() < end && pace.line >= 0;) deeds.Act();
}
/// Waits until both worlds are the same, while neither player does anything.
void Agree(const TestGame& game) {
    EXPECT_TRUE(Came(
        [&] {
            pace.says = SumOf(game.World());
            return pace.says == pace.hears;
        },
        120))
        << "the worlds stay different";
    Pass(0.1);
}
/// Both players stand still where they have built. Once everything has come to rest, both computers must show
/// the same there.
void ExpectSameSights(RandomDeeds& deeds, const TestGame& game) {
    constexpr float Apart = 0.1f, Around = 25; // metres
    constexpr uint64_t Looked = 1;             // says that `sights` are there
    SCOPED_TRACE(deeds.Story());
    Vec3 middle(deeds.site.position);
    deeds.eyes.GetFree();
    game.Player().Teleport(deeds.site.position + DVec3(deeds.site.up * 2.0f));
    Pass(4);
    pace.sights = deeds.eyes.Sights(middle);
    pace.says = Looked;
    EXPECT_TRUE(Came([] { return pace.hears == Looked; }, 60)) << "the friend doesn't say what they see";
    for (auto& [thing, place] : pace.friendsSights) {
        if (Distance(place, middle) > Around) continue; // the friend stands some metres away
        auto own = pace.sights.find(thing);
        if (own == pace.sights.end())
            ADD_FAILURE() << "only the friend sees " << thing;
        else if (Distance(own->second, place) > Apart)
            ADD_FAILURE() << "the friend sees " << thing << " " << Distance(own->second, place) << " m away";
    }
    Pass(0.1);
}

} // namespace

// Both players do all kinds of things at one site, and their worlds stay the same.
TEST(CrewShift, TwoProgramsDoAnythingAtAll) {
    LogCapture log;
    Host host;
    host.game.World().money.SetTeamDollars(10'000'000);
    RandomDeeds deeds(host.game, PlaySeed());
    deeds.FinishSite();
    host.Invite("Anybody");
    ActFor(deeds, PlaySeconds());
    Agree(host.game);
    ExpectSameSights(deeds, host.game);
    std::printf("the host: %s\n", deeds.Done().c_str());
    host.SeeOff();
    for (auto& line : log.Lines()) EXPECT_NE(line.level, LogLevel::Error) << line.text;
}

TEST(CrewShift, DISABLED_Anybody) {
    LogCapture log;
    if (!ComeIn()) GTEST_SKIP();
    {
        TestGame game(TestGame::Running{});
        game.Player().ReturnToStation();
        game.Land();
        RandomDeeds deeds(game, PlaySeed() + 1000);
        ActFor(deeds, PlaySeconds());
        Agree(game);
        ExpectSameSights(deeds, game);
        std::printf("the guest: %s\n", deeds.Done().c_str());
    }
    Quit();
    for (auto& line : log.Lines()) EXPECT_NE(line.level, LogLevel::Error) << line.text;
}

TEST(CrewShift, AFriendSitsInTheComputersPlaceForAWhile) {
    using Player = VaelChessTable::Player;
    Host host;
    auto& lounge = AtHome<VaelGameLounge>();
    auto& table = *lounge.Object().InChildren<VaelChessTable>();
    auto opposite = [&](Player who) {
        return Came([&] { return table.Plays(VaelChessRules::Black) == who; }, 5);
    };
    host.game.Player().Object().Get<VaelLoungePlayer>()->Take(
        *lounge.SpotOf(VaelLoungeSpot::Kind::ChessWhite));
    ASSERT_TRUE(opposite(Player::Computer));
    host.Invite("Sitter");
    EXPECT_TRUE(opposite(Player::Crewmate));
    EXPECT_TRUE(opposite(Player::Computer)) << "nobody goes on with the game";
    host.SeeOff();
}

TEST(CrewShift, DISABLED_Sitter) {
    if (!ComeIn()) GTEST_SKIP();
    auto& player = *FindFirst<VaelLoungePlayer>();
    player.Take(*AtHome<VaelGameLounge>().SpotOf(VaelLoungeSpot::Kind::ChessBlack));
    Pass(2);
    player.Leave();
    Pass(8); // stays until the host has seen the seat become free
    Quit();
}

// The friend's program dies while they hold a new broom and a capsule: the host plays on, others may take the
// capsule, and the friend gets their broom back.
TEST(CrewShift, AFriendWhoseProgramDiesComesBack) {
    LogCapture log;
    Host host;
    VaelWorld& world = host.game.World();
    world.money.SetTeamDollars(10'000'000);
    RandomDeeds deeds(host.game, PlaySeed());
    deeds.FinishSite();
    host.Invite("Mortal");
    const PlayerId friendId(VaelCrew::PlayerId(VaelLobby::Members()[1].id));
    ActFor(deeds, 1000); // until the friend is gone
    int how = 0;
    EXPECT_EQ(waitpid(host.friends, &how, 0), host.friends);
    EXPECT_TRUE(WIFSIGNALED(how) && WTERMSIG(how) == SIGKILL) << how;
    pace.hears = 0;
    EXPECT_TRUE(Came([] { return VaelLobby::Members().size() == 1; }, 60)) << "he still belongs to the crew";
    for (auto& capsule : world.capsules.All())
        EXPECT_NE(world.capsules.Holder(capsule.id).player, friendId) << "nobody else can take it";

    host.Invite("Reborn");
    ActFor(deeds, 3);
    Agree(host.game);
    host.SeeOff();
    for (auto& line : log.Lines()) EXPECT_NE(line.level, LogLevel::Error) << line.text;
}

TEST(CrewShift, DISABLED_Mortal) {
    VaelWorld* world = ComeIn();
    if (!world) GTEST_SKIP();
    TestGame game(TestGame::Running{});
    game.Player().ReturnToStation();
    game.Land();
    PlayerId me = VaelCrew::LocalPlayerId();
    Answer bought = world->purchases.TryPurchaseTool(me, "household_broom");
    EXPECT_TRUE(bought) << bought.Text();
    RandomDeeds deeds(game, PlaySeed() + 1000);
    ActFor(deeds, 10);
    if (!world->capsules.InHand(me)) {
        CapsuleId capsule;
        Vec3 here(game.Position());
        EXPECT_TRUE(world->inventories.TryAssignTool(me, "household_broom", 0));
        world->inventories.Add(me, 3);
        EXPECT_TRUE(world->capsules.PackDustPortion(me, here, Normalize(here), 1, capsule));
        EXPECT_TRUE(world->capsules.CarryCapsule(me, capsule, here));
    }
    Pass(1);
    EXPECT_TRUE(world->capsules.InHand(me));
    kill(getpid(), HasFailure() ? SIGABRT : SIGKILL);
}

TEST(CrewShift, DISABLED_Reborn) {
    VaelWorld* world = ComeIn(true);
    if (!world) GTEST_SKIP();
    EXPECT_TRUE(world->inventories.OwnsTool(VaelCrew::LocalPlayerId(), "household_broom"));
    TestGame game(TestGame::Running{});
    Agree(game);
    Quit();
}

// The host starts the film, on a moon that was already clean when the friend came, and leaves before it ends.
// The friend must still see all of it.
TEST(CrewShift, TwoProgramsSeeTheEnding) {
    Host host;
    host.game.World().sections.FinishAllBut(-1);
    host.game.World().progress.MarkFilmSeen();
    host.game.Restart();
    host.Invite("Audience");
    Pass(1);
    EXPECT_FALSE(VaelEnding::Playing());
    VaelEnding::Play();
    EXPECT_TRUE(Came([] { return VaelEnding::Playing(); }, 1));
    Pass(10);
    VaelSession::ReturnToMenu();
    EXPECT_TRUE(Came([] { return pace.line < 0; }, 60)) << "he stays for ever";
    int result = -1;
    EXPECT_EQ(waitpid(host.friends, &result, 0), host.friends);
    EXPECT_EQ(result, 0) << "his own test failed";
    VaelSaveSlots::Delete(VaelSaveSlots::Active()); // other tests need dust
}

TEST(CrewShift, DISABLED_Audience) {
    if (!ComeIn()) GTEST_SKIP();
    EXPECT_TRUE(Came([] { return VaelEnding::Playing(); }, 20));
    EXPECT_TRUE(Came([] { return !VaelNet::Connected(VaelCrew::HostId()); }, 20)) << "the host has left";
    Pass(5);
    EXPECT_TRUE(VaelEnding::Playing());
    EXPECT_FALSE(VaelSession::Loading());
    EXPECT_TRUE(Came([] { return VaelSession::Loading(); }, 15)) << "it ends for him, too";
    EXPECT_EQ(VaelSession::TakeMessage().text, "");
    Quit();
}
