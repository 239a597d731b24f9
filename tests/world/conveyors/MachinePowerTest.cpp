#include "world/conveyors/MachinePower.h"
#include "GameParts.h"
#include "engine/maths/Scalar.h"
#include "rules/building/StructureKinds.h"
#include "world/conveyors/VaelProductionState.h"

#include <gtest/gtest.h>

#include <map>

namespace {

const Vec3 Pole(0, 2000, 0);

/// Panels and machines on flat ground, without a world.
struct TestGrid {
    MachinePower power;
    std::map<StructureId, VaelProductionState> states;

    VaelProductionState& Add(int kind, float x, float z = 0) {
        StructureId id(int32_t(states.size()) + 1);
        VaelProductionState& state = states[id];
        state.id = id;
        state.kind = kind;
        state.spec = ProcessorSpec::Of(kind);
        state.panel = PanelSpec::Of(kind);
        if (state.spec) state.stores.resize(state.spec->slots.size());
        power.Add(state, {Pole + Vec3(x, 0, z), Quat(1, 0, 0, 0), kind});
        return state;
    }
    VaelProductionState& AddBusyChamber(float x) {
        VaelProductionState& chamber = Add(structure::PressureChamber, x);
        chamber.running = true;
        return chamber;
    }
};

/// The direction of a sun that shines straight onto a panel with this tilt in degrees.
Vec3 SquareOn(float tilt) { return AxisTurn(Right, -tilt) * Up; }
// The direction of a sun below the horizon.
const Vec3 Night = Normalize(Vec3(0.5f, -0.5f, 0));

} // namespace

TEST(MachinePower, PanelsJoinWhatIsInReach) {
    TestGrid grid;
    auto& near = grid.Add(structure::PressureChamber, 0);
    auto& beside = grid.Add(structure::StonePress, 3.6f);
    auto& far = grid.Add(structure::PressureChamber, 60);
    grid.power.Share(0.25, Up);
    EXPECT_NE(grid.power.GridOf(near.id), grid.power.GridOf(beside.id)); // only panels link machines
    EXPECT_STREQ(near.powerStatus, "No power: build solar panels within reach");

    std::vector<StructureId> found;
    grid.power.Candidates({Pole + Vec3(-20, 0, 0), Quat(1, 0, 0, 0), structure::SolarTwin}, found);
    EXPECT_EQ(found, (std::vector{near.id, beside.id}));
    auto& twin = grid.Add(structure::SolarTwin, -20);
    auto& tracker = grid.Add(structure::SolarTracker, 30);
    EXPECT_EQ(grid.power.GridOf(tracker.id), nullptr) << "nobody has asked whom it joins";
    grid.power.Share(0.25, Up);
    const VaelPowerGrid* all = grid.power.GridOf(twin.id);
    for (auto* state : {&near, &beside, &far, &tracker}) EXPECT_EQ(grid.power.GridOf(state->id), all);
    EXPECT_EQ(all->panels, 2);
    EXPECT_EQ(all->machines, 3);

    grid.power.Remove(tracker.id);
    grid.power.Share(0.25, Up);
    EXPECT_EQ(grid.power.GridOf(near.id), grid.power.GridOf(twin.id));
    EXPECT_NE(grid.power.GridOf(far.id), grid.power.GridOf(twin.id));
    EXPECT_EQ(grid.power.GridOf(tracker.id), nullptr);
}

TEST(MachinePower, TheSunIsSharedAndTooLittleServesNobody) {
    TestGrid grid;
    auto& post = grid.Add(structure::SolarPost, -5);
    auto& chamber = grid.AddBusyChamber(0);
    grid.power.Share(0.25, SquareOn(25));
    EXPECT_NEAR(post.usedKw, 3, 1e-3);
    EXPECT_NEAR(chamber.power, 0.3f, 1e-3);
    EXPECT_EQ(chamber.powerStatus, nullptr);

    // The same sun, so far to one side that the panel makes only 0.7 kW.
    Vec3 low = AxisTurn(Right, -25 - std::acos(0.7f / 3) * RadiansToDegrees) * Up;
    if (Dot(low, Up) < 0.02f) low = AxisTurn(Right, -25 + std::acos(0.7f / 3) * RadiansToDegrees) * Up;
    grid.power.Share(0.25, low);
    EXPECT_NEAR(post.usedKw, 0.7f, 0.01f);
    EXPECT_EQ(chamber.power, 0);
    EXPECT_STREQ(chamber.powerStatus, "Not enough power: add solar panels");
    EXPECT_EQ(post.suppliedKw, 0);
}

TEST(MachinePower, BatteriesCarryMachinesIntoTheNight) {
    TestGrid grid;
    auto& full = grid.Add(structure::SolarTwin, -5);
    auto& empty = grid.Add(structure::SolarTwin, 5);
    full.charge = 4;
    // The empty battery gets the power of both panels: 15 kW for ten minutes, less the loss from charging.
    grid.power.Share(600, SquareOn(30));
    EXPECT_EQ(full.charge, 4);
    EXPECT_NEAR(empty.charge, 15.0 / 6 * 0.92, 0.01);

    auto& chamber = grid.AddBusyChamber(0);
    double stored = full.charge + empty.charge, hours = 0;
    for (; chamber.powerStatus == nullptr && hours < 2; hours += 0.01) grid.power.Share(36, Night);
    EXPECT_NEAR(hours, stored / 10, 0.03);
    EXPECT_NEAR(full.charge + empty.charge, 0, 0.1);
    EXPECT_STREQ(chamber.powerStatus, "Night: no sunlight, and its batteries are empty");
    EXPECT_EQ(chamber.power, 0);
}

// While machines rest, panels charge the batteries. The little that these then hold must not start the
// machines at once.
TEST(MachinePower, MachinesDoNotFlickerWhenPowerIsShort) {
    for (auto [kind, chambers] :
         {std::pair(structure::SolarTwin, 1), {structure::SolarTwin, 10}, {structure::SolarTracker, 4}}) {
        TestGrid grid;
        auto& panel = grid.Add(kind, -5);
        auto& chamber = grid.AddBusyChamber(0);
        for (int i = 1; i < chambers; i++) grid.AddBusyChamber(0);
        constexpr double LunarDay = 3600, Step = 0.25;
        double made = 0, used = 0, changed = 0, shortest = LunarDay;
        bool worked = false;
        for (double second = 0; second < LunarDay; second += Step) { // begins at midnight
            grid.power.Share(Step, AxisTurn(Right, 180 + 360 * float(second / LunarDay)) * Up);
            made += panel.usedKw * Step / 3600;
            used += chambers * chamber.usedKw * Step / 3600;
            bool works = !chamber.powerStatus;
            if (works == worked) continue;
            worked = works;
            shortest = std::min(shortest, second - changed);
            changed = second;
        }
        EXPECT_GT(shortest, 10) << chambers << " chambers";
        EXPECT_GT(used, made * 0.75) << chambers << " chambers";
        EXPECT_LT(used + panel.charge, made + 1e-3);
        EXPECT_GT(used + panel.charge, made * 0.92 - 1e-3) << "charging loses 8 %, and nothing else does";
    }
}

TEST(MachinePower, ATrackerLeansTowardsTheSun) {
    TestGrid grid;
    auto& tracker = grid.Add(structure::SolarTracker, 0);
    for (auto [height, tilt] : {std::pair(90.0f, 35.0f), {50.0f, 40.0f}, {20.0f, 50.0f}}) {
        Vec3 sun = AxisTurn(Forward, height) * Right;
        grid.power.Share(0.25, sun);
        EXPECT_NEAR(tracker.trackerTilt, tilt, 0.1f) << height;
        EXPECT_NEAR(tracker.usedKw, 16 * std::cos((90 - height - tilt) * DegreesToRadians), 0.05f) << height;
    }
    EXPECT_NEAR(tracker.sunAim.x, 1, 1e-3f);
    grid.power.Share(0.25, Night);
    EXPECT_NEAR(tracker.trackerTilt, 35, 1e-3f); // its tilt at rest
    EXPECT_EQ(tracker.usedKw, 0);
}
