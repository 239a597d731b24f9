// Sixteen players build, sweep and buy things, over connections that lose, delay and reorder datagrams.
// Afterwards, all their worlds must be the same.
#include "TestMoon.h"
#include "engine/core/Log.h"
#include "engine/network/BadLine.h"
#include "engine/network/PeerNetwork.h"
#include "rules/regions/VaelRegions.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelOnline.h"
#include "world/crew/RandomPlayer.h"
#include "world/crew/WorldCrew.h"
#include "world/dust/masks/VaelCleanMask.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/WorldChunk.h"

#include <gtest/gtest.h>
#include <set>

using namespace engine;

namespace {

constexpr int Players = 16;
constexpr double FrameSeconds = 1 / 30.0;
constexpr unsigned DeedEvery = 40;   // frames between a player's actions, on average
constexpr unsigned BreakEvery = 150; // frames between cut connections, on average

struct Player {
    int turn;
    BadLine::Port port;
    PeerNetwork network;
    std::map<uint64_t, uint64_t> lines; ///< the world's current connections, by the other computer's id
    VaelWorld* world = nullptr;
    PlayerId id;

    static KeyPair Key(int turn) {
        SealKey secret{};
        secret.fill(uint8_t(turn + 1));
        return KeyPair::Of(secret);
    }
    Player(BadLine& line, int turn)
        : turn(turn), port(line, {uint32_t(turn + 1), 1}), network(Key(turn), port) {}

    VaelWorld* operator->() const {
        MachineTurn::Set(turn);
        return world;
    }
    VaelWorld& operator*() const { return *operator->(); }
};

/// The whole crew in one program: each player has their own world with ground, and their own network.
struct Shift {
    BadLine line;
    bool breaks = false;
    std::map<std::pair<NetAddress, NetAddress>, double> mended; ///< when a cut connection will be restored
    std::vector<std::unique_ptr<Player>> players;
    std::mt19937 random;
    RandomPlayer deeds{random, {}};

    explicit Shift(unsigned seed) : random(seed) {
        TestMoon::StartGame();
        Scenes::UnloadAll();
        Frame::SetOrder(GameFrameOrder());
        for (int turn = 0; turn < Players; turn++) {
            players.push_back(std::make_unique<Player>(line, turn));
            Player& player = *players.back();
            MachineTurn::Set(turn);
            VaelOnline::SetNetId(player.network.OwnId());
            if (turn > 0) {
                VaelCrew::Join("", players[0]->network.OwnId());
                VaelCrew::SetAssignedIdBlock(turn * VaelCrew::IdBlockSize);
            }
            player.id = VaelCrew::LocalPlayerId();
            player.world =
                &SceneObject::CreateInactive("world").Add<VaelWorld>(VaelSettings{.persistCleaning = false});
            player->ground.StartNow();
        }
        for (auto& player : players) deeds.crew.push_back(player->id);
        for (auto& player : players) deeds.Found(**player);
        Meet();
    }
    ~Shift() {
        for (auto& player : players) {
            MachineTurn::Set(player->turn);
            VaelCrew::Leave();
            VaelOnline::SetNetId(0);
        }
        MachineTurn::Set(0);
        Scenes::UnloadAll();
    }

    Player& Host() { return *players[0]; }

    void Meet() {
        for (auto& one : players) {
            for (auto& other : players) {
                if (one != other)
                    one->network.Add(Player::Key(other->turn).open, std::span(&other->port.own, 1));
            }
        }
        for (double end = line.now + 5; line.now < end; line.now += FrameSeconds) {
            for (auto& player : players) player->network.Step(line.now);
        }
        for (auto& player : players) {
            FollowLines(*player);
            EXPECT_EQ(player->lines.size(), size_t(Players - 1));
        }
    }

    /// Connects and disconnects a player's world as their network does.
    void FollowLines(Player& player) {
        for (auto& other : players) {
            uint64_t to = other->network.OwnId(), line = player.network.LineTo(to);
            auto known = player.lines.find(to);
            if (known != player.lines.end() && known->second != line) {
                player->crew.Forget({to});
                player.lines.erase(known);
            }
            if (line == 0 || !player.lines.try_emplace(to, line).second) continue;
            player->crew.Connect({to}, [&network = player.network, to](auto message, bool mayBeLost) {
                network.Send(to, 1, message, !mayBeLost);
            });
        }
    }

    /// Cuts a player off from everybody, or from one other player, for up to 45 s. Long cuts end a
    /// connection, short ones only delay messages.
    void Cut() {
        Player &one = *players[size_t(deeds.Pick(Players))], &other = *players[size_t(deeds.Pick(Players))];
        double until = line.now + double(deeds.Pick(45));
        for (auto& player : players) {
            if (player.get() == &one || (&one != &other && player.get() != &other)) continue;
            for (auto way :
                 {std::pair(one.port.own, player->port.own), std::pair(player->port.own, one.port.own)}) {
                line.cut.insert(way);
                mended[way] = until;
            }
        }
    }

    void Play(double seconds, bool playing) {
        PeerNetwork::Message message;
        for (double end = line.now + seconds; line.now < end; line.now += FrameSeconds) {
            MachineTurn::Set(0);
            Frame::Run(FrameSeconds);
            if (breaks && playing && random() % BreakEvery == 0) Cut();
            std::erase_if(mended, [&](auto& way) {
                return (line.now > way.second || !playing) && line.cut.erase(way.first);
            });
            for (auto& player : players) {
                player->network.Step(line.now);
                FollowLines(*player);
                while (player->network.Receive(1, message))
                    (*player)->crew.Receive({message.from}, message.bytes);
                (*player)->Step();
                if (playing && random() % DeedEvery == 0) deeds.Act(**player, player->id);
                // In the game, the host learns these places from the players' poses.
                auto place = (*player)->places.TryGetPlayerPlace(player->id);
                if (place) Host()->places.Remember(player->id, Vec3(place->place.position));
            }
        }
    }

    /// What differs between the host's world and another one; empty if they are the same.
    std::string Differences(Player& guest) {
        VaelLooseDustSnapshot host, his;
        Host()->Snapshot(host);
        guest->Snapshot(his);
        std::string found;
        auto compare = [&](const char* what, const auto& a, const auto& b, auto key) {
            std::map<decltype(key(a[0])), uint64_t> rows;
            int missing = 0, other = 0;
            for (auto& row : a) rows[key(row)] = FieldHash::Of(row);
            for (auto& row : b) {
                auto known = rows.find(key(row));
                if (known == rows.end())
                    missing++;
                else if (known->second != FieldHash::Of(row))
                    other++;
                rows.erase(key(row));
            }
            if (missing + other + int(rows.size()) > 0)
                found += Format("{}: {} lacking, {} too many, {} different of {}\n", what, rows.size(),
                                missing, other, a.size());
        };
        if (Host()->money.Balance() != guest->money.Balance()) found += "money\n";
        if (host.raisedLandmarks != his.raisedLandmarks) found += "landmarks\n";
        compare("structures", host.structures, his.structures, [](auto& row) { return row.id; });
        compare("belts", host.belts, his.belts, [](auto& row) { return row.id; });
        compare("waypoints", host.waypoints, his.waypoints, [](auto& row) { return row.id; });
        compare("mugs", host.mugs, his.mugs, [](auto& row) { return row.id; });
        compare("capsules", host.capsules, his.capsules, [](auto& row) { return row.id; });
        for (auto* all : {&host.ownedVehicles, &his.ownedVehicles}) {
            for (auto& vehicle : *all) vehicle.ownerName.clear(); // there is no lobby to get names from
        }
        compare("vehicles", host.ownedVehicles, his.ownedVehicles, [](auto& row) { return row.Storage(); });
        for (auto& vehicle : host.ownedVehicles) {
            StorageId hopper = vehicle.Storage();
            double there = Host()->storages.Kilograms(hopper);
            if (std::abs(there - guest->storages.Kilograms(hopper)) > 1e-6) found += "a hopper\n";
        }
        return found + DustDifferences(guest);
    }

    /// Counts the cells in which a guest's dust differs from the host's. Finished sections don't count: each
    /// computer finishes them at a different moment, and no longer changes their masks from then on.
    std::string DustDifferences(Player& guest) {
        constexpr int Cells = VaelCleanMask::PageCells, Pages = VaelCleanMask::PagesPerAxis;
        auto level = [](const DustPage* page, int x, int y) {
            return page ? int((*page)[size_t(y * VaelCleanMask::PageSize + x)]) : 255;
        };
        int pages = 0, dustier = 0, cleaner = 0;
        MoonDust moon = *Host()->dust.Moon();
        for (size_t i = 0; i < Host()->ground.Chunks().size(); i++) {
            auto& a = Host()->ground.Chunks()[i]->cleaning.mask;
            auto& b = guest->ground.Chunks()[i]->cleaning.mask;
            std::set<int> keys;
            for (auto* mask : {&a, &b}) {
                if (!*mask) continue;
                for (int key : (*mask)->Pages()) keys.insert(key);
            }
            for (int key : keys) {
                pages++;
                const DustPage *his = a ? a->PageRaw(key) : nullptr, *own = b ? b->PageRaw(key) : nullptr;
                for (int at = 0; at < Cells * Cells; at++) {
                    int x = at % Cells, y = at / Cells, more = level(own, x, y) - level(his, x, y);
                    if (more == 0) continue;
                    Vec3 place =
                        moon.Cells(int(i)).Direction(key % Pages * Cells + x, key / Pages * Cells + y);
                    if (!Host()->sections.IsOpen(Host()->sections.Regions()->Find(place))) continue;
                    more > 0 ? dustier++ : cleaner++;
                }
            }
        }
        EXPECT_GT(pages, 0);
        if (dustier + cleaner == 0) return "";
        return Format("dust: {} cells dustier, {} cleaner\n", dustier, cleaner);
    }
};

} // namespace

// The tests play for 30 s, or for an hour if VAEL_LONG_TESTS is set, which takes some minutes.
// VAEL_CREW_SECONDS sets any other time, and VAEL_CREW_SEED makes the players act differently.
static void PlayShift(bool breaks) {
    const char *seconds = getenv("VAEL_CREW_SECONDS"), *seed = getenv("VAEL_CREW_SEED");
    Shift shift(seed ? unsigned(atoi(seed)) : 11);
    shift.breaks = breaks;
    shift.Play(seconds ? atof(seconds) : getenv("VAEL_LONG_TESTS") ? 3600 : 30, true);
    shift.Play(breaks ? 90 : 40, false); // nobody acts any longer, and the worlds come to agree
    EXPECT_GT(shift.deeds.done, 100);
    for (auto& player : shift.players) EXPECT_EQ(shift.Differences(*player), "") << player->turn;
}

TEST(CrewHour, SixteenWorldsStayOne) { PlayShift(false); }
TEST(CrewHour, SoTheyDoWhenLinesBreak) { PlayShift(true); }
