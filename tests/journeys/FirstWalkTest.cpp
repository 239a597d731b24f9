#include "TestGame.h"
#include "engine/core/Application.h"
#include "engine/core/Log.h"
#include "play/tools/hand/VaelBrush.h"
#include "rules/regions/VaelRegions.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

namespace {

/// A player who only uses keys, the mouse button and the direction in which they look.
class Sweeper {
public:
    explicit Sweeper(TestGame& game) : game(game) {}

    /// Walks until the player is within a metre of the point; returns false if they get stuck.
    bool WalkTo(DVec3 goal, float pitch) {
        game.Hold(Key::W);
        bool there = game.Until(
            [&] {
                Vec3 way = ProjectOnPlane(Vec3(goal - game.Position()), game.Player().Up());
                if (Length(way) < 1) return true;
                game.Player().Face(Normalize(way), pitch);
                if (sweeps) Input::SetMouseButton(MouseButton::Left, sweeps());
                return false;
            },
            60);
        game.LetGo(Key::W);
        return there;
    }

    /// Sweeps a region in lanes, back and forth, until it is complete. Outside it the player lifts the broom,
    /// so that the container doesn't fill up.
    bool Sweep(int region) {
        // Metres: the radius of the circle in which the player sweeps, and the distance between two lanes.
        constexpr float radius = 14.5f, lane = 1.1f;
        const VaelRegions& regions = *game.World().sections.Regions();
        Vec3 centre = regions.Centers()[size_t(region)];
        auto done = [&] { return !game.World().sections.IsOpen(region); };
        VaelBrush& brush = *game.Player().Object().Get<VaelBrush>();
        sweeps = [&] {
            // The player sweeps a little beyond the border.
            Vec3 point = brush.TargetPoint(), beyond = game.Player().Heading() * 1.8f;
            return regions.Find(point + beyond) == region || regions.Find(point - beyond) == region;
        };
        // Degrees by which the player looks down, and metres by which they walk past the end of each lane.
        constexpr float LookDown = 42, Reach = 3;
        Vec3 along = Normalize(Cross(centre, Right)), across = Normalize(Cross(along, centre));
        auto ground = [&](float x, float y) {
            return Normalize(centre * 2000.0f + across * x + along * y) * 2000.0f;
        };
        float way = 1;
        for (float x = -radius; x <= radius && !done(); x += lane, way = -way) {
            float half = std::sqrt(radius * radius - x * x) + Reach;
            for (float end : {-way * half, way * half}) {
                if (!WalkTo(ground(x, end), LookDown)) return false;
            }
        }
        // Then the player walks over whatever dust they still see.
        for (float x = -radius; x <= radius; x += 0.5f) {
            for (float y = -radius; y <= radius && !done(); y += 0.5f) {
                Vec3 spot = ground(x, y);
                if (regions.Find(spot) != region || game.World().dust.RemainingAt(spot) < 0.3f) continue;
                if (!WalkTo(ground(x * 0.5f, y * 0.5f), LookDown) || !WalkTo(spot, LookDown)) return false;
            }
        }
        sweeps = nullptr;
        Input::SetMouseButton(MouseButton::Left, false);
        return game.Until(done, 20);
    }

private:
    TestGame& game;
    std::function<bool()> sweeps; ///< whether to sweep at this moment; empty while the player only walks
};

} // namespace

// What every new player goes through: starting, walking, sweeping a section clean, being paid, quitting.
TEST(FirstWalk, PaysForACleanSection) {
    LogCapture log;
    TestGame game;
    game.Equip("extra_wide_broom");
    VaelWorld& world = game.World();
    Sweeper player(game);

    DVec3 start = game.Position();
    Vec3 away = -game.Player().Heading(); // away from the collector
    ASSERT_TRUE(player.WalkTo(start + DVec3(away) * 100.0, 10));
    ASSERT_TRUE(player.WalkTo(start, 10));
    EXPECT_LT(Distance(game.Position(), start), 3);

    const VaelRegions& regions = *world.sections.Regions();
    int region = regions.Find(Vec3(game.Position()) + away * 25.0f);
    ASSERT_TRUE(world.sections.IsOpen(region));
    Decimal before = world.money.Balance();
    double carried = world.inventories.Kilograms(PlayerId::Host());

    EXPECT_TRUE(player.Sweep(region)) << world.sections.Progress(region);
    EXPECT_EQ(world.sections.State(region), VaelRegionState::Completed);
    EXPECT_GT(world.inventories.Kilograms(PlayerId::Host()), carried + 1);
    EXPECT_GT(world.money.Balance(), before);

    Application::Quit();
    EXPECT_TRUE(game.Await([] { return Application::Quitting(); })) << "once the world is saved";
    for (const auto& line : log.Lines()) EXPECT_NE(line.level, LogLevel::Error) << line.text;
}
