// Connections break in the middle of everything that players do, and are restored.
#include "TestCrew.h"
#include "engine/core/Hash.h"
#include "engine/core/Log.h"
#include "world/crew/RandomPlayer.h"
#include "world/crew/WorldCrew.h"

#include <gtest/gtest.h>

namespace {

/// Most of what the whole crew must agree on, as one text.
std::string Standing(VaelWorld& world) {
    std::map<std::string, uint64_t> rows;
    for (auto& row : world.structures.All()) rows[Format("structure {}", row.id.value)] = FieldHash::Of(row);
    for (auto& row : world.belts.All()) rows[Format("belt {}", row.id.value)] = FieldHash::Of(row);
    for (auto& row : world.capsules.All()) rows[Format("capsule {}", row.id.value)] = FieldHash::Of(row);
    for (auto& [id, row] : world.vehicles.All()) rows[Format("vehicle {}", id.Text())] = row.upgrades[0];
    for (auto& [id, row] : world.mugs.All()) rows[Format("mug {}", id)] = FieldHash::Of(row);
    for (auto& row : world.waypoints.Waypoints()) rows[Format("waypoint {}", row.id)] = FieldHash::Of(row);
    std::string all = Format("${}\n", world.money.Balance().ToDouble());
    VaelRadioState radio = world.radio.State();
    // The radio's position is counted from a different moment on each computer.
    radio.index = 0;
    radio.position = 0;
    radio.anchor = 0;
    rows["radio"] = FieldHash::Of(radio);
    for (auto& [name, hash] : rows) all += Format("{} {}\n", name, hash);
    return all;
}

} // namespace

TEST(CrewBreaks, EverybodyAgreesAfterwards) {
    int done = 0;
    for (unsigned seed = 0; seed < 40; seed++) {
        std::mt19937 random(seed);
        TestCrew crew(VaelSettings{.persistCleaning = false});
        TestCrew::Member* members[] = {&crew.host, &crew.guest, &crew.other};
        RandomPlayer deeds{random, {crew.host.id, crew.guest.id, crew.other.id}};
        for (auto* member : members) deeds.Found(**member);
        crew.Play(1);
        for (int turn = 0; turn < 60; turn++) {
            auto& member = *members[random() % 3];
            deeds.Act(*member, member.id);
            if (random() % 3 == 0) crew.Play(0.1);
            if (random() % 12 == 0) {
                auto& guest = random() % 2 ? crew.guest : crew.other;
                if (random() % 2) crew.DeliverFrom(guest); // actions arrive, but the answers are lost
                crew.Break(guest, crew.host);
                deeds.Act(*guest, guest.id);
                crew.Play(0.5);
                crew.Connect(guest, crew.host);
            }
        }
        crew.Play(30);
        done += deeds.done;
        std::string host = Standing(*crew.host);
        for (auto* guest : {&crew.guest, &crew.other}) EXPECT_EQ(Standing(**guest), host) << seed;
    }
    EXPECT_GT(done, 400);
}
