#include "rules/conveyors/BeltTraffic.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>

namespace {

constexpr float Frame = 1.0f / 60;
constexpr StructureId Machine(140'000'000); // large ids, like those that guests give out

BeltTraffic::Lane Belt(int id, float length, int next = 0) {
    BeltTraffic::Lane lane;
    lane.way = BeltWay(BeltId(id));
    lane.length = length;
    lane.belt = BeltId(next);
    return lane;
}

BeltTraffic::Lane Route(int input, int output, int next) {
    BeltTraffic::Lane lane;
    lane.way = BeltWay(Machine, input, output);
    lane.length = 1.5f;
    lane.belt = BeltId(next);
    return lane;
}

struct Traffic : BeltTraffic {
    std::vector<CapsuleId> delivered;
    bool open = true;

    void Lay(const std::vector<Lane>& layout) {
        for (const Lane& lane : layout) Put(lane);
    }
    void Run(float seconds) {
        for (int i = 0; i < int(seconds / Frame + 0.5f); i++) {
            Step(Frame, [&](const Lane&, CapsuleId capsule) {
                if (open) delivered.push_back(capsule);
                return open;
            });
            // Whatever happens, capsules must keep their distance.
            for (const Busy& busy : BusyLanes()) {
                const auto& riders = busy.lane->riders;
                for (size_t r = 1; r < riders.size(); r++)
                    ASSERT_GE(riders[r - 1].distance - riders[r].distance, Spacing - 1e-4f);
            }
        }
    }
    BeltWay On(int belt) { return BeltWay(BeltId(belt)); }
};

} // namespace

TEST(BeltTraffic, WaysKeepTheirParts) {
    BeltWay route(StructureId(1'999'999'999), 1, 2);
    EXPECT_EQ(route.Machine(), StructureId(1'999'999'999));
    EXPECT_EQ(route.Input(), 1);
    EXPECT_EQ(route.Output(), 2);
    EXPECT_FALSE(route.IsBelt());
}

TEST(BeltTraffic, RidersGoFromBeltToBeltAndWaitWhereNothingTakesThem) {
    Traffic traffic;
    BeltTraffic::Lane last = Belt(2, 3);
    last.outside = true;
    traffic.Lay({Belt(1, 4, 2), last});
    traffic.open = false;
    for (int id = 1; id <= 12; id++) {
        traffic.Enter(traffic.On(1), CapsuleId(id));
        traffic.Run(1.5f);
    }
    EXPECT_EQ(traffic.Find(traffic.On(2))->riders.size(), 5u); // 3 m hold five, 0.75 m apart
    EXPECT_FALSE(traffic.RiderOf(CapsuleId(1))->moving);
    int waiting = traffic.Riders();
    traffic.open = true;
    traffic.Run(10);
    EXPECT_EQ(int(traffic.delivered.size()), waiting);
    EXPECT_TRUE(std::ranges::is_sorted(traffic.delivered)); // no capsule overtakes another
    EXPECT_EQ(traffic.Riders(), 0);
}

TEST(BeltTraffic, SplitterServesItsOutputsInTurnAndSkipsFullOnes) {
    Traffic traffic;
    BeltTraffic::Lane in = Belt(1, 2), open = Belt(2, 3), blocked = Belt(3, 1);
    in.machine = Machine;
    open.outside = true;
    traffic.Lay({in, open, blocked, Route(0, 1, 2), Route(0, 2, 3), Route(0, 3, 0)});
    for (int id = 1; id <= 20; id++) {
        ASSERT_TRUE(traffic.Enter(traffic.On(1), CapsuleId(id)));
        traffic.Run(2);
    }
    traffic.Run(6);
    EXPECT_EQ(traffic.Find(traffic.On(3))->riders.size(), 2u);
    EXPECT_GE(traffic.delivered.size(), 15u);
    EXPECT_EQ(traffic.delivered.front(), CapsuleId(1));
    EXPECT_EQ(traffic.WayOf(CapsuleId(2)), traffic.On(3));
    EXPECT_EQ(traffic.Find({Machine, 0, 3})->riders.size(), 0u); // this outlet leads nowhere
}

TEST(BeltTraffic, AQueueBackToTheInputLeavesTheWayToOtherOutputsFree) {
    Traffic traffic;
    BeltTraffic::Lane in = Belt(1, 4), out = Belt(3, 4), full = Route(0, 1, 2);
    in.machine = Machine;
    out.outside = true;
    traffic.Lay({in, Belt(2, 0.5f), out, full, Route(0, 2, 3)});
    traffic.Enter(traffic.On(2), CapsuleId(1)); // it goes nowhere
    for (int id : {2, 3, 4}) traffic.Board(full.way, CapsuleId(id), 0.75f * float(4 - id));
    traffic.Enter(traffic.On(1), CapsuleId(5));
    traffic.Run(30);
    EXPECT_EQ(traffic.delivered, (std::vector{CapsuleId(4), CapsuleId(5)}));
}

TEST(BeltTraffic, MergedWaysStayApart) {
    Traffic traffic;
    BeltTraffic::Lane left = Belt(1, 2), right = Belt(2, 2), out = Belt(3, 4);
    left.machine = right.machine = Machine;
    right.input = 1;
    out.outside = true;
    traffic.Lay({left, right, out, Route(0, 2, 3), Route(1, 2, 3)});
    for (int id = 1; id <= 10; id += 2) {
        traffic.Enter(traffic.On(1), CapsuleId(id));
        traffic.Enter(traffic.On(2), CapsuleId(id + 1));
        traffic.Run(2.5f);
    }
    traffic.Run(15);
    EXPECT_EQ(traffic.delivered.size(), 10u);
}

TEST(BeltTraffic, BeltsThatJoinTakeTurnsHoweverFullTheyAre) {
    Traffic traffic;
    BeltTraffic::Lane out = Belt(4, 4);
    out.outside = true;
    traffic.Lay({out});
    for (int input = 0; input < 3; input++) {
        BeltTraffic::Lane in = Belt(input + 1, 2);
        in.machine = Machine;
        in.input = input;
        traffic.Lay({in, Route(input, 3, 4)});
    }
    std::array<int, 3> entered{};
    for (int id = 1; id <= 15'000; id++) {
        int belt = id % 3;
        entered[size_t(belt)] += traffic.Enter(traffic.On(belt + 1), CapsuleId(id));
        traffic.Run(Frame);
    }
    for (int count : entered) EXPECT_GT(count, 100);
}

TEST(BeltTraffic, LayoutChangesKeepRidersWhoseWayIsStillThere) {
    Traffic traffic;
    traffic.Lay({Belt(1, 4), Belt(2, 4)});
    traffic.Board(traffic.On(1), CapsuleId(1), 3);
    traffic.Board(traffic.On(2), CapsuleId(2), 2);
    traffic.Put(Belt(1, 2.5f));
    traffic.Drop(traffic.On(2));
    traffic.Run(1);
    EXPECT_EQ(traffic.RiderOf(CapsuleId(1))->distance, 2.5f);
    EXPECT_FALSE(traffic.WayOf(CapsuleId(2)));
}

TEST(BeltTraffic, SmallCorrectionsAreMadeUpForWhileRiding) {
    Traffic traffic;
    traffic.Lay({Belt(1, 20)});
    traffic.Enter(traffic.On(1), CapsuleId(1));
    traffic.Correct(traffic.On(1), CapsuleId(1), 0.5f);
    EXPECT_EQ(traffic.RiderOf(CapsuleId(1))->distance, 0);
    traffic.Run(2);
    EXPECT_NEAR(traffic.RiderOf(CapsuleId(1))->distance, 2 * BeltTraffic::Speed + 0.5f, 0.02f);
    traffic.Correct(traffic.On(1), CapsuleId(1), 15);
    EXPECT_EQ(traffic.RiderOf(CapsuleId(1))->distance, 15);
}
