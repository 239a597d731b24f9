#include "TestGame.h"
#include "dust/masks/WorldDust.h"
#include "tools/belt/VaelDustInventory.h"
#include "tools/hand/VaelBrush.h"

#include <gtest/gtest.h>

namespace {

/// The player on the moon, looking at the ground before his feet.
class SweepingGame : public TestGame {
public:
    SweepingGame() {
        Land();
        Player().Face(Player().Heading(), 35);
        Frames(2);
    }
    ~SweepingGame() { Use(false); }

    void Use(bool on) { Input::SetMouseButton(MouseButton::Left, on); }
    float DustAt(Vec3 point) const { return World().dust.RemainingAt(point - World().Object().Position()); }

    VaelBrush& brush = *Player().Object().Get<VaelBrush>();
    VaelDustInventory& inventory = *Player().Object().Get<VaelDustInventory>();
};

TEST(VaelBrush, SweepsDustIntoItsContainer) {
    SweepingGame game;
    double before = game.inventory.Kilograms();
    game.Use(true);
    std::vector<Vec3> swept;
    for (int i = 0; i < 60; i++) {
        game.MoveMouse({5, 0});
        if (game.brush.BrushInContact()) swept.push_back(game.brush.TargetPoint());
    }
    game.Use(false);
    game.Seconds(1);

    ASSERT_GT(swept.size(), 40u);
    swept.resize(swept.size() - 8); // the last stroke hadn't begun yet
    for (Vec3 point : swept) EXPECT_LT(game.DustAt(point), 0.01f);
    EXPECT_GT(game.inventory.Kilograms(), before + 0.01);
}

} // namespace
