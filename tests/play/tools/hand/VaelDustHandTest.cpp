#include "play/tools/hand/VaelDustHand.h"
#include "TestGame.h"
#include "engine/graphics/Camera.h"
#include "engine/physics/BoxCollider.h"
#include "play/tools/belt/VaelDustInventory.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

namespace {

/// A tray that takes a quarter of a kilogram from the player's container per scoop.
class Tray final : public Interaction {
    COMPONENT(Tray, Interaction);

    void Offer(Prompts& prompts) override {
        VaelWalker& player = prompts.Player();
        VaelDustHand::Of(player).Scoop(prompts, Object(), 0.6f, [&] {
            rounds++;
            auto& inventories = player.world->inventories;
            PlayerId id = player.UpgradePlayer();
            inventories.ChangeContainer(id, inventories.LoadedContainerId(id), -0.25);
            return 0.25;
        });
    }
    int rounds = 0;
};

TEST(VaelDustHand, ScoopsRoundAfterRoundWhileTheKeyIsHeld) {
    TestGame game(true);
    VaelWalker& player = game.Player();
    player.Face(player.Heading(), 0);
    game.Frames(2);
    const SceneObject& eyes = player.viewCamera->Object();
    SceneObject& thing = SceneObject::Create("tray");
    thing.SetPosition(eyes.ExactPosition() + DVec3(eyes.ForwardAxis() * 1.5f));
    thing.Add<BoxCollider>(Vec3(0), Vec3(0.5f));
    Tray& tray = thing.Add<Tray>();
    auto& hand = VaelDustHand::Of(player);

    game.Hold(Key::E, 1);
    EXPECT_EQ(tray.rounds, 0) << "there is no dust";
    player.world->inventories.Add(player.UpgradePlayer(), 0.5);
    game.Hold(Key::E);
    game.Seconds(0.3);
    EXPECT_TRUE(hand.IsScooping());
    player.Face(-player.Heading(), 0);
    game.Frames(3);
    EXPECT_EQ(tray.rounds, 0) << "who looks away breaks the round off";
    EXPECT_FALSE(hand.IsScooping());
    game.LetGo(Key::E);
    player.Face(-player.Heading(), 0);
    game.Frames(3);
    game.Press(Key::E);
    game.Seconds(1);
    EXPECT_EQ(tray.rounds, 1) << "a tap is enough for one";
    EXPECT_FALSE(hand.IsScooping());
    game.Hold(Key::E, 2);
    EXPECT_EQ(tray.rounds, 2);
    EXPECT_EQ(player.Object().Get<VaelDustInventory>()->Kilograms(), 0);
    thing.DestroyNow();
}

} // namespace
