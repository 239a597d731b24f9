#include "world/tools/WorldInventories.h"
#include "TestMoon.h"
#include "TestShop.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/save/WorldProgress.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

using testing::ElementsAre;

namespace {

/// A player with three tools and all six slots.
class Belt : public TestShop {
public:
    Belt() {
        Give("local", "hand_brush");
        Give("local", "household_broom");
        (*this)->upgrades.SetTreeLevels("local", {{"gear.belt", 5}});
    }
    WorldInventories& operator*() { return (*this)->inventories; }
    std::string Assign(std::string_view tool, int slot) {
        return (*this)->inventories.TryAssignTool("local", tool, slot).Text();
    }
    std::vector<std::string> Slots() {
        auto& slots = *(*this)->inventories.PlayerLoadout("local").slots;
        return {slots.begin(), slots.end()};
    }
};

} // namespace

TEST(WorldInventories, ANewPlayerHoldsTheFirstTool) {
    TestShop world;
    EXPECT_EQ(world->inventories.HeldTool("local")->toolId, "toothbrush");
    EXPECT_EQ(world->inventories.Capacity("local"), 1);
    EXPECT_EQ(world->inventories.LoadoutToolId("local", 0), "toothbrush");
    EXPECT_EQ(world->inventories.LoadoutToolId("local", 1), ""); // the slot is locked
    EXPECT_FALSE(world->inventories.SelectLoadoutSlot("local", 1));
    EXPECT_EQ(world->inventories.HeldTool(" "), nullptr);
}

TEST(WorldInventories, DustStaysInTheContainerOfItsTool) {
    Belt belt;
    WorldInventories& inventories = *belt;
    belt.Assign("household_broom", 1);
    EXPECT_EQ(inventories.Add("local", 4), 4);
    EXPECT_EQ(inventories.Add("local", 3), 2);
    EXPECT_TRUE(inventories.Full("local"));

    EXPECT_TRUE(inventories.SelectLoadoutSlot("local", 0));
    EXPECT_EQ(inventories.Kilograms("local"), 0);
    EXPECT_EQ(inventories.ContainerKilograms("local", "household_broom"), 6);
    inventories.Add("local", 0.4);
    EXPECT_TRUE(inventories.TryClearEquipmentSlot("local", 0)); // leaves the player's hands empty
    EXPECT_EQ(inventories.Capacity("local"), 0);
    EXPECT_EQ(inventories.Add("local", 1), 0);
    EXPECT_EQ(inventories.ContainerKilograms("local", "toothbrush"), 0.4);

    inventories.SelectLoadoutSlot("local", 1);
    EXPECT_EQ(inventories.Kilograms("local"), 6);
}

TEST(WorldInventories, AssignsToolsToSlots) {
    Belt belt;
    int changes = 0;
    belt->inventories.LoadoutChanged.Add([&](PlayerId) { changes++; });
    EXPECT_EQ(belt.Assign("toothbrush", 0), "Equipped in slot 1.");
    EXPECT_EQ(changes, 0);
    EXPECT_EQ(belt.Assign("hand_brush", 3), "Hand brush assigned to slot 4.");
    EXPECT_EQ(belt.Assign("toothbrush", 0), "Equipped in slot 1."); // takes the toothbrush in hand again
    EXPECT_EQ(belt.Assign("toothbrush", 3), "Toothbrush assigned to slot 4. Items swapped.");
    EXPECT_THAT(belt.Slots(), ElementsAre("hand_brush", "", "", "toothbrush", "", ""));
    EXPECT_EQ(belt.Assign("household_broom", 3),
              "Broom assigned to slot 4. Previous tool kept in collection.");
    EXPECT_EQ(belt.Assign("hand_brush", 5), "Hand brush assigned to slot 6.");
    EXPECT_THAT(belt.Slots(), ElementsAre("", "", "", "household_broom", "", "hand_brush"));
    EXPECT_EQ(belt->inventories.HeldTool("local")->toolId, "hand_brush");
    EXPECT_EQ(changes, 5);

    EXPECT_EQ(belt.Assign("building_tool", 1), "Choose an owned tool and a slot from 1 to 6.");
    EXPECT_EQ(belt.Assign("toothbrush", 6), "Choose an owned tool and a slot from 1 to 6.");
    belt->upgrades.SetTreeLevels("local", {});
    EXPECT_EQ(belt.Assign("toothbrush", 1),
              "Choose an owned tool. Buy more quick slots in the shop's SUIT tab.");
    EXPECT_EQ(changes, 5);
}

TEST(WorldInventories, ContainersGrowWithTiersAndUpgrades) {
    Belt belt;
    WorldInventories& inventories = *belt;
    inventories.PlayerContainerTiers("local")["toothbrush"] = 2;
    belt->upgrades.SetTreeLevels("local", {{"clean.compactor", 2}});
    EXPECT_DOUBLE_EQ(inventories.Capacity("local"), 4 * 1.3);
    inventories.PlayerContainerTiers("local")["toothbrush"] = 7; // counts as the largest tier that exists
    EXPECT_DOUBLE_EQ(inventories.Capacity("local"), 8 * 1.3);

    inventories.SetTrialEquipment("local", 800, 20);
    EXPECT_DOUBLE_EQ(inventories.Capacity("local"), 8 * 1.3 + 500);
    EXPECT_EQ(inventories.TrialReach("local"), 12);
    inventories.SetTrialEquipment("local", NAN, 1);
    EXPECT_EQ(inventories.TrialReach("local"), 12);
    inventories.SetTrialEquipment("local", 0, -1);
    EXPECT_EQ(inventories.TrialReach("local"), 0);
    EXPECT_EQ(inventories.ContainerCapacityKg("local", "building_tool"), 0);
}

TEST(WorldInventories, ALentToolBringsItsOwnContainer) {
    TestShop world;
    WorldInventories& inventories = world->inventories;
    inventories.Add("local", 0.5);
    auto lent = std::make_shared<VaelToolDefinition>();
    lent->toolId = "prototype_12";
    lent->containerKg = 3;
    inventories.SetTrialTool("local", lent);
    EXPECT_EQ(inventories.HeldTool("local"), lent);
    EXPECT_EQ(inventories.Space("local"), 3);
    inventories.SetTrialTool("local", nullptr);
    EXPECT_EQ(inventories.Kilograms("local"), 0.5);
}

TEST(WorldInventories, OnlyNewPlayersStartEmptyHanded) {
    TestShop world;
    EXPECT_TRUE(world->inventories.StartEmptyHanded("crew-7"));
    EXPECT_EQ(world->inventories.HeldTool("crew-7"), nullptr);
    EXPECT_TRUE(world->inventories.TryAssignTool("crew-7", "toothbrush", 0)); // the player still owns it

    VaelLooseDustSnapshot save;
    save.upgrades = {{.player = "crew-8", .tools = {{"hand_brush"}}, .slots = {{"hand_brush"}}}};
    world->inventories.Restore(save);
    EXPECT_FALSE(world->inventories.StartEmptyHanded("crew-8"));
    EXPECT_EQ(world->inventories.HeldTool("crew-8")->toolId, "hand_brush");
    EXPECT_FALSE(world->inventories.StartEmptyHanded(""));
}

TEST(WorldInventories, StrokesFillTheContainerTheyWereMadeWith) {
    TestMoon moon;
    WorldInventories& inventories = moon->inventories;
    std::string broom = inventories.HeldContainerId("local");
    Vec3 place = Up;
    for (int i = 0; moon->dust.RemainingAt(place) < 1 || moon->ground.Terrain()->Dust(place) < 0.5f; i++)
        place = Normalize(Vec3(float(i) * 0.002f, 1, 0.05f));
    Vec3 end = Normalize(place + Vec3(0.0005f, 0, 0));
    ToolStroke stroke{
        .source = 1,
        .shape = {place * 2000.0f, end * 2000.0f, Forward, Forward, Right, 0.5f, 0.2f, 1, 0.03f}};
    stroke.inventory = "local";
    ASSERT_TRUE(moon->strokes.Queue(stroke));

    ASSERT_TRUE(inventories.TryClearEquipmentSlot("local", 0));
    EXPECT_EQ(moon->strokes.Waiting(), 0);
    EXPECT_GT(moon->strokes.LastCollected(), 0);
    EXPECT_EQ(inventories.ContainerKilograms("local", broom), moon->strokes.LastCollected());
    EXPECT_EQ(inventories.Kilograms("local"), 0);
    ASSERT_TRUE(inventories.TryAssignTool("local", broom, 0));
}

TEST(WorldInventories, AGuestBringsNothingFromAToolThatTheyNeverBought) {
    TestShop world;
    EXPECT_EQ(world->inventories.MayHold("crew-7", "household_broom"), 0);
    world.Give("crew-7", "household_broom");
    EXPECT_GT(world->inventories.MayHold("crew-7", "household_broom"), 0);
}
