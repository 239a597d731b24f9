// A crewmate's broken game sends rubbish to a game that is being played. Not only the world must cope with
// it, but also components that listen to crewmates, such as `VaelChessTable`.
#include "Damage.h"
#include "engine/core/Log.h"
#include "engine/core/Reader.h"
#include "engine/core/Time.h"
#include "engine/core/Writer.h"
#include "journeys/RandomDeeds.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/leisure/chess/ChessMessages.h"
#include "play/leisure/hockey/HockeyMessages.h"
#include "play/vehicles/VaelRunOver.h"
#include "play/vehicles/tricks/VaelTrickEffects.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "services/crew/VaelCrew.h"
#include "world/crew/WorldCrew.h"

#include <cstdlib>
#include <gtest/gtest.h>

namespace {

/// A crewmate who sends this game's own messages back to it, damaged.
class Stranger {
public:
    Stranger(VaelWorld& world, unsigned seed) : world(world), random(seed) {
        world.crew.Connect(machine, [this](std::span<const uint8_t> bytes, bool mayBeLost) {
            Kind& kind = kinds[bytes[0]];
            kind.mayBeLost = mayBeLost;
            if (kind.examples.size() < 50) kind.examples.emplace_back(bytes.begin(), bytes.end());
        });
    }
    ~Stranger() { world.crew.Forget(machine); }

    void Talk(int times) {
        for (; times > 0 && !kinds.empty(); times--) {
            auto& [number, kind] = *std::next(kinds.begin(), long(random() % kinds.size()));
            const std::vector<uint8_t>& example = kind.examples[random() % kind.examples.size()];
            size_t head = kind.mayBeLost ? 6 : 2;
            std::vector<uint8_t> body = Damaged({example.begin() + long(head), example.end()}, random);
            std::vector<uint8_t> message(example.begin(), example.begin() + long(head));
            uint32_t order = ++newest;
            if (kind.mayBeLost) std::memcpy(&message[2], &order, sizeof order);
            message.insert(message.end(), body.begin(), body.end());
            world.crew.Receive(machine, message);
        }
    }
    /// Adds an example of a message that isn't for the whole crew, but only for one crewmate.
    void Learn(CrewMessage kind, const std::vector<uint8_t>& body) {
        std::vector<uint8_t> word = Word(kind, body);
        kinds[uint8_t(kind)].examples.push_back(std::move(word));
    }
    void Say(CrewMessage kind, const std::vector<uint8_t>& body) {
        world.crew.Receive(machine, Word(kind, body));
    }
    /// How many kinds of message the stranger has learnt.
    size_t Kinds() const { return kinds.size(); }

    const Machine machine{77};

private:
    std::vector<uint8_t> Word(CrewMessage kind, std::vector<uint8_t> body) {
        uint8_t version = kinds.begin()->second.examples[0][1];
        body.insert(body.begin(), {uint8_t(kind), version});
        return body;
    }

    struct Kind {
        bool mayBeLost = false;
        std::vector<std::vector<uint8_t>> examples;
    };
    VaelWorld& world;
    std::mt19937 random;
    std::map<uint8_t, Kind> kinds;
    uint32_t newest = 1u << 31;
};

/// The stranger's astronaut, which is moved by damaged poses.
class StrangersBody {
public:
    StrangersBody(TestGame& game, uint64_t netId) : body(VaelRemotePlayer::Spawn(game.World(), netId)) {
        CrewPose pose;
        pose.position = Vec3(game.Position());
        pose.rotation = game.Player().Object().Rotation();
        pose.sections = 3;
        pose.tool = "broom";
        pose.coffee = 2;
        Writer writer;
        writer(pose);
        sound = writer.Take();
        body->Receive(pose, Time::Real());
    }
    ~StrangersBody() {
        if (body) body->Object().Destroy();
    }
    void Move(std::mt19937& random) {
        std::vector<uint8_t> bytes = Damaged(sound, random);
        Reader reader(bytes);
        CrewPose pose;
        try {
            reader(pose);
        } catch (const InvalidData&) {
            return;
        }
        body->Receive(pose, Time::Real());
    }

private:
    Ref<VaelRemotePlayer> body;
    std::vector<uint8_t> sound;
};

/// Teaches the stranger messages that a player alone rarely or never sends.
void SayRareThings(TestGame& game, Stranger& stranger) {
    WorldCrew& crew = game.World().crew;
    crew.Send(HockeyMallet());
    crew.Send(HockeyPuck());
    crew.Send(HockeyGoal());
    crew.Send(HockeyAsked());
    crew.Send(ChessAsked());
    auto& tricks = *game.Player().Object().Get<VaelTrickEffects>();
    tricks.Landed(game.Position(), "BIG AIR + 360 SPIN", 2);
    tricks.Wipeout(game.Position());
    Writer point;
    point(Vec3(game.Position()));
    stranger.Learn(CrewMessage::Brushed, point.Take());
    stranger.Learn(CrewMessage::RunOver, {0});
}

/// How many minutes a test plays. If this isn't set, it only plays for a few seconds.
const char* Asked() { return std::getenv("VAEL_FUZZ_MINUTES"); }
unsigned Seed() { return Asked() ? std::random_device()() : 4; }

/// Lets the player play on while the stranger sends damaged messages.
void PlayWith(Stranger& stranger, TestGame& game, RandomDeeds& deeds) {
    double milliseconds = Asked() ? std::atof(Asked()) * 60'000 : 5000;
    deeds.looks = false;
    StrangersBody body(game, stranger.machine.netId);
    std::mt19937 random(Seed());
    LogCapture log;
    size_t read = 0;
    for (Stopwatch watch; watch.Milliseconds() < milliseconds && !testing::Test::HasFailure();) {
        deeds.Act();
        for (int i = 0; i < 10; i++) {
            stranger.Talk(5);
            body.Move(random);
            game.Frames(2);
        }
        auto lines = log.Lines();
        for (; read < lines.size(); read++) {
            bool refused = lines[read].text.find("was refused") != std::string::npos;
            EXPECT_TRUE(refused || lines[read].level != LogLevel::Error)
                << deeds.last << ": " << lines[read].text;
        }
    }
    EXPECT_GT(stranger.Kinds(), 5u);
    EXPECT_TRUE(log.Contains("was refused")) << "nobody has listened";
}

} // namespace

TEST(Stranger, SpoilsNobodysGame) {
    TestGame game(true);
    RandomDeeds deeds(game, 4);
    deeds.FinishSite();
    Stranger guest(game.World(), Seed());
    SayRareThings(game, guest);
    PlayWith(guest, game, deeds);
}

// A guest can claim that their vehicle has hit the player. This only counts if such a vehicle is near the
// player.
TEST(Stranger, KnocksNobodyOverByWordsAlone) {
    TestGame game(true);
    Stranger guest(game.World(), 1);
    StrangersBody body(game, guest.machine.netId);
    game.World().crew.Send(ChessAsked()); // so that the stranger learns what messages look like
    game.Frames(2);
    guest.Say(CrewMessage::RunOver, {VaelPrototypeCatalog::RideOnSweeper});
    game.Frames(2);
    EXPECT_FALSE(VaelRunOver::IsFlat(game.Player().Object()));
}

// The host's game may also be the broken one, and guests accept many messages from the host alone.
TEST(Stranger, WhoIsTheHostSpoilsNoGuestsGame) {
    TestGame game(true);
    RandomDeeds before(game, 5);
    before.FinishSite();
    Stranger host(game.World(), Seed());
    SayRareThings(game, host);
    for (int i = 0; i < 30; i++) before.Act(); // so that the stranger learns what hosts send
    VaelCrew::Join("", host.machine.netId);
    RandomDeeds deeds(game, 6);
    PlayWith(host, game, deeds);
    VaelCrew::Leave();
}
