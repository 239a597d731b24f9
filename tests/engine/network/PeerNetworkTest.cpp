#include "engine/network/PeerNetwork.h"
#include "engine/core/Log.h"
#include "engine/network/BadLine.h"
#include "engine/network/Handshake.h"
#include "engine/network/LineFeed.h"
#include "engine/network/SealedSession.h"

#include <arpa/inet.h>
#include <gtest/gtest.h>

using namespace engine;

namespace {

struct Player {
    BadLine::Port port;
    KeyPair key = KeyPair::Make();
    PeerNetwork network;
    Player(BadLine& line, uint32_t ip, PeerNetwork::Options options = {})
        : port(line, {ip, 1}), network(key, port, std::move(options)) {}
    uint64_t Id() const { return network.OwnId(); }
    void Knows(Player& other) { network.Add(other.key.open, std::span(&other.port.own, 1)); }
};

struct Crew : BadLine {
    std::vector<std::unique_ptr<Player>> players;
    double frame = 1 / 60.0; ///< a frame's length in seconds
    Player& Join() {
        players.push_back(std::make_unique<Player>(*this, uint32_t(players.size() + 1)));
        for (auto& other : players) {
            if (other != players.back()) {
                other->Knows(*players.back());
                players.back()->Knows(*other);
            }
        }
        return *players.back();
    }
    void Run(
        double seconds, const std::function<void()>& then = [] {}) {
        for (double end = now + seconds; now < end; now += frame) {
            for (auto& player : players) player->network.Step(now);
            then();
        }
    }
};

std::vector<uint8_t> Text(size_t size, uint8_t first) {
    std::vector<uint8_t> text(size);
    for (size_t i = 0; i < size; i++) text[i] = uint8_t(first + i * 7);
    return text;
}

} // namespace

TEST(PeerNetwork, BringsMessagesOfAnyLengthInOrder) {
    Crew crew;
    Player &anna = crew.Join(), &ben = crew.Join();
    crew.Run(2);
    ASSERT_TRUE(anna.network.Connected(ben.Id()));
    ASSERT_TRUE(ben.network.Connected(anna.Id()));
    EXPECT_TRUE(anna.network.QualityOf(ben.Id()).direct);
    EXPECT_NEAR(anna.network.QualityOf(ben.Id()).roundTrip, 0.2f, 0.1f);

    size_t sizes[] = {1, 0, 1159, 1160, 1161, 3'000'000, 5};
    for (size_t i = 0; i < std::size(sizes); i++)
        EXPECT_TRUE(anna.network.Send(ben.Id(), 1, Text(sizes[i], uint8_t(i))));
    EXPECT_GT(anna.network.Waiting(ben.Id()), 3'000'000u);
    size_t came = 0;
    PeerNetwork::Message message;
    crew.Run(40, [&] {
        while (ben.network.Receive(1, message)) {
            EXPECT_EQ(message.from, anna.Id());
            ASSERT_EQ(message.bytes, Text(sizes[came], uint8_t(came))) << came;
            came++;
        }
    });
    EXPECT_EQ(came, std::size(sizes));
    EXPECT_EQ(anna.network.Waiting(ben.Id()), 0u);
}

TEST(PeerNetwork, ShortWordsPassALargeMessage) {
    Crew crew;
    Player &anna = crew.Join(), &ben = crew.Join();
    crew.Run(2);
    anna.network.Send(ben.Id(), 2, Text(20'000'000, 1));
    double latest = 0, asked = 0;
    bool waits = false;
    PeerNetwork::Message message;
    crew.Run(10, [&] {
        if (!waits) {
            waits = anna.network.Send(ben.Id(), 1, Text(20, 1));
            asked = crew.now;
        }
        if (!ben.network.Receive(1, message)) return;
        latest = std::max(latest, crew.now - asked);
        waits = false;
    });
    EXPECT_GT(latest, 0.05);
    EXPECT_LT(latest, 1.5);
}

// Everything that a host sends goes through one narrow uplink, and waits in one router's queue.
TEST(PeerNetwork, ACrewPlaysOnWhileAWorldGoesOverAHomesLine) {
    constexpr size_t World = 5'000'000;
    for (double rate : {60e3, 200e3, 1e6}) {
        SCOPED_TRACE(rate);
        Crew crew;
        crew.delay = 0.02;
        crew.shake = 0.005;
        crew.lost = 0.005;
        crew.rate = rate;
        Player &host = crew.Join(), &joins = crew.Join(), &plays = crew.Join();
        crew.Run(3);
        host.network.Send(joins.Id(), 2, Text(World, 1));
        int frames = 0, poses = 0, posesCame = 0, words = 0, lateWords = 0;
        bool came = false;
        PeerNetwork::Message message;
        crew.Run(World / rate * 1.4 + 2, [&] {
            frames++;
            for (Player* one : {&joins, &plays}) {
                if (frames % 4 == 0) poses += host.network.Send(one->Id(), 0, Text(100, 1), false);
                if (frames % 15 == 0) words += host.network.Send(one->Id(), 1, Text(100, uint8_t(frames)));
                while (one->network.Receive(0, message)) posesCame++;
                while (one->network.Receive(1, message))
                    lateWords += uint8_t(frames - message.bytes[0]) > 30; // 30 frames are half a second
            }
            came |= joins.network.Receive(2, message);
        });
        EXPECT_TRUE(came);
        EXPECT_GT(posesCame, poses * 0.95);
        EXPECT_LT(lateWords, words * 0.02);
    }
}

// Uneven frames delay answers. If that were taken for a full router, these friends would get next to nothing.
TEST(PeerNetwork, FriendsInOneHouseJoinSoonThoughTheirFramesAreUneven) {
    Crew crew;
    crew.delay = 0.002;
    crew.shake = 0;
    crew.lost = 0;
    Player &host = crew.Join(), &anna = crew.Join(), &ben = crew.Join();
    crew.Run(2);
    for (Player* joins : {&anna, &ben}) host.network.Send(joins->Id(), 2, Text(10'000'000, 1));
    std::exponential_distribution<double> longer(1 / 0.023);
    std::map<Player*, double> next;
    int came = 0;
    PeerNetwork::Message message;
    for (double end = crew.now + 20; crew.now < end; crew.now += 0.001) {
        for (auto& player : crew.players) {
            if (crew.now < next[player.get()]) continue;
            player->network.Step(crew.now);
            next[player.get()] = crew.now + 0.01 + longer(crew.random);
            came += player->network.Receive(2, message);
        }
    }
    EXPECT_EQ(came, 2);
}

// A fast host runs many frames between two answers of a shaky connection. It must not take each late answer
// for a full router.
TEST(PeerNetwork, AQuickHostsWorldComesAsSoonOverAShakyLine) {
    Crew crew;
    crew.delay = 0.002;
    crew.shake = 0.05;
    crew.lost = 0;
    Player &host = crew.Join(), &joins = crew.Join();
    crew.Run(2);
    host.network.Send(joins.Id(), 2, Text(10'000'000, 1));
    bool came = false;
    PeerNetwork::Message message;
    double began = crew.now;
    for (int i = 0; !came && crew.now < began + 60; i++, crew.now += 0.001) {
        host.network.Step(crew.now);
        if (i % 30 == 0) joins.network.Step(crew.now);
        came = joins.network.Receive(2, message);
    }
    EXPECT_LT(crew.now - began, 4.5);
}

// In the same house, answers arrive within a frame. The host must not send more and more before they show
// that the connection is full.
TEST(PeerNetwork, AQuickHostsWordsPassItsWorldInTheSameHouse) {
    Crew crew;
    crew.delay = crew.shake = 0.001;
    crew.lost = 0;
    crew.rate = 3e5;
    crew.frame = 1 / 240.0;
    Player &host = crew.Join(), &joins = crew.Join();
    crew.Run(4);
    host.network.Send(joins.Id(), 2, Text(2'000'000, 1));
    int frames = 0, latest = 0;
    PeerNetwork::Message message;
    crew.Run(5, [&] {
        int tenth = frames++ / 24;
        if (frames % 24 == 1) host.network.Send(joins.Id(), 1, Text(1, uint8_t(tenth)));
        while (joins.network.Receive(1, message)) latest = std::max(latest, tenth - message.bytes[0]);
    });
    EXPECT_GT(latest, 0);
    EXPECT_LT(latest, 5);
}

// Packets that follow a lost one wait at the receiver, whose buffer is limited.
TEST(PeerNetwork, ALostPacketFindsRoomOnAQuickLine) {
    Crew crew;
    crew.delay = 0.002;
    crew.shake = 0;
    crew.lost = 0.05;
    Player &anna = crew.Join(), &ben = crew.Join();
    crew.Run(2);
    anna.network.Send(ben.Id(), 2, Text(40'000'000, 1));
    bool came = false;
    PeerNetwork::Message message;
    crew.Run(30, [&] { came |= ben.network.Receive(2, message); });
    EXPECT_TRUE(came);
}

// A modified game can say goodbye in a way that keeps the connection open but removes its channels.
TEST(PeerNetwork, ALineWithoutChannelsTakesNothing) {
    std::unique_ptr<ENetHost, decltype(&enet_host_destroy)> host(enet_host_create(nullptr, 1, 1, 0, 0),
                                                                 enet_host_destroy);
    LineFeed feed(host->peers[0], 1, 0);
    feed.Send(2, Text(100, 1), 1);
    feed.Feed(1, 1);
    EXPECT_EQ(feed.Waiting(), 101u);
}

// The packet library believes what a packet says about itself. 600 kB of such packets took 3 GB of memory.
TEST(PeerNetwork, AModifiedGameCantFillTheMemory) {
    std::unique_ptr<ENetHost, decltype(&enet_host_destroy)> host(enet_host_create(nullptr, 1, 1, 0, 0),
                                                                 enet_host_destroy);
    LineFeed::SetUp(*host, 32'000);
    ENetPeer& line = host->peers[0];
    line.channels = static_cast<ENetChannel*>(enet_malloc(sizeof(ENetChannel)));
    *line.channels = {.incomingReliableSequenceNumber = 65'400};
    enet_list_clear(&line.channels->incomingReliableCommands);
    enet_list_clear(&line.channels->incomingUnreliableCommands);
    line.channelCount = 1;
    bool fromService = true;
    size_t searched = 0;
    // A datagram with a ping, a short packet, and another one of this kind
    auto harmless = [&](ENetProtocolCommand kind, unsigned number, uint32_t pieces = 1) {
        std::vector<uint8_t> datagram(2);
        auto add = [&](uint8_t kind, ENetProtocol command) {
            command.header.command = kind;
            auto* bytes = reinterpret_cast<const uint8_t*>(&command);
            datagram.insert(datagram.end(), bytes, bytes + enet_protocol_command_size(kind));
        };
        add(ENET_PROTOCOL_COMMAND_PING, {});
        add(ENET_PROTOCOL_COMMAND_SEND_UNSEQUENCED, {.sendUnsequenced = {.dataLength = htons(3)}});
        datagram.resize(datagram.size() + 3);
        if (kind == ENET_PROTOCOL_COMMAND_SEND_FRAGMENT)
            add(kind, {.sendFragment = {.startSequenceNumber = htons(uint16_t(number)),
                                        .fragmentCount = htonl(pieces),
                                        .totalLength = htonl(5000)}});
        else
            add(kind, {.header = {.reliableSequenceNumber = htons(uint16_t(number))}});
        return LineFeed::Harmless(*host, datagram, fromService, searched);
    };
    for (auto kind : {ENET_PROTOCOL_COMMAND_SEND_RELIABLE, ENET_PROTOCOL_COMMAND_SEND_FRAGMENT}) {
        EXPECT_TRUE(harmless(kind, 64'000)); // sent again, although it has arrived
        EXPECT_TRUE(harmless(kind, 65'700)); // the numbers begin again after 65,535
        EXPECT_FALSE(harmless(kind, 70'000));
    }
    EXPECT_TRUE(harmless(ENET_PROTOCOL_COMMAND_SEND_FRAGMENT, 65'401, 5));
    EXPECT_FALSE(harmless(ENET_PROTOCOL_COMMAND_SEND_FRAGMENT, 65'401, 1 << 20));
    EXPECT_FALSE(harmless(ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE, 65'401));

    // Other packets could get the numbers of its pieces, and would wait for ever.
    fromService = false;
    EXPECT_FALSE(harmless(ENET_PROTOCOL_COMMAND_SEND_FRAGMENT, 65'401, 5));

    // The library looks at all packets that come after a new one.
    ENetProtocol packet{
        .header = {.command = ENET_PROTOCOL_COMMAND_SEND_RELIABLE, .reliableSequenceNumber = 100}};
    enet_peer_queue_incoming_command(&line, &packet, nullptr, 0, ENET_PACKET_FLAG_RELIABLE, 0);
    searched = 0;
    EXPECT_TRUE(harmless(ENET_PROTOCOL_COMMAND_SEND_RELIABLE, 65'500));
    EXPECT_EQ(searched, 136u);
    EXPECT_TRUE(harmless(ENET_PROTOCOL_COMMAND_SEND_RELIABLE, 65'536 + 101));
    EXPECT_EQ(searched, 136u);
}

// Thousands of them may be under way while a lost one is repeated.
TEST(PeerNetwork, ManyShortMessagesComeSoonOverALossyLine) {
    Crew crew;
    crew.lost = 0.02;
    Player &anna = crew.Join(), &ben = crew.Join();
    crew.Run(2);
    anna.network.Send(ben.Id(), 2, Text(3'000'000, 1)); // shows how much the connection can carry
    while (anna.network.Waiting(ben.Id()) > 0 && crew.now < 60) crew.Run(0.1);
    for (int i = 0; i < 20'000; i++) anna.network.Send(ben.Id(), 1, Text(12, 1));
    int came = 0;
    PeerNetwork::Message message;
    crew.Run(2.5, [&] {
        while (ben.network.Receive(1, message)) came++;
    });
    EXPECT_EQ(came, 20'000);
}

TEST(PeerNetwork, PosesTellWhenTheyWereSent) {
    Crew crew;
    Player &anna = crew.Join(), &ben = crew.Join();
    crew.Run(2);
    int sent = 0, came = 0;
    double first = 0;
    PeerNetwork::Message pose;
    crew.Run(150, [&] {
        bool silent = crew.now > 50 && crew.now < 100; // without poses, the connection stays
        if (!silent && ++sent % 4 == 0) {
            double now = crew.now;
            std::vector<uint8_t> bytes(sizeof now);
            std::memcpy(bytes.data(), &now, sizeof now);
            anna.network.Send(ben.Id(), 0, bytes, false);
        }
        while (ben.network.Receive(0, pose)) {
            double stamped;
            std::memcpy(&stamped, pose.bytes.data(), sizeof stamped);
            if (came++ == 0) first = stamped - pose.sent;
            EXPECT_NEAR(stamped - pose.sent, first, 0.002);
        }
    });
    EXPECT_GT(came, sent / 4 * 0.9);
    EXPECT_LT(came, sent / 4);
}

TEST(PeerNetwork, NobodyElseGetsInOrBetween) {
    Crew crew;
    Player &anna = crew.Join(), &ben = crew.Join();
    Player stranger(crew, 77);
    stranger.Knows(anna);
    crew.spoil = [&](std::vector<uint8_t>& datagram) { // damages one datagram in four
        if (crew.random() % 4 == 0)
            datagram[crew.random() % datagram.size()] ^= uint8_t(1 + crew.random() % 255);
    };
    int came = 0;
    PeerNetwork::Message message;
    crew.Run(30, [&] {
        stranger.network.Step(crew.now);
        std::vector<uint8_t> rubbish(1 + crew.random() % 1399);
        for (uint8_t& byte : rubbish) byte = uint8_t(crew.random());
        if (rubbish.size() > 8) {
            rubbish[0] = uint8_t(crew.random() % 8);
            rubbish[2] = uint8_t(crew.random() % 8);
            rubbish[3] = 0;
        }
        crew.Carry(ben.port.own, anna.port.own, rubbish);
        if (anna.network.Connected(ben.Id())) ben.network.Send(anna.Id(), 1, Text(100, uint8_t(came)));
        while (anna.network.Receive(1, message)) {
            ASSERT_EQ(message.from, ben.Id());
            ASSERT_EQ(message.bytes.size(), 100u);
            came++;
        }
    });
    EXPECT_GT(came, 500);
    EXPECT_FALSE(anna.network.Connected(stranger.Id()));
    EXPECT_FALSE(stranger.network.Connected(anna.Id()));
}

TEST(PeerNetwork, AServicePassesOnWhatHasNoOtherWay) {
    Crew crew;
    auto service = std::make_unique<Player>(
        crew, 99,
        PeerNetwork::Options{.strangers = true, .mayRelay = [](uint64_t, uint64_t) { return true; }});
    Player &anna = crew.Join(), &ben = crew.Join();
    crew.cut = {{anna.port.own, ben.port.own}, {ben.port.own, anna.port.own}};
    for (Player* player : {&anna, &ben}) {
        player->network.Add(service->key.open, std::span(&service->port.own, 1), false);
        player->network.UseRelay(service->Id());
    }
    auto step = [&] { service->network.Step(crew.now); };
    crew.Run(4, step);
    ASSERT_TRUE(anna.network.Connected(service->Id()));
    ASSERT_TRUE(anna.network.Connected(ben.Id()));
    EXPECT_FALSE(anna.network.QualityOf(ben.Id()).direct);

    anna.network.Send(ben.Id(), 2, Text(500'000, 1)); // far too long for one packet
    PeerNetwork::Message message;
    crew.Run(10, step);
    EXPECT_TRUE(ben.network.Receive(2, message));

    // An attacker pretends to be the relay. The fields that a short message lacks must not be read from the
    // message before it.
    crew.Run(2, [&] {
        for (uint8_t slot = 1; slot < 9; slot++) {
            std::vector<uint8_t> bait(40, 0xee), shortWord(8, 5);
            bait[0] = 6;
            bait[9] = 3;
            bait[11] = slot;
            bait[12] = 0;
            crew.Carry(service->port.own, anna.port.own, bait);
            crew.Carry(service->port.own, anna.port.own, shortWord);
        }
        step();
    });
    EXPECT_TRUE(anna.network.Connected(ben.Id()));

    crew.cut.clear(); // now a direct connection is possible
    crew.Run(2, step);
    EXPECT_TRUE(anna.network.QualityOf(ben.Id()).direct);

    crew.cut = {{anna.port.own, ben.port.own}}; // it breaks in one direction; messages must still arrive
    int came = 0;
    double last = crew.now, longest = 0;
    crew.Run(20, [&] {
        step();
        ben.network.Send(anna.Id(), 1, Text(10, 1));
        anna.network.Send(ben.Id(), 1, Text(10, 1));
        while (ben.network.Receive(1, message)) {
            came++;
            longest = std::max(longest, crew.now - last);
            last = crew.now;
        }
    });
    EXPECT_TRUE(anna.network.Connected(ben.Id()));
    EXPECT_GT(came, 1100);
    EXPECT_LT(longest, 2);
}

// A modified game names somebody else's addresses as its own, and is only reached through the relay.
TEST(PeerNetwork, NobodyCanHaveCrewmatesFloodABystander) {
    Crew crew;
    Player service(crew, 99, {.strangers = true, .mayRelay = [](uint64_t, uint64_t) { return true; }});
    Player anna(crew, 1), thief(crew, 2);
    std::vector<std::unique_ptr<BadLine::Port>> bystander;
    for (uint16_t port = 1; port <= 16; port++) {
        bystander.push_back(std::make_unique<BadLine::Port>(crew, NetAddress{77, port}));
        anna.network.Add(thief.key.open, std::span(&bystander.back()->own, 1));
    }
    thief.network.Add(anna.key.open, {});
    for (Player* player : {&anna, &thief}) {
        player->network.Add(service.key.open, std::span(&service.port.own, 1), false);
        player->network.UseRelay(service.Id());
    }
    double began = crew.now;
    size_t bytes = 0, relayed = 0;
    PeerNetwork::Message message;
    crew.Run(30, [&] {
        for (Player* player : {&service, &anna, &thief}) player->network.Step(crew.now);
        if (anna.network.Waiting(thief.Id()) == 0) anna.network.Send(thief.Id(), 2, Text(100'000, 1));
        while (thief.network.Receive(2, message)) relayed += message.bytes.size();
        for (auto& port : bystander) {
            uint8_t buffer[1500];
            NetAddress from;
            while (auto size = port->Receive(from, buffer)) bytes += *size;
        }
    });
    EXPECT_GT(relayed, 500'000u);
    EXPECT_LT(bytes / (crew.now - began), 3000) << "bytes per second";
}

TEST(PeerNetwork, ALineIsMadeAgainAfterARestart) {
    Crew crew;
    Player &anna = crew.Join(), &ben = crew.Join();
    std::string told;
    anna.network.Changed.Add([&](uint64_t, bool connected) { told += connected ? '+' : '-'; });
    crew.Run(2);
    KeyPair key = ben.key;
    crew.players.pop_back();
    crew.Run(1);
    // The restarted game uses another port.
    auto again = std::make_unique<BadLine::Port>(crew, NetAddress{2, 7});
    PeerNetwork restarted(key, *again);
    restarted.Add(anna.key.open, std::span(&anna.port.own, 1));
    anna.network.Add(key.open, std::span(&again->own, 1));
    crew.Run(8, [&] { restarted.Step(crew.now); });
    EXPECT_EQ(told, "+-+");
    EXPECT_TRUE(restarted.Connected(anna.Id()));
}

TEST(PeerNetwork, AMachineMayStandStillOrSleep) {
    Crew crew;
    Player &anna = crew.Join(), &ben = crew.Join();
    int broken = 0;
    anna.network.Changed.Add([&](uint64_t, bool connected) { broken += !connected; });
    std::map<Player*, double> slept;
    auto run = [&](double seconds, Player* still = nullptr) {
        for (double end = crew.now + seconds; crew.now < end; crew.now += 1 / 60.0) {
            for (Player* player : {&anna, &ben})
                if (player != still) player->network.Step(crew.now - slept[player]);
        }
    };
    run(5);
    crew.lost = 0;
    for (int i = 0; i < 10; i++) {
        run(12, i % 2 ? &anna : &ben);
        run(5);
    }
    EXPECT_EQ(broken, 0);
    crew.lost = 0.05;
    for (Player* sleeper : {&anna, &ben}) {
        Player& awake = sleeper == &anna ? ben : anna;
        run(45, sleeper);
        slept[sleeper] += 45; // its clock stood still as well, so the connection seems intact to it
        ASSERT_FALSE(awake.network.Connected(sleeper->Id()));
        run(20);
        EXPECT_TRUE(awake.network.Connected(sleeper->Id()));

        run(60, sleeper);
        awake.network.Remove(sleeper->Id()); // as if the crew had removed the sleeping player
        run(1);
        awake.Knows(*sleeper);
        run(15);
        EXPECT_TRUE(awake.network.Connected(sleeper->Id()));
    }
}

// Messages that are repeated to a friend who doesn't answer must leave room for those to others.
TEST(PeerNetwork, WhoDoesntAnswerIsntFlooded) {
    Crew crew;
    // On a fast connection, unanswered packets are repeated sooner.
    crew.delay = 0.01;
    crew.shake = 0;
    Player &anna = crew.Join(), &ben = crew.Join();
    crew.Run(2);
    int words = 0, came = 0, before = crew.carried;
    auto talk = [&] { words += anna.network.Send(ben.Id(), 1, Text(200, 1)); };
    crew.cut = {{anna.port.own, ben.port.own}, {ben.port.own, anna.port.own}};
    crew.Run(12, talk);
    EXPECT_LT(crew.carried - before, 2000) << "datagrams, for 150 kB";
    crew.cut.clear();
    PeerNetwork::Message word;
    crew.Run(5, [&] {
        while (ben.network.Receive(1, word)) came++;
    });
    EXPECT_EQ(came, words);
}

// This connection works for only one second in thirteen. A peer with little to send would miss that second if
// it repeated everything at long intervals.
TEST(PeerNetwork, ALineLivesOnMoments) {
    Crew crew;
    crew.lost = 0;
    Player &anna = crew.Join(), &ben = crew.Join();
    int broken = 0;
    anna.network.Changed.Add([&](uint64_t, bool connected) { broken += !connected; });
    crew.Run(2);
    for (int i = 0; i < 10; i++) {
        crew.cut = {{anna.port.own, ben.port.own}, {ben.port.own, anna.port.own}};
        crew.Run(12);
        crew.cut.clear();
        crew.Run(1);
    }
    EXPECT_EQ(broken, 0);
}

// When a suspended computer goes on, the messages that were waiting arrive first. Their times must not lie in
// the future, or the poses after them would be dropped as outdated.
TEST(PeerNetwork, TimeGoesOnAfterAMachineStoodStillOrSlept) {
    for (bool clocksSleep : {false, true}) {
        Crew crew;
        Player &anna = crew.Join(), &ben = crew.Join();
        std::map<Player*, double> last, slept;
        PeerNetwork::Message pose;
        auto run = [&](double seconds, Player* still = nullptr) {
            for (double end = crew.now + seconds; crew.now < end; crew.now += 1 / 15.0) {
                for (Player* player : {&anna, &ben}) {
                    if (player == still) continue;
                    player->network.Step(crew.now - slept[player]);
                    player->network.Send((player == &anna ? ben : anna).Id(), 0, Text(9, 1), false);
                    while (player->network.Receive(0, pose)) {
                        EXPECT_TRUE(clocksSleep || pose.sent < crew.now + 0.2);
                        EXPECT_GT(pose.sent, last[player] - 0.3);
                        last[player] = pose.sent;
                    }
                }
            }
        };
        run(10);
        for (int i = 0; i < 8; i++) {
            Player& still = i % 2 ? anna : ben;
            run(45, &still);
            if (clocksSleep) slept[&still] += 45;
            run(20);
            for (auto [player, sent] : last) EXPECT_TRUE(clocksSleep || sent > crew.now - 0.5);
        }
    }
}

// An attacker has recorded how a player began connections, and repeats those messages while that player tries
// to reconnect.
TEST(PeerNetwork, OldGreetingsKeepNobodyOut) {
    Crew crew;
    std::set<std::vector<uint8_t>> greetings;
    crew.spoil = [&](std::vector<uint8_t>& datagram) {
        if (datagram[0] == handshake::Hello::Kind) greetings.insert(datagram);
    };
    Player &one = crew.Join(), &other = crew.Join();
    bool oneBegins = one.key.open < other.key.open;
    Player& stays = oneBegins ? other : one;
    KeyPair key = (oneBegins ? one : other).key;
    NetAddress place = (oneBegins ? one : other).port.own;
    crew.players.erase(crew.players.begin() + !oneBegins);
    auto comesBack = [&](const std::function<void()>& frame) {
        BadLine::Port port(crew, place);
        PeerNetwork restarted(key, port);
        restarted.Add(stays.key.open, std::span(&stays.port.own, 1));
        crew.Run(3, [&] {
            restarted.Step(crew.now);
            frame();
        });
        EXPECT_TRUE(restarted.Connected(stays.Id()));
    };
    for (int i = 0; i < 12; i++) comesBack([] {});
    crew.Run(20);
    crew.spoil = nullptr;
    ASSERT_GE(greetings.size(), 12u);
    comesBack([&] {
        for (auto& greeting : greetings) crew.Carry(place, stays.port.own, greeting);
    });
}

// Somebody on the way holds back the first datagrams of some sessions, and delivers them once a newer session
// is in use.
TEST(PeerNetwork, NobodyCanBringAnOldSessionBack) {
    Crew crew;
    crew.lost = 0;
    Player &anna = crew.Join(), &ben = crew.Join();
    std::vector<std::vector<uint8_t>> held;
    crew.spoil = [&](std::vector<uint8_t>& datagram) {
        if (datagram[0] == SealedSession::Kind) datagram.swap(held.emplace_back());
    };
    crew.Run(8);
    crew.spoil = nullptr;
    crew.Run(5);
    ASSERT_GT(held.size(), 1u);
    double last = crew.now, longest = 0;
    PeerNetwork::Message word;
    for (auto& datagram : held) {
        for (Player* to : {&anna, &ben})
            crew.Carry((to == &anna ? ben : anna).port.own, to->port.own, datagram);
        crew.Run(1, [&] {
            anna.network.Send(ben.Id(), 0, Text(9, 1), false);
            while (ben.network.Receive(0, word)) last = crew.now;
            longest = std::max(longest, crew.now - last);
        });
    }
    EXPECT_LT(longest, 0.5);
}

// Answering a greeting takes a quarter of a millisecond on the main thread, so the number of answers is
// limited.
TEST(PeerNetwork, WhoGreetsWithoutEndGetsFewAnswersAndKeepsNobodyOut) {
    for (bool known : {false, true}) {
        SCOPED_TRACE(known ? "by a crewmate" : "by a stranger with many keys");
        Crew crew;
        Player service(crew, 99, {.strangers = !known});
        BadLine::Port flood(crew, {77, 1});
        std::vector<KeyPair> keys;
        for (int i = 0; i < (known ? 1 : 50); i++) keys.push_back(KeyPair::Make());
        if (known) service.network.Add(keys[0].open, std::span(&flood.own, 1));
        std::vector<SealKey> shared;
        for (KeyPair& key : keys) shared.push_back(*key.SharedWith(service.key.open));

        Player honest(crew, 5);
        honest.network.Add(service.key.open, std::span(&service.port.own, 1), known);
        if (known) service.Knows(honest);
        handshake::Hello hello;
        int answers = 0;
        crew.Run(5, [&] {
            service.network.Step(crew.now);
            honest.network.Step(crew.now);
            uint8_t buffer[1500];
            NetAddress from;
            while (auto size = flood.Receive(from, buffer)) {
                answers += buffer[0] == handshake::Answer::Kind;
                if (auto cookie = handshake::Read<handshake::Cookie>({buffer, *size}))
                    hello.cookie = cookie->cookie;
            }
            for (int i = 0; i < 33; i++) {
                size_t who = crew.random() % keys.size();
                hello.open = keys[who].open;
                for (uint8_t& byte : hello.fresh) byte = uint8_t(crew.random());
                hello.tag = hello.TagBy(shared[who]);
                flood.Send(service.port.own, handshake::Write(hello));
            }
        });
        EXPECT_GT(answers, 10);
        EXPECT_LE(answers, 55);
        EXPECT_TRUE(honest.network.Connected(service.Id()));
    }
}

TEST(PeerNetwork, OneAddressTakesNotAllPlacesOfAService) {
    struct Key {
        BadLine::Port port;
        PeerNetwork network{KeyPair::Make(), port};
        Key(BadLine& line, uint16_t number) : port(line, {77, number}) {}
    };
    Crew crew;
    Player service(crew, 99, {.mostPeers = 80, .strangers = true});
    std::vector<std::unique_ptr<Key>> many;
    for (uint16_t i = 1; i <= 90; i++) {
        many.push_back(std::make_unique<Key>(crew, i));
        many.back()->network.Add(service.key.open, std::span(&service.port.own, 1), false);
    }
    auto step = [&] {
        service.network.Step(crew.now);
        for (auto& one : many) one->network.Step(crew.now);
    };
    crew.Run(15, step);
    Player honest(crew, 5);
    honest.network.Add(service.key.open, std::span(&service.port.own, 1), false);
    crew.Run(5, [&] {
        step();
        honest.network.Step(crew.now);
    });
    EXPECT_TRUE(honest.network.Connected(service.Id()));
}

// If a service sent to any address from which a datagram claims to come, a few forged datagrams could make it
// flood somebody else.
TEST(PeerNetwork, AServiceTalksOnlyToWhereItWasGreetedFrom) {
    Crew crew;
    Player service(crew, 99, {.strangers = true}), player(crew, 5);
    player.network.Add(service.key.open, std::span(&service.port.own, 1), false);
    auto run = [&](double seconds) {
        crew.Run(seconds, [&] {
            service.network.Step(crew.now);
            player.network.Step(crew.now);
        });
    };
    run(3);
    player.port.own.ip = 6;
    run(2);
    EXPECT_EQ(service.network.AddressOf(player.Id()).ip, 5u);
    // Now the player has really moved to the other address.
    crew.ports.erase({5, 1});
    crew.ports[{6, 1}] = &player.port;
    run(6);
    EXPECT_EQ(service.network.AddressOf(player.Id()).ip, 6u);
    EXPECT_TRUE(player.network.Connected(service.Id()));
}

TEST(PeerNetwork, WhoTalksWithoutEndLosesTheLine) {
    Crew crew;
    crew.delay = crew.shake = crew.lost = 0;
    Player &anna = crew.Join(), &ben = crew.Join();
    crew.Run(2);
    bool cut = false;
    ben.network.Changed.Add([&](uint64_t, bool connected) { cut |= !connected; });
    std::vector<uint8_t> word(4 << 20);
    for (int i = 0; i < 20; i++) anna.network.Send(ben.Id(), 1, word);
    for (int i = 0; i < 60 && !cut; i++) crew.Run(1);
    EXPECT_TRUE(cut);
    PeerNetwork::Message message;
    EXPECT_FALSE(ben.network.Receive(1, message));
}

TEST(PeerNetwork, EveryLineIsSoonMadeThoughMuchIsLost) {
    Crew crew;
    crew.lost = 0.3;
    for (int i = 0; i < 16; i++) crew.Join();
    crew.Run(20);
    for (auto& one : crew.players)
        for (auto& other : crew.players) EXPECT_TRUE(one == other || one->network.Connected(other->Id()));
}

TEST(PeerNetwork, SixteenStayTogetherForAnHour) {
    Crew crew;
    int broken = 0, words = 0, poses = 0, frames = 0;
    for (int i = 0; i < 16; i++) {
        crew.Join().network.Changed.Add([&](uint64_t, bool connected) { broken += !connected; });
    }
    crew.Run(15); // on this bad connection, some greetings are lost several times
    for (auto& one : crew.players)
        for (auto& other : crew.players) ASSERT_TRUE(one == other || one->network.Connected(other->Id()));
    // An hour takes a minute to simulate: VAEL_LONG_TESTS=1 plays all of it.
    double seconds = getenv("VAEL_LONG_TESTS") ? 3600 : 20;
    std::vector<uint8_t> pose(100), word(60);
    PeerNetwork::Message message;
    crew.Run(seconds, [&] {
        frames++;
        for (auto& one : crew.players) {
            for (auto& other : crew.players) {
                if (one == other) continue;
                if (frames % 4 == 0) one->network.Send(other->Id(), 0, pose, false);
                if (frames % 15 == 0) one->network.Send(other->Id(), 1, word);
            }
            while (one->network.Receive(0, message)) poses++;
            while (one->network.Receive(1, message)) words++;
        }
    });
    EXPECT_EQ(broken, 0);
    EXPECT_GT(poses, 16 * 15 * (frames / 4) * 0.93);
    EXPECT_GT(words, 16 * 15 * (frames / 15 - 10));
}

TEST(UdpSocket, CarriesALineBetweenTwoPrograms) {
    UdpSocket first, second;
    KeyPair keys[] = {KeyPair::Make(), KeyPair::Make()};
    PeerNetwork anna(keys[0], first), ben(keys[1], second);
    NetAddress here = *NetAddress::Find(Format("localhost:{}", first.Port()), 1),
               there{here.ip, second.Port()};
    anna.Add(keys[1].open, std::span(&there, 1));
    ben.Add(keys[0].open, std::span(&here, 1));
    for (int i = 0; i < 3000 && !(anna.Connected(ben.OwnId()) && ben.Connected(anna.OwnId())); i++) {
        anna.Step(i / 1000.0 + 1);
        ben.Step(i / 1000.0 + 1);
        usleep(1000);
    }
    EXPECT_TRUE(anna.Connected(ben.OwnId()));
    EXPECT_EQ(ben.AddressOf(anna.OwnId()), here);
}
