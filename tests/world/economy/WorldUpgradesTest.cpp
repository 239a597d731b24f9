#include "world/economy/WorldUpgrades.h"
#include "TestShop.h"
#include "rules/tools/HelmetLampTier.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <set>

TEST(WorldUpgrades, KeepsOnlyLevelsThatTheTreeKnows) {
    TestShop world;
    int version = world->upgrades.TreeVersion();
    world->upgrades.SetTreeLevels("crew-7", {{"clean.width", 99},
                                             {"suit.jump", -3},
                                             {"core", 5},
                                             {"container.toothbrush", 3},
                                             {"vehicle.speed", 2}});
    auto level = [&](const char* node) { return world->upgrades.TreeLevel("crew-7", node); };
    EXPECT_EQ(level("clean.width"), 3);
    EXPECT_EQ(level("suit.jump"), 0);
    EXPECT_EQ(level("core"), 1);
    EXPECT_EQ(level("container.toothbrush"), 0);
    EXPECT_EQ(level("vehicle.speed"), 0);
    EXPECT_EQ(world->upgrades.TreeLevel("local", "clean.width"), 0);
    EXPECT_GT(world->upgrades.TreeVersion(), version);

    world->inventories.PlayerContainerTiers("crew-7")["toothbrush"] = 2;
    EXPECT_EQ(level("container.toothbrush"), 2);
    EXPECT_EQ(world->upgrades.TreeLevelsOwned("crew-7"), 5);

    WorldUpgrades::Levels all;
    for (auto& node : VaelUpgradeTree::Nodes()) {
        int most = world->upgrades.TreeMaxLevel(node);
        if (node.tool.empty())
            all[std::string(node.id)] = most;
        else
            world->inventories.PlayerContainerTiers("crew-7")[std::string(node.tool)] = most;
    }
    world->upgrades.SetTreeLevels("crew-7", all);
    EXPECT_EQ(world->upgrades.TreeLevelsOwned("crew-7"), world->upgrades.TreeLevelsTotal());
}

TEST(WorldUpgrades, OpensNodesByTheirRequirements) {
    TestShop world;
    auto open = [&](const char* node) {
        return world->upgrades.TreeRequirementsMet("local", *VaelUpgradeTree::Find(node));
    };
    EXPECT_TRUE(open("core"));
    EXPECT_TRUE(open("clean.width"));
    EXPECT_FALSE(open("clean.compactor"));
    // The compactor needs an upgraded container, whichever tool's it is.
    world->inventories.PlayerContainerTiers("local")["hand_brush"] = 1;
    EXPECT_TRUE(open("clean.compactor"));

    world->upgrades.SetTreeLevels("local", {{"clean.width", 3}, {"clean.depth", 2}, {"clean.reach", 1}});
    EXPECT_FALSE(open("clean.surge"));
    world->upgrades.SetTreeLevels("local", {{"clean.width", 3}, {"clean.depth", 2}, {"clean.reach", 2}});
    EXPECT_TRUE(open("clean.surge"));

    EXPECT_TRUE(world->upgrades.TreeToolMissing("local", *VaelUpgradeTree::Find("container.hand_brush")));
    EXPECT_FALSE(world->upgrades.TreeToolMissing("local", *VaelUpgradeTree::Find("container.toothbrush")));
}

TEST(WorldUpgrades, DiscountsToolsAndContainersOnly) {
    TestShop world;
    const char* discounted[][5] = {
        // level of the discount, then prices: hand brush, broom, hand brush container, Wide Heads upgrade
        {"0", "105", "300", "7", "40"},
        {"1", "99.75", "285", "6.65", "40"},
        {"2", "94.50", "270", "6.30", "40"},
    };
    for (auto& [level, brush, broom, container, node] : discounted) {
        world->upgrades.SetTreeLevels("local", {{"eco.discount", std::stoi(level)}});
        EXPECT_EQ(world->upgrades.ToolPrice("local", "hand_brush"), Decimal(brush));
        EXPECT_EQ(world->upgrades.ToolPrice("local", "household_broom"), Decimal(broom));
        EXPECT_EQ(world->upgrades.TreePrice("local", "container.hand_brush"), Decimal(container));
        EXPECT_EQ(world->upgrades.TreePrice("local", "clean.width"), Decimal(node));
    }
}

TEST(WorldUpgrades, HasNoPriceForWhatCannotBeBought) {
    TestShop world;
    const WorldUpgrades& upgrades = world->upgrades;
    EXPECT_EQ(upgrades.ToolPrice("local", "toothbrush"), std::nullopt); // already owned
    EXPECT_EQ(upgrades.ToolPrice("local", "shovel"), std::nullopt);
    EXPECT_EQ(upgrades.ContainerPrice("local", "building_tool"), std::nullopt);
    EXPECT_EQ(upgrades.TreePrice("local", "core"), std::nullopt);
    EXPECT_EQ(upgrades.TreePrice("", "clean.width"), std::nullopt);
    world->upgrades.SetTreeLevels("local", {{"clean.width", 3}});
    EXPECT_EQ(upgrades.TreePrice("local", "clean.width"), std::nullopt);
    world->inventories.PlayerContainerTiers("local")["toothbrush"] = 3;
    EXPECT_EQ(upgrades.TreePrice("local", "container.toothbrush"), std::nullopt);

    VaelSettings settings;
    settings.upgradeCatalog = nullptr;
    TestWorld poor(settings);
    EXPECT_EQ(poor->upgrades.ToolPrice("local", "hand_brush"), std::nullopt);
    EXPECT_EQ(poor->upgrades.TreePrice("local", "container.toothbrush"), std::nullopt);
}

TEST(WorldUpgrades, ChangesPlayByTheLevels) {
    TestShop world;
    const WorldUpgrades& upgrades = world->upgrades;
    auto with = [&](WorldUpgrades::Levels levels) -> const WorldUpgrades& {
        world->upgrades.SetTreeLevels("local", levels);
        return upgrades;
    };
    EXPECT_FLOAT_EQ(with({{"clean.width", 3}}).CleaningWidthMultiplier("local"), 1.24f);
    EXPECT_FLOAT_EQ(with({{"clean.width", 3}, {"clean.surge", 1}}).CleaningWidthMultiplier("local"), 1.34f);
    EXPECT_FLOAT_EQ(with({{"clean.depth", 2}, {"clean.surge", 1}}).CleaningDepthMultiplier("local"), 1.34f);
    EXPECT_FLOAT_EQ(with({{"clean.reach", 2}, {"clean.surge", 1}}).CleaningReachBonus("local"), 2);
    EXPECT_FLOAT_EQ(with({{"suit.stride", 3}, {"suit.exo", 1}}).MoveSpeedMultiplier("local"), 1.21f * 1.08f);
    EXPECT_FLOAT_EQ(with({{"suit.jump", 2}, {"suit.exo", 1}}).JumpMultiplier("local"), 1.4f * 1.15f);
    EXPECT_FLOAT_EQ(with({{"logi.transfer", 3}}).DepositTimeMultiplier("local"), 0.421875f);
    EXPECT_FLOAT_EQ(with({{"logi.transfer", 3}, {"logi.express", 1}}).DepositTimeMultiplier("local"),
                    0.2109375f);
    EXPECT_FLOAT_EQ(with({{"logi.throw", 2}}).ThrowMultiplier("local"), 1.5f);
    for (auto [level, boosts] : {std::pair(0, 0), {1, 2}, {2, 3}, {3, 4}})
        EXPECT_EQ(with({{"gear.jetpack", level}}).JetpackBoosts("local"), boosts);
}

TEST(WorldUpgrades, PaysBackUpgradesThatMovedToVehicles) {
    TestWorld world;
    world->upgrades.RefundOldVehicleTree("local", "vehicle.unload", 3); // this upgrade had only two levels
    world->upgrades.RefundOldVehicleTree("local", "clean.width", 1);
    world->upgrades.RefundOldVehicleTree("local", "vehicle.motor", 0);
    EXPECT_EQ(world->money.Balance(), 600);
    EXPECT_EQ(world->upgrades.TakeVehicleTreeRefund(), 600);
    EXPECT_EQ(world->upgrades.TakeVehicleTreeRefund(), 0);
}

TEST(WorldUpgrades, KnowsABetterBrush) {
    TestShop world;
    EXPECT_FALSE(world->upgrades.OwnsBetterBrush("local"));
    world.Give("local", "building_tool");
    EXPECT_FALSE(world->upgrades.OwnsBetterBrush("local"));
    world.Give("local", "hand_brush");
    EXPECT_TRUE(world->upgrades.OwnsBetterBrush("local"));
    world->inventories.PlayerContainerTiers("crew-7")["toothbrush"] = 1;
    EXPECT_TRUE(world->upgrades.OwnsBetterBrush("crew-7"));
}

TEST(VaelUpgradeTree, IsWhole) {
    EXPECT_EQ(VaelUpgradeTree::Find("suit.lamp")->MaxLevel(), HelmetLampTier::MaxLevel);
    std::set<std::string_view> before;
    for (auto nodes : {VaelUpgradeTree::Nodes(), VaelUpgradeTree::Gear()}) {
        for (auto& node : nodes) {
            EXPECT_EQ(VaelUpgradeTree::Find(node.id), &node) << "twice: " << node.id;
            for (auto& need : node.requirements) {
                ASSERT_TRUE(before.contains(need.node)) << node.id;
                const VaelUpgradeTree::Node& needed = *VaelUpgradeTree::Find(need.node);
                EXPECT_TRUE(!needed.tool.empty() || need.level <= needed.MaxLevel()) << node.id;
            }
            for (size_t i = 1; i < node.prices.size(); i++)
                EXPECT_GT(node.prices[i], node.prices[i - 1]) << node.id;
            EXPECT_NE(node.tool.empty(), node.effect == nullptr) << node.id;
            before.insert(node.id);
        }
    }
}

TEST(VaelUpgradeTree, PromisesWhatTheLevelsDo) {
    struct {
        const char* node;
        int level;
        const char* text;
    } cases[] = {{"clean.compactor", 3, "+45% container capacity, all tools"},
                 {"clean.reach", 1, "+0.75 m reach"},
                 {"clean.autopack", 0, "Off"},
                 {"suit.stride", 2, "+14% movement speed"},
                 {"logi.transfer", 2, "-44% deposit time"},
                 {"logi.tether", 1, "+1.5 m capsule reach"},
                 {"eco.bounty", 2, "+$30 per region cleared"},
                 {"gear.belt", 0, "1 quick slots"},
                 {"gear.jetpack", 3, "4 boosts per jump"}};
    for (auto& [node, level, text] : cases) EXPECT_EQ(VaelUpgradeTree::Find(node)->effect(level), text);
}
