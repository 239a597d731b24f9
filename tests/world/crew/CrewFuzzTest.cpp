// A crewmate's game is damaged or manipulated. Whatever it sends, the others must be able to play on.
#include "TestCrew.h"
#include "TestMoon.h"
#include "engine/core/Log.h"
#include "engine/core/Reader.h"
#include "engine/core/Time.h"
#include "engine/core/Writer.h"
#include "world/crew/RandomPlayer.h"
#include "world/crew/WorldCrew.h"
#include "world/player/HeldContract.h"

#include <cstring>
#include <gtest/gtest.h>
#include <set>

namespace {

struct Brawl : TestCrew {
    std::mt19937 random;
    RandomPlayer deeds{random, {}};
    using Kinds = std::map<uint8_t, std::vector<std::vector<uint8_t>>>;
    Kinds said[2];                    ///< real messages of each kind: [0] from guests, [1] from the host
    std::set<uint8_t> actions, lossy; ///< kinds of messages that are actions, and kinds that may be lost
    uint32_t lastAction = 0;          ///< the number of the guest's last action, real or made up
    int Pick(size_t count) { return int(random() % count); }

    explicit Brawl(unsigned seed) : TestCrew(VaelSettings{.persistCleaning = false}), random(seed) {
        for (Member* member : Members()) deeds.crew.push_back(member->id);
        for (Member* member : Members()) {
            (*member)->ground.StartNow();
            deeds.Found(**member);
        }
        overhears = [this](const Message& message) { Learn(message); };
        HeldContract::Hold(HeldContract::Crew, {.signedTicks = 638'000'000'000'000'000, .signature = {1, 2}});
        guest->places.SetUp(); // reports the contract to the host
    }
    std::array<Member*, 3> Members() { return {&host, &guest, &other}; }

    void Learn(const Message& message) {
        uint8_t kind = message.bytes[0];
        uint32_t number = 0;
        if (message.bytes.size() >= 6) std::memcpy(&number, &message.bytes[2], sizeof number);
        if (message.from == guest.machine && number > 0 && number == guest->crew.LastAction())
            actions.insert(kind);
        if (message.mayBeLost) lossy.insert(kind);
        auto& examples = said[message.from == host.machine][kind];
        if (examples.size() < 200) examples.push_back(message.bytes);
    }

    /// A message that a game has sent, with a few bytes changed, or complete nonsense. Messages that may be
    /// lost get a new number, and so do actions if `asAction` is set: with the old one, the receiver would
    /// ignore them.
    std::vector<uint8_t> Rubbish(bool fromHost, bool asAction) {
        auto kind = said[fromHost].begin();
        std::advance(kind, Pick(said[fromHost].size()));
        std::vector<uint8_t> bytes = kind->second[size_t(Pick(kind->second.size()))];
        size_t head = 2; // bytes for the kind and the version
        auto number = [&](uint32_t next) {
            std::memcpy(&bytes[2], &next, sizeof next);
            head += sizeof next;
        };
        if (asAction && actions.contains(kind->first)) number(++lastAction);
        if (lossy.contains(kind->first)) number(uint32_t(Time::Unscaled() * 1000) + 20);
        for (int changes = 1 + Pick(4); changes > 0 && bytes.size() > head; changes--) {
            size_t at = head + size_t(Pick(bytes.size() - head));
            static const uint32_t Words[] = {0,          1,          0x7fffffff, 0x80000000, 0xffffffff,
                                             0x7fc00000, 0x7f800000, 0xff800000, 0x7f7fffff, 0x00000100};
            switch (Pick(6)) {
            case 0:
                bytes.resize(at);
                break;
            case 1:
                bytes.insert(bytes.begin() + ptrdiff_t(at), size_t(1 + Pick(40)), uint8_t(random()));
                break;
            case 2:
            case 3: {
                uint32_t word = Words[Pick(std::size(Words))];
                for (size_t i = 0; i < 4 && at + i < bytes.size(); i++)
                    bytes[at + i] = uint8_t(word >> 8 * i);
                break;
            }
            default:
                bytes[at] = uint8_t(random());
            }
        }
        if (Pick(50) == 0) {
            bytes.resize(2 + size_t(Pick(300)));
            bytes[0] = uint8_t(random());
            for (size_t i = 2; i < bytes.size(); i++) bytes[i] = uint8_t(random());
        }
        return bytes;
    }

    void Round() {
        for (Member* member : Members()) deeds.Act(**member, member->id);
        lastAction = std::max(guest->crew.LastAction(), host->crew.CountedOf(guest.machine));
        // The guest sends rubbish to the host and to the other guest, and the host sends some to the other
        // guest.
        for (int i = 0; i < 6; i++) {
            bool fromHost = Pick(2);
            if (said[fromHost].empty()) continue;
            Machine from = fromHost ? host.machine : guest.machine;
            Machine to = fromHost || Pick(3) == 0 ? other.machine : host.machine;
            waiting.push_back({from, to, Rubbish(fromHost, !fromHost && to == host.machine)});
        }
        Play(0.2);
    }
};

} // namespace

// Lasts 3 s, or as many minutes as VAEL_FUZZ_MINUTES says.
TEST(CrewFuzz, RubbishHarmsNobody) {
    const char* asked = std::getenv("VAEL_FUZZ_MINUTES");
    double milliseconds = asked ? std::atof(asked) * 60'000 : 3000;
    TestMoon::StartGame();
    Scenes::UnloadAll();
    Stopwatch watch;
    bool heard = false;
    auto goOn = [&] { // a slow computer gets more time, until some rubbish has arrived
        double passed = watch.Milliseconds();
        return passed < milliseconds || (!heard && passed < 60'000);
    };
    for (unsigned seed = 0; goOn(); seed++) {
        LogCapture log;
        Brawl brawl(seed);
        for (int i = 0; i < 1000 && goOn(); i++) {
            brawl.Round();
            heard |= brawl.host->crew.CountedOf(brawl.guest.machine) > brawl.guest->crew.LastAction();
        }
        for (auto* member : brawl.Members()) { // whatever got into a world can still be saved and read
            VaelLooseDustSnapshot saved, read;
            (*member)->Snapshot(saved);
            Writer writer;
            ASSERT_NO_THROW(writer(saved)) << seed;
            std::vector<uint8_t> bytes = writer.Take();
            Reader reader(bytes);
            ASSERT_NO_THROW(reader(read)) << seed;
        }
        for (auto& line : log.Lines()) {
            bool refused = line.text.find("was refused") != line.text.npos;
            ASSERT_TRUE(refused || line.level != LogLevel::Error) << seed << ": " << line.text;
        }
    }
    EXPECT_TRUE(heard) << "nobody has read the rubbish";
}
