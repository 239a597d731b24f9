#include "engine/graphics/Renderer.h"
#include "engine/physics/BoxCollider.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/tools/SweepingGame.h"
#include "play/tools/hand/VaelBrushDust.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/capsules/WorldCapsules.h"
#include "world/dust/masks/WorldDust.h"

#include <gtest/gtest.h>

namespace {

/// The model of the tool in hand; its origin is where its bristles touch the ground.
SceneObject& Head(const SweepingGame& game) {
    for (SceneObject* tool : game.Eyes().Find("Equipped cleaning tool - view model")->Children()) {
        if (tool->ActiveSelf()) return *tool;
    }
    throw std::runtime_error("There is no tool in hand.");
}

float AboveGround(const SweepingGame& game, const SceneObject& head) {
    Vec3 at(head.ExactPosition() - game.World().Object().ExactPosition());
    return Length(at) - game.World().ground.MeshGround(at);
}

} // namespace

TEST(VaelBrush, SweepsDustIntoItsContainer) {
    SweepingGame game;
    double before = game.inventory.Kilograms();
    game.Use(true);
    std::vector<Vec3> swept;
    for (int i = 0; i < 60; i++) {
        game.MoveMouse({5, 0});
        if (!game.brush.BrushInContact()) continue;
        EXPECT_NEAR(AboveGround(game, Head(game)), 0, 0.005f);
        swept.push_back(Head(game).Position());
    }
    game.Use(false);
    game.Seconds(1);

    ASSERT_GT(swept.size(), 40u);
    swept.resize(swept.size() - 8); // without the places after the last stroke, which aren't cleaned
    Vec3 centre = game.World().Object().Position();
    for (Vec3 point : swept) EXPECT_LT(game.World().dust.RemainingAt(point - centre), 0.01f);
    EXPECT_GT(game.inventory.Kilograms(), before + 0.01);
}

// The brush moves from the hand to the ground, back and forth there and over a block, and back into the hand.
// It must never jump between two frames.
TEST(VaelBrush, MovesWithoutJumps) {
    SweepingGame game;
    SceneObject& block = SceneObject::Create("block", &game.World().Object());
    block.SetPosition(DVec3(game.brush.TargetPoint() + game.Eyes().RightAxis() * 0.8f));
    block.Add<BoxCollider>(Vec3(0), Vec3(1));
    game.Frames(60);
    Vec3 position = Head(game).LocalPosition(), lastStep(0);
    Quat rotation = Head(game).LocalRotation();
    float lastTurn = 0, hardest = 0, hardestTurn = 0, nearest = 100;
    for (int frame = 0; frame < 240; frame++) {
        game.Use(frame < 165);
        game.MoveMouse({frame / 30 % 2 ? -6.0f : 6.0f, 0});
        Vec3 step = Head(game).LocalPosition() - position;
        float turn = Angle(Head(game).LocalRotation(), rotation);
        hardest = std::max(hardest, Length(step - lastStep));
        hardestTurn = std::max(hardestTurn, std::abs(turn - lastTurn));
        position += step;
        lastStep = step;
        rotation = Head(game).LocalRotation();
        lastTurn = turn;
        if (game.brush.BrushInContact()) nearest = std::min(nearest, position.z);
    }
    EXPECT_LT(nearest, 2.5f) << "it never was on the block";
    EXPECT_LT(hardest, 0.08f); // metres by which its movements in two successive frames may differ
    EXPECT_LT(hardestTurn, 8); // degrees; the same for its turns
    EXPECT_LT(Length(lastStep), 0.001f);
    block.DestroyNow();
}

TEST(VaelBrush, StandsInNoWall) {
    SweepingGame game;
    game.LookDown(0);
    SceneObject& wall = SceneObject::Create("wall", &game.World().Object());
    constexpr float Away = 0.5f;
    wall.SetPose(DVec3(game.Eyes().Position() + game.Eyes().ForwardAxis() * (Away + 0.1f)),
                 game.Eyes().Rotation());
    wall.Add<BoxCollider>(Vec3(0), Vec3(20, 20, 0.2f));
    for (int slot = 0; slot < 3; slot++) {
        game.belt.SelectSlot(slot);
        wall.SetActive(false);
        game.Seconds(0.5);
        auto place = [&] { return game.Eyes().PointToLocal(Head(game).Position()); };
        Vec3 before = place();
        wall.SetActive(true);
        game.Frames(2);
        EXPECT_LT(Angle(before, place()), 0.1f) << "it looks the same";
        for (const Renderer* part : Head(game).AllInChildren<Renderer>(false)) {
            Mat4 toEyes = Inverse(game.Eyes().WorldMatrix()) * part->Object().WorldMatrix();
            EXPECT_LT(part->LocalBounds().Transformed(toEyes).high.z, Away) << part->Object().Name();
        }
    }
    wall.DestroyNow();
}

TEST(VaelBrush, CleansOnlyWhenThePlayerCan) {
    SweepingGame game;
    VaelWalker& player = game.Player();
    auto sweeps = [&] {
        game.Use(true);
        game.Frames(20);
        bool result = game.brush.Sweeping();
        game.Use(false);
        game.Frames(2);
        return result;
    };
    EXPECT_TRUE(sweeps());

    game.LookDown(-20);
    EXPECT_FALSE(sweeps()) << "at the sky";
    game.LookDown(12);
    EXPECT_FALSE(sweeps()) << "beyond his reach";
    game.LookDown(35);

    auto& menu = player.Object().GetOrAdd<TestScreen>();
    menu.Open();
    EXPECT_FALSE(sweeps()) << "in a menu";
    menu.Close();

    player.CycleView();
    game.Frames(5);
    EXPECT_FALSE(sweeps()) << "seen from behind";
    while (!player.IsFirstPersonView()) player.CycleView();

    game.belt.SelectSlot(2);
    EXPECT_FALSE(sweeps()) << "with the building tool";
    game.belt.SelectSlot(0);
    EXPECT_TRUE(sweeps());
}

TEST(VaelBrush, LeavesCapsulesAlone) {
    SweepingGame game;
    WorldCapsules& capsules = game.World().capsules;
    Vec3 there = game.brush.TargetPoint();
    CapsuleId id = capsules.MakeCapsule(
        {.owner = game.Id, .kilograms = 0.6, .capacity = 1, .position = there, .up = Normalize(there)});
    game.Seconds(1);
    game.Player().LookAt(DVec3(there + Normalize(there) * 0.3f));
    game.Use(true);
    game.Seconds(0.5);
    EXPECT_FALSE(game.brush.Sweeping());
    capsules.RemoveCapsule(id);
    game.Seconds(0.5);
    EXPECT_TRUE(game.brush.Sweeping());
}

TEST(VaelBrush, AFullContainerEndsTheSweep) {
    SweepingGame game;
    game.Use(true);
    game.Frames(20);
    ASSERT_TRUE(game.brush.Sweeping());
    game.World().inventories.Add(game.Id, 1000);
    game.Frames(1);
    EXPECT_FALSE(game.brush.Sweeping());
    EXPECT_TRUE(game.brush.PressedWhileFull());
    game.Use(false);
    game.Frames(2);
    EXPECT_FALSE(game.brush.PressedWhileFull());
    game.Restart();
}

TEST(VaelBrush, AFullContainerPacksItselfForWhoGoesOnSweeping) {
    SweepingGame game;
    game.World().upgrades.SetTreeLevels(game.Id, {{"gear.belt", 2}, {"clean.autopack", 1}});
    game.World().inventories.Add(game.Id, 1000);
    auto capsules = [&] { return game.World().capsules.All().size(); };
    size_t before = capsules();
    game.Seconds(2);
    EXPECT_EQ(capsules(), before) << "the player carries it to the kiosk, and looks at the ground";
    game.Use(true);
    game.Seconds(0.5);
    EXPECT_GT(capsules(), before);
    game.Use(false);
    game.Restart();
}

TEST(VaelBrush, ALockedHeadTurnsWithTheView) {
    SweepingGame game;
    game.Use(true);
    for (int i = 0; i < 60; i++) game.MoveMouse({5, 0});
    auto angle = [&] { return Angle(Head(game).LocalRotation() * Right, Right); };
    float locked = angle();
    EXPECT_GT(locked, 45) << "it has turned after the stroke";
    game.Press(Key::L);
    ASSERT_TRUE(game.brush.ToolRotationLocked());
    for (int i = 0; i < 60; i++) game.MoveMouse({0, i < 30 ? 3.0f : -3.0f});
    EXPECT_NEAR(angle(), locked, 3);
    game.Press(Key::L);
    EXPECT_FALSE(game.brush.ToolRotationLocked());
}

TEST(VaelBrush, CleansWiderWithTheNextFrameAfterAnUpgrade) {
    SweepingGame game;
    // The share of dust that is left this many metres to the side of the brush's middle.
    auto left = [&](float aside) {
        Vec3 at = game.brush.TargetPoint() + Head(game).RightAxis() * aside;
        return game.World().dust.RemainingAt(at - game.World().Object().Position());
    };
    game.Player().Face(-game.Player().Heading(), 40);
    game.Use(true);
    game.Frames(40);
    ASSERT_LT(left(0.4f), 0.01f);
    ASSERT_GT(left(0.64f), 0.9f);
    game.World().upgrades.SetTreeLevels(game.Id, {{"gear.belt", 2}, {"clean.width", 5}});
    game.Frames(20);
    EXPECT_LT(left(0.64f), 0.01f);
}

TEST(VaelBrush, BrushesACrewmateWhoStandsBeforeTheGround) {
    SweepingGame game;
    SceneObject& player = game.Player().Object();
    VaelRemotePlayer& friendly = VaelRemotePlayer::Spawn(game.World(), 77);
    CrewPose pose;
    pose.sections = 0;
    pose.flags = CrewPose::Grounded;
    pose.position = Vec3(player.ExactPosition() + DVec3(player.ForwardAxis() * 1.1f));
    pose.rotation = player.Rotation();
    for (int i = 0; i < 5; i++) {
        friendly.Receive(pose, 0.1 * i);
        game.Frames(6);
    }
    game.LookDown(10); // at the crewmate's chest
    game.Use(true);
    game.Seconds(1);
    EXPECT_TRUE(game.brush.Sweeping());
    EXPECT_FALSE(game.brush.BrushInContact());
    EXPECT_GT(player.Get<VaelBrushDust>()->LiveCount(), 0);
    EXPECT_EQ(game.inventory.Kilograms(), 0) << "his dust is his";

    pose.flags |= CrewPose::Flattened; // the crewmate lies flat: the ground is in reach again
    game.LookDown(50);
    for (int i = 5; i < 10; i++) {
        friendly.Receive(pose, 0.1 * i);
        game.Frames(6);
    }
    game.Seconds(1);
    EXPECT_GT(game.inventory.Kilograms(), 0);
    friendly.Object().DestroyNow();
}
