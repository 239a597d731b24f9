#include "services/crew/VaelLobby.h"
#include "TestGame.h"
#include "engine/core/Application.h"
#include "engine/core/Files.h"
#include "engine/core/Finally.h"
#include "engine/core/Log.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelOnline.h"
#include "services/crew/link/CrewLink.h"
#include "services/crew/service/CrewService.h"
#include "services/mobile/TarvikServices.h"
#include "services/session/VaelBuildInfo.h"

#include <gtest/gtest.h>

namespace {

/// The game without an online service in its settings: it only finds crews in its own home.
struct Online {
    Online() {
        TestGame::StartFresh();
        VaelOnline::GoOnline();
        EXPECT_TRUE(Until([] { return VaelOnline::Initialized(); }));
    }
    ~Online() {
        VaelOnline::ResetState();
        VaelLobby::ResetState();
    }
    bool Until(const std::function<bool()>& done) {
        for (Stopwatch patience; !done() && patience.Milliseconds() < 10'000;) Frame::Run(1 / 60.0);
        return done();
    }
    void Hear(const CrewNews& news) { VaelOnline::Link()->Told(news); }
};

} // namespace

// The key is the player's identity: with a new one, they would lose what belongs to them in all shared
// worlds.
TEST(VaelOnline, AKeyThatCantBeReadIsNeverReplaced) {
    TestGame::StartFresh();
    VaelOnline::ResetState();
    std::string path = Application::Facts().dataFolder + "/device.key";
    files::CreateFolder(Application::Facts().dataFolder);
    files::WriteText(path, "damaged");
    LogCapture log;
    VaelOnline::GoOnline();
    EXPECT_FALSE(VaelOnline::Link());
    EXPECT_NE(VaelOnline::Status().find("device.key"), std::string::npos);
    EXPECT_EQ(files::ReadText(path), "damaged");
    files::Delete(path);
    VaelOnline::ResetState();
}

// At school, a pupil's home folder may be full. They can still play in a friend's world.
TEST(VaelOnline, PlaysWithoutADiskForItsKey) {
    TestGame::StartFresh();
    VaelOnline::ResetState();
    auto before = std::exchange(Application::Facts().dataFolder, "/proc/full");
    LogCapture log;
    VaelOnline::GoOnline();
    EXPECT_TRUE(VaelOnline::Link());
    Application::Facts().dataFolder = before;
    VaelOnline::ResetState();
}

// Many home connections get a new internet address every night. A game that is left running must find the
// service there again.
TEST(VaelOnline, FindsAServiceThatHasMoved) {
    UdpSocket socket;
    KeyPair key = KeyPair::Make();
    CrewService service(key, socket);
    std::string text;
    for (uint8_t byte : key.open) text += Format("{:02x}", byte);
    auto& arguments = Application::Facts().arguments;
    auto before = std::exchange(arguments, {"--service", Format("localhost:{} {}", socket.Port(), text)});
    Finally restore([&] { arguments = before; });
    TestGame::StartFresh();
    VaelOnline::GoOnline();
    constexpr NetAddress Before{0xc0000201, 9}; // 192.0.2.1, which nobody has
    VaelOnline::Link()->UseService(key.open, Before);
    bool signedIn = false;
    for (Stopwatch patience; !signedIn && patience.Milliseconds() < 10'000;) {
        Frame::Run(1 / 60.0);
        service.Step(Time::Real());
        signedIn = VaelOnline::Link()->SignedIn();
    }
    EXPECT_TRUE(signedIn);
    VaelOnline::ResetState();
    VaelLobby::ResetState();
}

// Whoever leaves out the quotation marks would otherwise look for friends at home only, and never learn why
// their crew isn't found.
TEST(VaelOnline, AGivenServiceIsNeverIgnored) {
    UdpSocket socket;
    KeyPair key = KeyPair::Make();
    CrewService service(key, socket);
    std::string text, place = Format("localhost:{}", socket.Port());
    for (uint8_t byte : key.open) text += Format("{:02x}", byte);
    auto& arguments = Application::Facts().arguments;
    auto before = arguments;
    Finally restore([&] { arguments = before; });
    const struct {
        std::vector<std::string> arguments;
        bool works;
    } cases[] = {{{"--service", place, text, "--name", "Anna"}, true},
                 {{"--service", " " + place + "\n" + text + " "}, true}, // wrapped by a mail program
                 {{"--service", place}, false}};
    for (auto& given : cases) {
        arguments = given.arguments;
        TestGame::StartFresh();
        VaelOnline::GoOnline();
        EXPECT_FALSE(VaelOnline::InHouse());
        auto done = [&] {
            return given.works ? VaelOnline::Link()->SignedIn()
                               : VaelOnline::Status().starts_with("Could not connect");
        };
        for (Stopwatch patience; !done() && patience.Milliseconds() < 10'000;) {
            Frame::Run(1 / 60.0);
            service.Step(Time::Real());
        }
        EXPECT_TRUE(done()) << given.arguments[1];
        VaelOnline::ResetState();
        VaelLobby::ResetState();
    }
}

// Names appear inside notices and cards, where tags would change the size and colour of everything after
// them.
TEST(VaelLobby, CrewmatesNamesHaveNoTags) {
    Online game;
    VaelLobby::Join("ABC123");
    CrewNews news{
        .what = CrewNews::What::Crew,
        .crew = {.code = "ABC123", .facts = {{"name", "<b>Ours"}, {"version", VaelBuildInfo::Label()}}}};
    CrewNews::Member ben{.key = KeyPair::Make().open, .facts = {{"name", "<size=500%>Ben\nthe first"}}};
    news.members = {ben};
    game.Hear(news);
    std::string name = VaelLobby::PlayerName(PeerNetwork::IdOf(ben.key));
    EXPECT_NE(name.find("Ben"), name.npos);
    EXPECT_EQ(name.find("<size"), name.npos);
    EXPECT_EQ(name.find('\n'), name.npos);
    EXPECT_EQ(VaelLobby::CrewName().find("<b>"), std::string::npos);
    EXPECT_EQ(VaelLobby::PlayerName(VaelCrew::PlayerId(PeerNetwork::IdOf(ben.key))), name);
    EXPECT_EQ(VaelLobby::PlayerName(VaelCrew::LocalPlayerId()), "You");
    EXPECT_EQ(VaelLobby::PlayerName(PlayerId("crew-17")), "A crewmate");
    EXPECT_EQ(VaelLobby::PlayerName(PlayerId()), "A crewmate");
}

TEST(VaelLobby, NewsThatNobodyAskedForPullNobodyIn) {
    Online game;
    VaelLobby::Search(); // joining by code is allowed during a search
    VaelLobby::Join("ABC123");
    EXPECT_TRUE(VaelLobby::Busy());
    CrewNews news{
        .what = CrewNews::What::Crew,
        .crew = {.code = "ABC123", .facts = {{"version", std::string(8000, 'x')}, {"state", "shift"}}},
        .members = {{.key = KeyPair::Make().open}}};
    int begun = 0;
    VaelLobby::ShiftBegins().Add([&] { begun++; });
    game.Hear(news);
    EXPECT_FALSE(VaelLobby::InLobby());
    EXPECT_TRUE(VaelLobby::StatusIsError());
    EXPECT_LT(VaelLobby::Status().size(), 200u) << "the founder chooses what is shown as the version";
    news.crew.facts["version"] = VaelBuildInfo::Label();
    game.Hear(news); // sent before the service received the player's request to leave
    EXPECT_FALSE(VaelLobby::InLobby());
    EXPECT_EQ(begun, 0);
}

TEST(VaelLobby, ALostQuestionEnds) {
    Online game;
    VaelLobby::Join("ABC123");
    game.Hear({.what = CrewNews::What::Left}); // the request to join was lost when the connection broke
    EXPECT_FALSE(VaelLobby::Busy());
    EXPECT_EQ(VaelLobby::Status(), "Could not join the crew.");
}

// While shaders are compiled, the first frame of a game can take many seconds. That time doesn't count as
// waiting for an answer.
TEST(VaelLobby, ALongFrameUsesUpNobodysPatience) {
    Online game;
    Time::UseTestClock();
    VaelLobby::Join("ABC123");
    Frame::Run(20);
    EXPECT_TRUE(VaelLobby::Busy());
    for (int i = 0; i < 100 && VaelLobby::Busy(); i++) Frame::Run(0.1);
    EXPECT_EQ(VaelLobby::Status(), "That crew no longer exists.");
    Time::Reset();
}

// After the service restarts, the host founds the crew again. Guests who already belonged to it may rejoin,
// even if it is closed to newcomers.
TEST(VaelLobby, ACrewOutlivesItsService) {
    Online game;
    VaelLobby::Create(VaelLobby::Privacy::Closed, 4);
    ASSERT_TRUE(game.Until([] { return VaelLobby::InLobby(); }));
    std::string code = VaelLobby::Code();
    KeyPair key = KeyPair::Make();
    UdpSocket socket;
    CrewLink ben(key, socket, socket.Port());
    CrewNews joined = VaelOnline::Link()->Crew();
    joined.members.push_back({.key = key.open});
    game.Hear(joined);
    game.Hear({.what = CrewNews::What::Left}); // a restarted service has no record of the crew
    EXPECT_TRUE(VaelLobby::InLobby());
    int changes = 0;
    VaelLobby::Changed().Add([&] { changes++; });
    ASSERT_TRUE(game.Until([&] { return changes > 0; }));
    EXPECT_EQ(VaelLobby::Code(), code);
    EXPECT_TRUE(VaelLobby::IsHost());
    ben.FindService({.what = CrewAsk::What::Join, .code = code});
    EXPECT_TRUE(game.Until([&] {
        ben.Step(Time::Real());
        return ben.Crew().crew.code == code;
    }));
}

// After a restart, the service refuses guests who ask to rejoin before their host has founded the crew again.
// If many ask, it refuses them as if they were guessing codes. They play on in both cases.
TEST(VaelLobby, GuestsPlayOnUntilTheServiceKnowsTheirCrew) {
    Online game;
    SealKey secret;
    std::ranges::copy(files::Read(Application::Facts().dataFolder + "/device.key"), secret.begin());
    KeyPair own = KeyPair::Of(secret), key = KeyPair::Make();
    UdpSocket socket;
    CrewLink host(key, socket, socket.Port());
    NetAddress there{0x7f000001, socket.Port()};
    host.Network().Add(own.open, {});
    VaelOnline::Link()->Network().Add(key.open, std::span(&there, 1), false);
    VaelLobby::Join("ABC123");
    game.Hear({.what = CrewNews::What::Crew,
               .crew = {.code = "ABC123", .facts = {{"version", VaelBuildInfo::Label()}}},
               .members = {{.key = key.open}, {.key = own.open}}});
    ASSERT_TRUE(game.Until([&] {
        host.Step(Time::Real());
        return VaelOnline::Link()->Network().Connected(VaelLobby::HostId());
    }));
    game.Hear({.what = CrewNews::What::Left});
    for (auto reason : {CrewNews::Reason::Missing, CrewNews::Reason::TooOften}) {
        game.Hear({.what = CrewNews::What::Refused, .reason = reason});
        EXPECT_TRUE(VaelLobby::InLobby()) << int(reason);
    }
}

TEST(VaelLobby, AnAdvertStopsNobodyElsesWorld) {
    Online game;
    TarvikServices::BeginFullscreen();
    EXPECT_EQ(Time::Scale(), 0);
    VaelLobby::Join("ABC123");
    CrewNews news{.what = CrewNews::What::Crew,
                  .crew = {.code = "ABC123", .facts = {{"version", VaelBuildInfo::Label()}}},
                  .members = {{.key = KeyPair::Make().open}, {.key = KeyPair::Make().open}}};
    game.Hear(news);
    TarvikServices::Watch();
    EXPECT_EQ(Time::Scale(), 1);
    TarvikServices::EndFullscreen();
    Frame::Run(1 / 60.0);
    EXPECT_FALSE(TarvikServices::Fullscreen());
}

// A slow service may only send its list of open crews when the player has already entered a code.
TEST(VaelLobby, ALateListKeepsNobodyFromJoining) {
    Online game;
    VaelLobby::Search();
    VaelLobby::Join("ABC123");
    game.Hear({.what = CrewNews::What::Found});
    game.Hear({.what = CrewNews::What::Crew,
               .crew = {.code = "ABC123", .facts = {{"version", VaelBuildInfo::Label()}}},
               .members = {{.key = KeyPair::Make().open}}});
    EXPECT_EQ(VaelLobby::Code(), "ABC123");
}

// In a home network, it takes seconds until a mistyped code counts as wrong.
TEST(VaelLobby, TheRightCodeNeedntWaitForAMistypedOne) {
    Online game;
    VaelLobby::Create(VaelLobby::Privacy::CodeOnly, 4);
    ASSERT_TRUE(game.Until([] { return VaelLobby::InLobby(); }));
    // Anna's crew is kept by the service that now runs in this game.
    UdpSocket socket;
    CrewLink anna(KeyPair::Make(), socket, socket.Port());
    anna.FindService({.what = CrewAsk::What::Create,
                      .code = VaelLobby::Code(),
                      .capacity = 4,
                      .crew = {{"version", VaelBuildInfo::Label()}}});
    const std::string& code = anna.Crew().crew.code;
    auto until = [&](const std::function<bool()>& done) {
        return game.Until([&] {
            anna.Step(Time::Real());
            return done();
        });
    };
    ASSERT_TRUE(until([&] { return !code.empty(); }));
    VaelLobby::Leave();
    for (int i = 0; i < 20; i++) Frame::Run(1 / 60.0); // the service answers
    VaelLobby::Join("AAAAAA");
    VaelLobby::Join(code);
    ASSERT_TRUE(until([&] { return VaelLobby::Code() == code; })) << VaelLobby::Status();
    // Once a service has been asked for a crew, the player waits for its answer.
    VaelLobby::Leave();
    for (int i = 0; i < 20; i++) Frame::Run(1 / 60.0);
    VaelLobby::Join(code);
    ASSERT_TRUE(until([] { return !VaelOnline::Link()->Searching(); }));
    VaelLobby::Join("AAAAAA");
    EXPECT_FALSE(VaelOnline::Link()->Searching());
}
