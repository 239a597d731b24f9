#include "play/crew/VaelCrewSession.h"
#include "AtHome.h"
#include "TestGame.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "play/crew/CrewJoin.h"
#include "play/crew/CrewPose.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/leisure/lounge/SpotTaken.h"
#include "play/leisure/lounge/VaelGameLounge.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelNet.h"
#include "services/crew/VaelOnline.h"
#include "services/crew/link/CrewLink.h"
#include "services/session/VaelBuildInfo.h"
#include "world/dust/masks/VaelCleanMask.h"
#include "world/dust/masks/WorldDust.h"
#include "world/ground/WorldChunk.h"
#include "world/save/CrewGround.h"
#include "world/save/CrewWorldCopy.h"

#include <gtest/gtest.h>
#include <random>

namespace {

/// A host's game, and the connection of a guest to it.
struct HostAndGuest {
    TestGame game{true};
    KeyPair key = KeyPair::Make();
    UdpSocket socket;
    PeerNetwork guest{key, socket, {.strangers = true}};

    HostAndGuest() {
        VaelOnline::GoOnline();
        VaelCrewSession::Create();
        EXPECT_TRUE(game.Await([] { return VaelOnline::Initialized(); }));
        VaelLobby::Create(VaelLobby::Privacy::CodeOnly, 4);
        EXPECT_TRUE(game.Await([] { return VaelLobby::InLobby(); }));
        CrewNews joined = VaelOnline::Link()->Crew();
        joined.members.push_back({.key = key.open});
        VaelOnline::Link()->Told(joined);
        NetAddress here{0x7f000001, socket.Port()};
        VaelOnline::Link()->Network().Add(key.open, {&here, 1}, false);
        EXPECT_TRUE(game.Await([&] {
            guest.Step(Time::Real());
            return guest.Connected(VaelOnline::NetId());
        }));
    }
    ~HostAndGuest() {
        VaelCrewSession::Instance()->Object().DestroyNow();
        VaelOnline::ResetState();
        VaelLobby::ResetState();
    }
};

} // namespace

// Over a home connection, sending a few megabytes can take longer than a guest waits before asking again.
TEST(VaelCrewSession, GroundThatIsOnItsWayIsNotSentAgain) {
    HostAndGuest crew;
    TestGame& game = crew.game;
    PeerNetwork& guest = crew.guest;
    uint64_t host = VaelOnline::NetId(), id = guest.OwnId();

    auto swept = std::make_shared<VaelChunkSnapshot>();
    std::mt19937 random(1);
    auto dust = std::make_shared<DustPage>();
    for (uint8_t& cell : *dust) cell = uint8_t(random());
    swept->pages.push_back({.key = 1, .data = dust, .raw = dust});
    auto reads = std::exchange(game.World().dust.readSaved, [swept](int) { return DoneTask(swept); });
    std::vector<int32_t> saved, came;
    for (auto& chunk : game.World().ground.Chunks()) {
        if (chunk->cleaning.mask || saved.size() == 2) continue;
        chunk->saving.archived = true;
        saved.push_back(chunk->id);
    }
    auto ask = [&](int32_t chunk) {
        Writer wanted;
        wanted(uint8_t(CrewJoin::Word::Wanted), int32_t(1), chunk);
        EXPECT_TRUE(guest.Send(host, VaelNet::Transfer, wanted.Take()));
    };
    auto listen = [&] {
        guest.Step(Time::Real());
        PeerNetwork::Message message;
        while (guest.Receive(VaelNet::Transfer, message))
            came.push_back(Reader(std::span(message.bytes).subspan(1)).Int32());
    };
    ask(saved[0]);
    ASSERT_TRUE(game.Await([&] {
        listen();
        return VaelNet::PendingReliable(id) > 50'000;
    }));
    // The chunks that the guest should get, in this order. Those that the loop adds hold hardly any data.
    std::vector<int32_t> needed{saved[0]};
    for (int32_t i = 0; i < 3; i++) {
        if (i < 2) ask(saved[0]);
        for (int32_t chunk = 100 + 12 * i; chunk < 112 + 12 * i; chunk++) {
            ask(chunk);
            needed.push_back(chunk);
        }
        listen();
        game.Frames(2);
    }
    needed.push_back(saved[1]);
    ask(saved[1]);
    EXPECT_TRUE(game.Await([&] {
        listen();
        return std::ranges::find(came, saved[1]) != came.end();
    }));
    EXPECT_TRUE(game.Await([&] {
        listen();
        return VaelNet::PendingReliable(id) == 0;
    }));
    EXPECT_EQ(came, needed);
    for (int32_t chunk : saved) game.World().ground.Chunks()[size_t(chunk)]->saving.archived = false;
    game.World().dust.readSaved = reads;
}

// If a crewmate's game crashes and they come back soon, they have been in the crew all the time.
TEST(VaelCrewSession, AChairIsFreeAgainAfterItsCrewmatesGameHasCrashed) {
    HostAndGuest crew;
    VaelLoungeSpot& chair = *AtHome<VaelGameLounge>().SpotOf(VaelLoungeSpot::Kind::ChessWhite);
    Machine guest{crew.guest.OwnId()};
    for (int told = 0; told < 20; told++) {
        crew.game.World().crew.On<SpotTaken>()({.spot = uint8_t(chair.number), .taken = true}, {guest});
        crew.game.Seconds(3);
        ASSERT_EQ(chair.Crewmate(), guest) << "they still say that they sit there";
    }
    EXPECT_TRUE(crew.game.Until([&] { return !chair.Crewmate(); }, 60));
    EXPECT_TRUE(VaelLobby::IsMember(guest.netId));
}

// The player stands still on something that moves, such as a belt or a vehicle.
TEST(VaelCrewSession, WhoIsCarriedAlongDoesntSeemToWalk) {
    HostAndGuest crew;
    MoonPlace start = crew.game.Player().Where();
    SceneObject& deck = SceneObject::Create("Deck");
    deck.SetPose(start.Offset({0, -0.8f, 0}), start.Rotation());
    deck.Add<BoxCollider>(Vec3(0), Vec3(8, 0.2f, 8));
    auto& body = deck.Add<Body>();
    body.SetKinematic(true);
    crew.game.Player().Teleport(start.Offset({0, 0.5f, 0}));
    crew.game.Land();

    auto& seen = VaelRemotePlayer::Spawn(crew.game.World(), 77);
    int poses = 0;
    EXPECT_TRUE(crew.game.Await([&] {
        body.MoveTo(body.ExactPosition() + DVec3(start.ahead * (2 / 60.0f)), body.Rotation());
        crew.guest.Step(Time::Real());
        PeerNetwork::Message message;
        while (crew.guest.Receive(VaelNet::Poses, message)) {
            if (message.bytes[0] != CrewPose::Kind) continue;
            CrewPose pose;
            Reader(message.bytes)(pose);
            seen.Receive(pose, Time::Unscaled());
            poses++;
        }
        return poses > 30;
    }));
    EXPECT_GT(Length(seen.Latest().velocity), 1.5f);
    EXPECT_LT(Length(seen.Object().Get<VaelPlayerVisual>()->state.velocity), 0.3f);
    seen.Object().Destroy();
    deck.Destroy();
}

TEST(VaelCrewSession, GroundThatNobodyNeedsYetWaitsWhileAFriendJoins) {
    TestGame game(true);
    VaelOnline::GoOnline();
    VaelCrewSession::Create();
    ASSERT_TRUE(game.Await([] { return VaelOnline::Initialized(); }));
    struct Crewmate {
        KeyPair key = KeyPair::Make();
        UdpSocket socket;
        PeerNetwork network{key, socket, {.strangers = true}};
    } host, joins;
    CrewNews crew{.what = CrewNews::What::Crew,
                  .crew = {.code = "ABC123", .facts = {{"version", VaelBuildInfo::Label()}}}};
    for (Crewmate* one : {&host, &joins}) crew.members.push_back({.key = one->key.open});
    auto copy = std::make_shared<CrewWorldCopy>();
    copy->ground = std::make_shared<CrewGround>();
    copy->ground->Expect(5);
    VaelCrew::Join("crew", host.network.OwnId());
    CrewWorldCopy::SetCurrent(copy);
    VaelLobby::Join("ABC123");
    VaelOnline::Link()->Told(crew);
    for (Crewmate* one : {&host, &joins}) {
        NetAddress here{0x7f000001, one->socket.Port()};
        VaelOnline::Link()->Network().Add(one->key.open, {&here, 1}, false);
    }

    bool asked = false;
    auto play = [&](int friendsSections) {
        for (Crewmate* one : {&host, &joins}) {
            one->network.Step(Time::Real());
            CrewPose pose;
            pose.sections = one == &host ? 0 : friendsSections;
            pose.position = Vec3(game.Position());
            Writer writer;
            writer(pose);
            one->network.Send(VaelOnline::NetId(), VaelNet::Poses, writer.Take(), false);
        }
        PeerNetwork::Message message;
        while (host.network.Receive(VaelNet::Transfer, message))
            asked |= message.bytes[0] == uint8_t(CrewJoin::Word::Wanted);
        return asked;
    };
    auto& crewmates = VaelCrewSession::Instance()->Crewmates();
    ASSERT_TRUE(game.Await([&] {
        play(-1);
        return crewmates.size() == 2;
    }));
    for (int i = 0; i < 30; i++) {
        play(-1);
        game.Frames(1);
    }
    EXPECT_FALSE(asked);
    EXPECT_TRUE(game.Await([&] { return play(0); }));

    VaelCrewSession::Instance()->Object().DestroyNow();
    CrewWorldCopy::SetCurrent(nullptr);
    VaelCrew::Leave();
    VaelOnline::ResetState();
    VaelLobby::ResetState();
}
