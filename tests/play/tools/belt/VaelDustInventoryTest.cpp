#include "play/tools/SweepingGame.h"

#include <gtest/gtest.h>

TEST(VaelDustInventory, NamesTheContainerOfTheToolInHand) {
    SweepingGame game;
    struct {
        int slot;
        bool container;
        const char *name, *empty, *full;
    } tools[] = {
        {1, true, "Household broom container", "Your household broom container is empty.",
         "Household broom container full - deposit its dust or pack it into a capsule (Q)."},
        {2, false, "Dust container", "Hold a cleaning tool: its container carries the dust.",
         "Hold a cleaning tool to collect dust into its container."},
    };
    for (auto& tool : tools) {
        game.belt.SelectSlot(tool.slot);
        EXPECT_EQ(game.inventory.HasContainer(), tool.container);
        EXPECT_EQ(game.inventory.ContainerName(), tool.name);
        EXPECT_EQ(game.inventory.EmptyMessage(), tool.empty);
        EXPECT_EQ(game.inventory.FullMessage(), tool.full);
    }
    game.belt.SelectSlot(1);
    game.Pad(GamepadState().Press(PadButton::Left));
    game.Frames(1);
    EXPECT_TRUE(game.inventory.FullMessage().ends_with("capsule (CIRCLE).")) << "on this pad";
}

TEST(VaelDustInventory, KnowsHowFullItIs) {
    SweepingGame game;
    game.World().inventories.SetTrialEquipment(game.Id, 0, 0);
    game.belt.SelectSlot(1);
    game.World().inventories.Add(game.Id, 2 - game.inventory.Kilograms());
    EXPECT_DOUBLE_EQ(game.inventory.CapacityKg(), 8);
    EXPECT_FLOAT_EQ(game.inventory.HeldFill(), 0.25f);
    EXPECT_FALSE(game.inventory.IsFull());
}
