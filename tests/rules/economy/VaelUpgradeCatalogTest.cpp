#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/economy/VaelUpgradeTree.h"

#include <gtest/gtest.h>
#include <set>

TEST(VaelUpgradeCatalog, PricesContainersByTheirCapacity) {
    VaelUpgradeCatalog catalog;
    auto price = [&](float kilograms, int tier) {
        VaelToolDefinition tool;
        tool.containerKg = kilograms;
        return catalog.ContainerPrice(tool, tier);
    };
    EXPECT_EQ(price(1, 0), 10);
    EXPECT_EQ(price(1, 2), 40);
    EXPECT_EQ(price(0.25f, 0), 5); // the minimum
    EXPECT_EQ(price(0.25f, 1), 5);
    EXPECT_EQ(price(1, 3), -1);
    EXPECT_EQ(price(1, -1), -1);
}

TEST(VaelUpgradeCatalog, RefundsWhatIsNoLongerSold) {
    VaelUpgradeCatalog catalog;
    for (auto [tier, dollars] : {std::pair(-1, 0), {0, 0}, {3, 60}, {5, 410}, {9, 410}})
        EXPECT_EQ(catalog.LegacyBagRefund(tier), dollars);
    VaelToolOffer offer{nullptr, 0, {10, -5, 20}};
    for (auto [level, dollars] : {std::pair(0, 0), {2, 10}, {3, 30}, {9, 30}})
        EXPECT_EQ(offer.LegacyUpgradeRefund(level), dollars);
}

TEST(GameCatalog, SellsEveryToolOnceWithItsContainer) {
    std::set<std::string> ids;
    int buildTools = 0;
    for (auto& offer : GameCatalog()->tools) {
        EXPECT_TRUE(ids.insert(offer.tool->toolId).second) << offer.tool->toolId;
        EXPECT_TRUE(offer.tool->HeldInThirdPerson()) << offer.tool->toolId;
        buildTools += offer.tool->buildTool;
    }
    EXPECT_EQ(buildTools, 1);
    for (auto& node : VaelUpgradeTree::Nodes()) {
        if (!node.tool.empty()) EXPECT_TRUE(ids.contains(std::string(node.tool))) << node.tool;
    }
}
