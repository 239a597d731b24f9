#include "services/crew/link/CrewLink.h"
#include "engine/network/BadLine.h"
#include "services/crew/service/CrewService.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {

/// Players and the service for their crews, connected by a simulated network that loses datagrams.
struct House : BadLine {
    struct Player {
        Port port;
        CrewLink link;
        std::vector<CrewNews> told;
        Player(House& house, NetAddress place) : port(house, place), link(KeyPair::Make(), port, place.port) {
            link.Told.Add([this](const CrewNews& news) { told.push_back(news); });
        }
        const std::string& Code() const { return link.Crew().crew.code; }
        CrewNews::Reason Refusal() const {
            return told.empty() ? CrewNews::Reason::None : told.back().reason;
        }
    };
    Port servicePort{*this, {1, CrewService::Port}};
    CrewService service{KeyPair::Make(), servicePort};
    std::vector<std::unique_ptr<Player>> players;

    Player& Arrive(bool knowsService = true) {
        return ArriveAt({uint32_t(players.size() + 2), 9}, knowsService);
    }
    Player& ArriveAt(NetAddress place, bool knowsService = true) {
        players.push_back(std::make_unique<Player>(*this, place));
        if (knowsService) players.back()->link.UseService(service.PublicKey(), servicePort.own);
        return *players.back();
    }
    void Run(double seconds) {
        for (double end = now + seconds; now < end; now += 1 / 60.0) {
            service.Step(now);
            for (auto& player : players) player->link.Step(now);
        }
    }
    void Found(Player& player) {
        player.link.Ask({.what = CrewAsk::What::Create, .capacity = 4});
        Run(2);
    }
    void Join(Player& player, const std::string& code) {
        player.link.Ask({.what = CrewAsk::What::Join, .code = code});
        Run(2);
    }
};

} // namespace

TEST(CrewLink, FriendsMeetByTheCode) {
    House house;
    auto &anna = house.Arrive(), &ben = house.Arrive();
    anna.link.Ask({.what = CrewAsk::What::Create,
                   .capacity = 2,
                   .crew = {{"name", "Anna's crew"}},
                   .own = {{"name", "Anna"}}});
    house.Run(3);
    ASSERT_EQ(anna.Code().size(), 6u);
    ben.link.Ask({.what = CrewAsk::What::Join, .code = anna.Code(), .own = {{"name", "Ben"}}});
    house.Run(3);
    ASSERT_EQ(ben.Code(), anna.Code());
    ASSERT_EQ(ben.link.Crew().members.size(), 2u);
    EXPECT_EQ(ben.link.Crew().members[0].facts.at("name"), "Anna");
    EXPECT_EQ(ben.link.Crew().crew.facts.at("name"), "Anna's crew");
    uint64_t annaId = anna.link.Network().OwnId();
    ASSERT_TRUE(ben.link.Network().Connected(annaId));
    uint8_t word[] = {5};
    ben.link.Network().Send(annaId, 1, word);
    house.Run(1);
    PeerNetwork::Message message;
    ASSERT_TRUE(anna.link.Network().Receive(1, message));
    EXPECT_EQ(message.from, ben.link.Network().OwnId());

    anna.link.Ask({.what = CrewAsk::What::ChangeCrew, .crew = {{"state", "shift"}}});
    house.Run(1);
    EXPECT_EQ(ben.link.Crew().crew.facts.at("state"), "shift");
    // Only the crew's owner may change it, and that is Anna.
    ben.link.Ask({.what = CrewAsk::What::ChangeCrew, .crew = {{"state", "lobby"}}});
    house.Run(1);
    EXPECT_EQ(anna.link.Crew().crew.facts.at("state"), "shift");

    auto& carl = house.Arrive();
    for (auto [code, reason] : {std::pair(anna.Code(), CrewNews::Reason::Full),
                                std::pair(std::string("AAAAAA"), CrewNews::Reason::Missing)}) {
        carl.link.Ask({.what = CrewAsk::What::Join, .code = code});
        house.Run(3);
        EXPECT_EQ(carl.Refusal(), reason);
    }
    for (int i = 0; i < 12; i++) carl.link.Ask({.what = CrewAsk::What::Join, .code = "AAAAAB"});
    house.Run(2);
    EXPECT_EQ(carl.Refusal(), CrewNews::Reason::TooOften);

    house.players.erase(house.players.begin()); // Anna's game crashes; after a while, Ben owns the crew
    house.Run(60);
    ASSERT_EQ(ben.link.Crew().members.size(), 1u);
    EXPECT_EQ(ben.link.Crew().members[0].facts.at("name"), "Ben");
}

// Anybody can make new keys for free, so wrong codes are counted by IP address. An attacker with many
// addresses still mustn't keep out players who enter the right code.
TEST(CrewLink, CodesCantBeTriedOut) {
    House house;
    house.lost = 0;
    auto& anna = house.Arrive();
    anna.link.Ask({.what = CrewAsk::What::Create, .capacity = 16});
    house.Run(2);
    std::string code = anna.Code();
    std::map<CrewNews::Reason, int> refusals;
    auto guess = [&](House::Player& thief, int times) {
        thief.link.Told.Add([&](const CrewNews& news) { refusals[news.reason]++; });
        for (int i = 0; i < times; i++) thief.link.Ask({.what = CrewAsk::What::Join, .code = "AAAAAA"});
    };
    for (uint16_t port = 1; port <= 14; port++) guess(house.ArriveAt({50, port}), 1);
    house.Run(8);
    EXPECT_EQ(refusals[CrewNews::Reason::Missing], 10);
    EXPECT_EQ(refusals[CrewNews::Reason::TooOften], 4);

    for (uint32_t ip = 100; ip < 110; ip++) guess(house.ArriveAt({ip, 1}), 10);
    house.Run(4);
    auto &ben = house.Arrive(), &carl = house.Arrive();
    ben.link.Ask({.what = CrewAsk::What::Join, .code = code});
    carl.link.Ask({.what = CrewAsk::What::Join, .code = "AAAAAA"});
    house.Run(3);
    EXPECT_EQ(ben.Code(), code);
    house.Join(carl, code);
    EXPECT_EQ(carl.Refusal(), CrewNews::Reason::TooOften);
    house.Run(60);
    house.Join(carl, code);
    EXPECT_EQ(carl.Code(), code);
}

// A founder may ask for a code, and gets another one if it is taken. That mustn't be a way to try out codes.
TEST(CrewLink, FoundingCrewsTriesOutFewCodes) {
    House house;
    house.lost = 0;
    auto& thief = house.Arrive();
    house.Run(1);
    int granted = 0;
    for (int i = 0; i < 105; i++) {
        std::string wish = i % 2 == 0 ? "AAAAAA" : "AAAAAB";
        thief.link.Ask({.what = CrewAsk::What::Create, .code = wish, .capacity = 4});
        house.Run(0.55);
        granted += thief.Code() == wish;
    }
    EXPECT_EQ(granted, 100);
}

// After a restart of the service, the crews of a whole school return at once, all from one address.
TEST(CrewLink, ASchoolsCrewsKeepTheirCodes) {
    House house;
    for (uint16_t port = 1; port <= 40; port++) house.ArriveAt({50, port});
    auto codeOf = [](size_t i) { return std::string("SCHL") + char('A' + i / 8) + char('A' + i % 8); };
    for (size_t i = 0; i < 40; i++)
        house.players[i]->link.Ask({.what = CrewAsk::What::Create, .code = codeOf(i), .capacity = 4});
    house.Run(20);
    for (size_t i = 0; i < 40; i++) EXPECT_EQ(house.players[i]->Code(), codeOf(i));
}

// The sender's address in a datagram can be forged. So a wrong code counts for the address at which its
// sender has proved to receive datagrams.
TEST(CrewLink, FalseAddressesHelpNobodyToTryOutCodes) {
    House house;
    house.lost = 0;
    auto &anna = house.Arrive(), &thief = house.Arrive();
    house.Found(anna);
    NetAddress own = thief.port.own;
    for (uint32_t ip = 200; ip < 212; ip++) {
        thief.port.own.ip = ip;
        thief.link.Ask({.what = CrewAsk::What::Join, .code = "AAAAAA"});
        house.Run(0.2);
    }
    thief.port.own = own;
    house.Join(thief, anna.Code());
    EXPECT_EQ(thief.Refusal(), CrewNews::Reason::TooOften);
}

TEST(CrewLink, WhoSignsInHearsTheOperatorsSettings) {
    House house;
    house.service.settings = {{"GameplayAdTimer", "90"}};
    auto& anna = house.Arrive();
    house.Run(2);
    ASSERT_FALSE(anna.told.empty());
    ASSERT_EQ(anna.told[0].settings.size(), 1u);
    EXPECT_EQ(anna.told[0].settings[0].value, "90");
}

// When a player's connection is cut for a minute, the service removes them from their crew. Once reconnected,
// they learn of it and may rejoin, even if the crew is closed to newcomers.
TEST(CrewLink, WhoWasSilentForLongComesBack) {
    House house;
    auto &anna = house.Arrive(), &ben = house.Arrive(), &carl = house.Arrive();
    house.Found(anna);
    std::string code = anna.Code();
    house.Join(ben, code);
    ASSERT_EQ(ben.Code(), code);
    anna.link.Ask({.what = CrewAsk::What::ChangeCrew, .openTo = 2});
    for (auto& [address, port] : house.ports)
        house.cut.insert({{address, ben.port.own}, {ben.port.own, address}});
    house.Run(60);
    EXPECT_EQ(anna.link.Crew().members.size(), 1u);
    house.cut.clear();
    house.Run(10);
    EXPECT_EQ(ben.Code(), "");
    ben.link.Ask({.what = CrewAsk::What::Join, .code = code});
    house.Run(3);
    EXPECT_EQ(ben.Code(), code);
    EXPECT_TRUE(ben.link.Network().Connected(anna.link.Network().OwnId()));
    house.Join(carl, code);
    EXPECT_EQ(carl.Refusal(), CrewNews::Reason::Closed);
}

TEST(CrewLink, AFounderComesBackToTheirClosedCrew) {
    House house;
    auto &anna = house.Arrive(), &ben = house.Arrive();
    house.Found(anna);
    std::string code = anna.Code();
    house.Join(ben, code);
    anna.link.Ask({.what = CrewAsk::What::ChangeCrew, .openTo = 2});
    anna.link.Ask({.what = CrewAsk::What::Leave});
    house.Run(2);
    EXPECT_EQ(ben.link.Crew().members.size(), 1u);
    house.Join(anna, code);
    EXPECT_EQ(anna.Code(), code);
}

// The host's computer was suspended, together with the service that runs on it. The crew must outlast that.
TEST(CrewLink, AHouseDoesNotForgetItsHost) {
    House house;
    auto& anna = house.Arrive();
    house.service.BelongTo(anna.link.Network().OwnId());
    house.Found(anna);
    std::string code = anna.Code();
    ASSERT_NE(code, "");
    house.lost = 1;
    house.Run(60);
    house.lost = 0;
    house.Run(10);
    EXPECT_EQ(anna.Code(), code);
    EXPECT_TRUE(anna.link.SignedIn());
}

TEST(CrewLink, WhoSaysTooMuchHarmsNobodyElse) {
    House house;
    auto &anna = house.Arrive(), &ben = house.Arrive();
    house.Found(anna);
    house.Join(ben, anna.Code());
    for (int i = 0; i < 20; i++)
        ben.link.Ask({.what = CrewAsk::What::ChangeOwn, .own = {{std::to_string(i), "word"}}});
    house.Run(2);
    anna.link.Ask({.what = CrewAsk::What::ChangeOwn, .own = {{"ready", "1"}}});
    house.Run(2);
    EXPECT_TRUE(anna.link.SignedIn());
    EXPECT_TRUE(anna.link.Crew().members[0].facts.contains("ready"));

    uint64_t service = PeerNetwork::IdOf(house.service.PublicKey());
    int cutOff = 0;
    anna.link.Network().Changed.Add(
        [&](uint64_t id, bool connected) { cutOff += id == service && !connected; });
    uint8_t word[] = {5};
    ASSERT_TRUE(anna.link.Network().Send(service, 1, word)); // the service accepts only `ServiceChannel`
    house.Run(2);
    EXPECT_EQ(cutOff, 1);
    house.Run(5);
    ASSERT_TRUE(anna.link.Network().Connected(service));
    anna.link.Network().Send(service, ServiceChannel, std::vector<uint8_t>(1 << 20)); // longer than allowed
    house.Run(40);
    EXPECT_EQ(cutOff, 2);
}

TEST(CrewLink, AHouseNeedsNoService) {
    House house;
    house.lost = 0.15;
    auto &anna = house.Arrive(), &ben = house.Arrive(false);
    house.service.BelongTo(anna.link.Network().OwnId());
    anna.link.Ask({.what = CrewAsk::What::Create, .capacity = 4});
    house.Run(5);
    ben.link.FindService({.what = CrewAsk::What::Join, .code = anna.Code()});
    house.now += 8; // seconds that Ben's game takes to draw its first frame
    house.Run(6);
    EXPECT_EQ(ben.Code(), anna.Code());
    auto& carl = house.Arrive(false);
    carl.link.FindService({.what = CrewAsk::What::Join, .code = "AAAAAA"});
    house.Run(7);
    EXPECT_EQ(carl.Refusal(), CrewNews::Reason::Missing);

    for (bool open : {false, true}) {
        anna.link.Ask({.what = CrewAsk::What::ChangeCrew, .openTo = open});
        house.Run(4);
        carl.told.clear();
        carl.link.FindOpenCrews();
        house.Run(2);
        ASSERT_FALSE(carl.told.empty());
        EXPECT_EQ(carl.told.back().found.size(), size_t(open));
    }
}

// If a founder leaves their crew and founds another one, the same service has both.
TEST(CrewLink, EachCrewInAHouseIsFound) {
    House house;
    auto &anna = house.Arrive(), &ben = house.Arrive();
    house.service.BelongTo(anna.link.Network().OwnId());
    house.Found(anna);
    house.Found(ben);
    for (House::Player* founder : {&anna, &ben}) {
        auto& guest = house.Arrive(false);
        guest.link.FindService({.what = CrewAsk::What::Join, .code = founder->Code()});
        house.Run(5);
        EXPECT_EQ(guest.Code(), founder->Code());
    }
}

// Only the service of a single home answers a `HouseCall`, and it never reveals the code of a private crew.
TEST(CrewLink, CallsGiveNoCodeAway) {
    House house;
    auto& anna = house.Arrive();
    house.Found(anna);
    std::string code = anna.Code();
    ASSERT_FALSE(code.empty());
    BadLine::Port stranger(house, {99, 9});
    auto answers = [&](const HouseCall& call) {
        int count = 0;
        stranger.Send(house.servicePort.own, call.Datagram());
        house.Run(1);
        uint8_t buffer[1500];
        NetAddress from;
        while (auto size = stranger.Receive(from, buffer)) {
            std::span<const uint8_t> answer(buffer, *size);
            EXPECT_EQ(std::search(answer.begin(), answer.end(), code.begin(), code.end()), answer.end());
            EXPECT_FALSE(HouseCall("AAAAAA").Read(answer));
            EXPECT_FALSE(HouseCall(code).Read(answer)) << "it answers another call";
            count += bool(call.Read(answer));
        }
        return count;
    };
    EXPECT_EQ(answers(HouseCall(code)), 0);
    house.service.BelongTo(anna.link.Network().OwnId());
    EXPECT_EQ(answers(HouseCall(code)), 1);
    EXPECT_EQ(answers(HouseCall("AAAAAA")), 0);
    EXPECT_EQ(answers(HouseCall()), 0);
}

// The service sends Ben news of his crew before his request to leave arrives. That news must not put him back
// into the crew.
TEST(CrewLink, WhoLeavesIsNotPulledInAgain) {
    House house;
    auto &anna = house.Arrive(), &ben = house.Arrive();
    house.Found(anna);
    house.Join(ben, anna.Code());
    ben.told.clear();
    anna.link.Ask({.what = CrewAsk::What::ChangeCrew, .crew = {{"state", "shift"}}});
    house.Run(0.05); // Anna's change hasn't reached the service yet
    ben.link.Ask({.what = CrewAsk::What::Leave});
    house.Run(3);
    for (const CrewNews& news : ben.told) EXPECT_NE(news.what, CrewNews::What::Crew);
    EXPECT_FALSE(ben.link.Network().Connected(anna.link.Network().OwnId()));
    EXPECT_EQ(anna.link.Crew().members.size(), 1u);
}

TEST(CrewLink, PublicCrewsAreFound) {
    House house;
    auto &anna = house.Arrive(), &ben = house.Arrive();
    anna.link.Ask({.what = CrewAsk::What::Create, .capacity = 4, .openTo = 1});
    ben.link.Ask({.what = CrewAsk::What::Create, .capacity = 4, .openTo = 0});
    house.Run(2);
    auto& carl = house.Arrive();
    carl.link.Ask({.what = CrewAsk::What::Search});
    house.Run(2);
    ASSERT_FALSE(carl.told.empty());
    ASSERT_EQ(carl.told.back().found.size(), 1u);
    EXPECT_EQ(carl.told.back().found[0].code, anna.Code());
}

// A list has room for fifty, and in a home network for one.
TEST(CrewLink, NobodyHidesOpenCrewsBehindTheirOwn) {
    House house;
    house.lost = 0;
    auto &anna = house.Arrive(), &carl = house.Arrive();
    CrewAsk opens{.what = CrewAsk::What::Create, .code = "ZZZZZZ", .capacity = 4, .openTo = 1};
    opens.crew["name"] = std::string(200, 'x');
    anna.link.Ask(opens);
    house.Run(1);
    for (int i = 0; i < 60; i++) {
        opens.code = std::string("2222") + char('A' + i / 8) + char('A' + i % 8);
        house.ArriveAt({50, uint16_t(i + 1)}).link.Ask(opens);
    }
    house.Run(10);
    int seen = 0;
    for (int i = 0; i < 20; i++) {
        carl.link.Ask({.what = CrewAsk::What::Search});
        house.Run(0.5);
        auto& found = carl.told.back().found;
        EXPECT_EQ(found.size(), 50u);
        seen += int(std::ranges::count(found, anna.Code(), &CrewNews::Crew::code));
    }
    EXPECT_GT(seen, 0);

    // Lists that a slow connection can't carry mustn't pile up, or the service would disconnect the player.
    house.rate = 25'000;
    for (int i = 0; i < 50; i++) {
        carl.link.Ask({.what = CrewAsk::What::Search});
        house.Run(0.2);
    }
    house.rate = 0;
    house.Run(1);
    carl.told.clear();
    carl.link.Ask({.what = CrewAsk::What::Search});
    house.Run(1);
    EXPECT_EQ(carl.told.size(), 1u);

    house.service.BelongTo(anna.link.Network().OwnId());
    carl.link.FindOpenCrews();
    house.Run(2);
    ASSERT_EQ(carl.told.back().found.size(), 1u);
    EXPECT_EQ(carl.told.back().found[0].code, anna.Code());
}

// Otherwise, a few strangers could fill the connections of the service and of their crewmates.
TEST(CrewLink, NewsOfChangesComesAtALimitedPace) {
    House house;
    house.lost = house.shake = 0;
    house.delay = 0.005;
    auto& anna = house.Arrive();
    anna.link.Ask({.what = CrewAsk::What::Create, .capacity = 16});
    house.Run(1);
    CrewFacts facts{{"word", std::string(1000, 'x')}};
    for (int i = 0; i < 15; i++)
        house.Arrive().link.Ask({.what = CrewAsk::What::Join, .code = anna.Code(), .own = facts});
    house.Run(5);
    ASSERT_EQ(anna.link.Crew().members.size(), 16u);
    anna.told.clear();
    for (int i = 0; i < 300; i++) {
        house.players.back()->link.Ask({.what = CrewAsk::What::ChangeOwn, .own = {{"n", std::to_string(i)}}});
        house.Run(1 / 60.0);
    }
    EXPECT_LT(anna.told.size(), 25u);
    house.Run(1);
    EXPECT_EQ(anna.link.Crew().members.back().facts.at("n"), "299");
}
