#include "TestGame.h"
#include "engine/core/Log.h"
#include "engine/maths/Scalar.h"
#include "play/capsules/hands/VaelDustCanisterInteraction.h"
#include "play/capsules/stations/VaelCollector.h"
#include "play/capsules/stations/VaelDepositIntake.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldDeposits.h"
#include "world/economy/WorldMoney.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

namespace {

/// A player who looks at things and walks to them.
struct Hands {
    TestGame& game;
    WorldCapsules& capsules = game.World().capsules;
    PlayerId id{game.Player().UpgradePlayer()};

    void LookAt(Vec3 point) {
        game.Player().LookAt(DVec3(point));
        game.Frames(3);
    }
    void LookAt(CapsuleId capsule) {
        const VaelDroppedCanister& it = *capsules.Find(capsule);
        LookAt(it.position + (it.physicalPose ? it.rotation * Up : it.up) * 0.25f);
    }
    bool WalkTo(Vec3 goal, float near) {
        game.Hold(Key::W);
        bool there = game.Until(
            [&] {
                Vec3 way = ProjectOnPlane(goal - Vec3(game.Position()), game.Player().Up());
                if (Length(way) < near) return true;
                game.Player().Face(Normalize(way), 10);
                return false;
            },
            30);
        game.LetGo(Key::W);
        game.Seconds(1);
        return there;
    }
};

} // namespace

// Dust is swept, packed, carried, thrown, fetched, brought to the kiosk and sold, while nine thousand
// capsules lie round the player.
TEST(Capsules, DustBecomesMoneyByHand) {
    LogCapture log;
    TestGame game(true);
    game.Equip("extra_wide_broom");
    VaelWorld& world = game.World();
    Hands hands{game};
    game.Player().Teleport(game.Player().Where().Offset({0, 3, 90})); // to ground that nobody has swept
    game.Land();

    for (int i = 0; i < 9000; i++) {
        Vec3 up = game.Player().Up(), aside = Normalize(Cross(up, Forward)), ahead = Cross(aside, up);
        float turn = float(i) * 2.4f, way = 90 + float(i) * 0.02f;
        Vec3 there = Normalize(up * 2000.0f + (aside * std::cos(turn) + ahead * std::sin(turn)) * way);
        ASSERT_TRUE(hands.capsules.MakeCapsule({.owner = hands.id,
                                                .kilograms = 0.5,
                                                .capacity = 1,
                                                .position = there * world.ground.MeshGround(there),
                                                .up = there}));
    }

    // The player sweeps until there is enough for a capsule.
    game.Player().Face(game.Player().Heading(), 40);
    game.Hold(Key::W);
    Input::SetMouseButton(MouseButton::Left, true);
    ASSERT_TRUE(game.Until([&] { return world.inventories.Kilograms(hands.id) > 0.5; }, 30));
    Input::SetMouseButton(MouseButton::Left, false);
    game.LetGo(Key::W);
    game.Seconds(1);

    game.Player().Face(-game.Player().Heading(), 10); // there may be a slope in front of the player
    game.Frames(3);
    // A tap on Q packs a capsule and sets it down. Then the player picks it up, throws it and fetches it.
    double swept = world.inventories.Kilograms(hands.id);
    game.Press(Key::Q);
    game.Seconds(1);
    CapsuleId id(hands.capsules.Count());
    ASSERT_TRUE(hands.capsules.Find(id));
    EXPECT_FALSE(hands.capsules.IsCapsuleCarried(id));
    EXPECT_NEAR(hands.capsules.Find(id)->kilograms + world.inventories.Kilograms(hands.id), swept, 1e-9);
    hands.LookAt(id);
    game.Press(Key::F);
    ASSERT_EQ(hands.capsules.InHand(hands.id), id);
    game.Player().Face(game.Player().Heading(), -10);
    game.Hold(Key::Q, 1);
    EXPECT_TRUE(hands.capsules.IsCapsuleFlying(id));
    ASSERT_TRUE(game.Until([&] { return !hands.capsules.IsCapsuleFlying(id); }, 30));
    Vec3 landed = hands.capsules.Find(id)->position;
    EXPECT_GT(Distance(landed, Vec3(game.Position())), 5);
    ASSERT_TRUE(hands.WalkTo(landed, 1.5f));
    hands.LookAt(id);
    game.Press(Key::F);
    ASSERT_EQ(hands.capsules.InHand(hands.id), id);

    // The player stands in front of the kiosk and sells the capsule.
    SceneObject& collector = FindFirst<VaelCollector>()->Object();
    VaelDepositIntake& kiosk = *collector.InChildren<VaelDepositIntake>();
    Vec3 before = collector.PointToWorld({13, 1.6f, 5.5f});
    game.Player().Place(DVec3(before), kiosk.Object().Position() - before, 0);
    game.Land();
    hands.LookAt(kiosk.Object().PointToWorld(kiosk.mouthCentre));
    game.Press(Key::E);
    EXPECT_FALSE(hands.capsules.Find(id));
    EXPECT_GT(world.deposits.StoredStationKilograms(), 0.4);
    Decimal money = world.money.Balance();
    hands.LookAt(kiosk.button->Position());
    game.Press(Key::E);
    EXPECT_TRUE(game.Until([&] { return world.money.Balance() > money; }, 10));
    for (const auto& line : log.Lines()) EXPECT_NE(line.level, LogLevel::Error) << line.text;
}
