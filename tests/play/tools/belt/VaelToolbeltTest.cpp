#include "play/tools/belt/VaelToolbelt.h"
#include "engine/input/Cursor.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/tools/SweepingGame.h"
#include "rules/building/StructureKinds.h"
#include "rules/records/VaelLooseDustSnapshot.h"

#include <gtest/gtest.h>

namespace {

std::string InHand(const SweepingGame& game) {
    const ToolPtr& tool = game.brush.EquippedDefinition();
    EXPECT_EQ(tool, game.World().inventories.HeldTool(game.Id)) << "the world thinks otherwise";
    return tool ? tool->toolId : "";
}

} // namespace

TEST(VaelToolbelt, KeysAndWheelTakeTools) {
    SweepingGame game;
    game.Press(Key::Digit2);
    EXPECT_EQ(InHand(game), "household_broom");
    game.Press(Key::Digit5); // this slot is locked
    EXPECT_EQ(InHand(game), "household_broom");

    struct {
        float notches;
        const char* tool;
    } turns[] = {
        {-1, "building_tool"}, {-1, "extra_wide_broom"}, {1, "building_tool"}, {1, "household_broom"}};
    for (auto [notches, tool] : turns) {
        Input::Scroll({0, notches});
        game.Frames(2);
        EXPECT_EQ(InHand(game), tool);
    }
    game.Hold(Key::Tab);
    game.Frames(3);
    Input::Scroll({0, -1});
    game.Frames(2);
    EXPECT_EQ(InHand(game), "household_broom") << "he reads the scoreboard";
    game.LetGo(Key::Tab);
    game.Seconds(1);
}

TEST(VaelToolbelt, ASlotKeyEndsBuilding) {
    SweepingGame game;
    game.Press(Key::Digit3);
    auto& builder = *game.Player().Object().Get<VaelDepotBuilder>();
    ASSERT_TRUE(builder.Place(structure::Foundation));
    game.Frames(5);
    game.Press(Key::Digit2);
    EXPECT_EQ(InHand(game), "household_broom");
    EXPECT_FALSE(builder.IsOpen());
}

TEST(VaelToolbelt, FollowsTheWorld) {
    SweepingGame game;
    int changes = 0;
    EventToken counting = game.belt.Changed.Add([&] { changes++; });
    game.World().inventories.LoadoutChanged("crew-7");
    EXPECT_EQ(changes, 0);
    ASSERT_TRUE(game.World().inventories.TryAssignTool(game.Id, "household_broom", 0));
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(InHand(game), "household_broom");
    VaelLooseDustSnapshot saved;
    game.World().Snapshot(saved);
    ASSERT_TRUE(game.World().inventories.TryClearEquipmentSlot(game.Id, 0));
    EXPECT_EQ(InHand(game), "");
    EXPECT_FALSE(game.belt.BrushEquipped());
    game.World().Restore(saved);
    EXPECT_EQ(InHand(game), "household_broom");
    game.belt.Changed.Remove(counting);
}

TEST(VaelToolbelt, ATestToolLastsUntilASlotIsChosen) {
    SweepingGame game;
    auto tool = std::make_shared<VaelToolDefinition>(*game.belt.ToolAtSlot(1));
    tool->toolId = "prototype";
    game.belt.EquipTrial(tool);
    EXPECT_EQ(InHand(game), "prototype");
    game.belt.SelectSlotFromUi(0);
    EXPECT_FALSE(game.belt.IsTrialEquipped());
    EXPECT_EQ(InHand(game), "extra_wide_broom");
}

TEST(VaelToolbelt, AltFreesTheCursor) {
    SweepingGame game;
    ASSERT_TRUE(Cursor::Locked());
    game.Hold(Key::LeftAlt);
    game.Frames(2);
    EXPECT_FALSE(Cursor::Locked());
    game.Click(); // a click, perhaps on a slot, leaves the cursor free
    EXPECT_FALSE(Cursor::Locked());
    Input::Scroll({0, -1});
    game.Frames(2);
    EXPECT_EQ(game.belt.SelectedIndex(), 0);
    game.LetGo(Key::LeftAlt);
    game.Frames(2);
    EXPECT_TRUE(Cursor::Locked());

    // The player opens a screen before letting go of Alt.
    game.Hold(Key::LeftAlt);
    game.Frames(2);
    auto& screen = game.Player().Object().GetOrAdd<TestScreen>();
    screen.Open();
    game.Frames(2);
    game.LetGo(Key::LeftAlt);
    game.Frames(2);
    EXPECT_FALSE(Cursor::Locked());
    screen.Close();
    game.Frames(2);
    EXPECT_TRUE(Cursor::Locked());
}

TEST(VaelToolbelt, WarmsUpAToolAFrame) {
    SweepingGame game;
    game.belt.SelectSlot(1);
    game.belt.WarmTools();
    int frames = 0;
    while (game.belt.WarmingTools() && frames < 60) {
        game.Frames(1);
        frames++;
    }
    EXPECT_EQ(frames, 3);
    EXPECT_EQ(InHand(game), "household_broom");
    EXPECT_FALSE(game.brush.Warming());
    EXPECT_EQ(game.Eyes().Find("Equipped cleaning tool - view model")->ChildCount(), 4)
        << "with his first brush";
}
