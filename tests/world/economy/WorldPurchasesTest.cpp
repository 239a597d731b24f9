#include "world/economy/WorldPurchases.h"
#include "TestCrew.h"
#include "TestShop.h"
#include "world/crew/WorldCrew.h"

#include <gtest/gtest.h>

namespace {

const PlayerId Anna("local"), Ben("crew-7");
using Kind = WorldPurchases::Kind;

struct Shop : TestShop {
    WorldPurchases& purchases = (*this)->purchases;
    explicit Shop(int dollars) { (*this)->money.SetTeamDollars(dollars); }
    const Decimal& Balance() { return (*this)->money.Balance(); }
};

} // namespace

TEST(WorldPurchases, SellsTools) {
    Shop shop(150);
    EXPECT_FALSE(shop.purchases.TryPurchaseTool(Anna, "household_broom")); // costs $300
    EXPECT_FALSE(shop.purchases.TryPurchaseTool(Anna, "toothbrush"));      // the player already has it
    EXPECT_FALSE(shop.purchases.TryPurchaseTool(Anna, "spoon"));
    EXPECT_FALSE(shop.purchases.TryPurchaseTool(Anna, "hand_brush", 0)); // a level that tools don't have
    EXPECT_EQ(shop.Balance(), 150);
    EXPECT_TRUE(shop.purchases.TryPurchaseTool(Anna, "hand_brush"));
    EXPECT_EQ(shop.Balance(), 45);
    EXPECT_TRUE(shop->inventories.OwnsTool(Anna, "hand_brush"));
    EXPECT_FALSE(shop->inventories.OwnsTool(Ben, "hand_brush"));
    EXPECT_FALSE(shop.purchases.TryPurchaseTool(Anna, "hand_brush"));
}

TEST(WorldPurchases, ALevelIsPaidForOnce) {
    Shop shop(100'000);
    int shown = shop->upgrades.TreeLevel(Anna, "clean.width"), version = shop->upgrades.TreeVersion();
    ASSERT_TRUE(shop.purchases.TryPurchaseTreeNode(Anna, "clean.width", shown));
    EXPECT_GT(shop->upgrades.TreeVersion(), version) << "the brush in hand must grow";
    Decimal after = shop.Balance();
    EXPECT_FALSE(shop.purchases.TryPurchaseTreeNode(Anna, "clean.width", shown)); // a second click
    EXPECT_EQ(shop.Balance(), after);
    EXPECT_EQ(shop->upgrades.TreeLevel(Anna, "clean.width"), shown + 1);
    while (shop.purchases.TryPurchaseTreeNode(Anna, "clean.width",
                                              shop->upgrades.TreeLevel(Anna, "clean.width"))) {
    }
    EXPECT_EQ(shop->upgrades.TreeLevel(Anna, "clean.width"),
              shop->upgrades.TreeMaxLevel(*VaelUpgradeTree::Find("clean.width")));
}

TEST(WorldPurchases, AContainersNodeIsTheContainer) {
    Shop shop(100'000);
    auto container = std::ranges::find(VaelUpgradeTree::Nodes(), "toothbrush", &VaelUpgradeTree::Node::tool);
    ASSERT_NE(container, VaelUpgradeTree::Nodes().end());
    double before = shop->inventories.ContainerCapacityKg(Anna, "toothbrush");
    Decimal price = *shop->upgrades.ContainerPrice(Anna, "toothbrush");
    std::vector<std::string> bought;
    shop.purchases.LocalPurchase.Add([&](Kind kind, std::string_view id, int) {
        bought.push_back(std::to_string(int(kind)) + std::string(id));
    });
    ASSERT_TRUE(shop.purchases.TryPurchaseTreeNode(Anna, container->id, 0));
    EXPECT_EQ(shop.Balance(), 100'000 - price);
    EXPECT_EQ(shop->inventories.ContainerCapacityKg(Anna, "toothbrush"), 2 * before);
    EXPECT_EQ(bought, std::vector<std::string>{"1toothbrush"});
    EXPECT_FALSE(shop.purchases.TryPurchaseContainer(Anna, "household_broom", 0)); // Anna has no broom
}

TEST(CrewPurchases, TheHostHasTheLastWord) {
    TestCrew crew;
    const VaelToolOffer& offer =
        *std::ranges::find_if(GameCatalog()->tools, [](auto& one) { return one.purchaseDollars > 0; });
    std::string_view tool = offer.tool->toolId;
    for (auto* member : {&crew.host, &crew.guest, &crew.other})
        (*member)->money.SetTeamDollars(offer.purchaseDollars);
    int refused = 0;
    crew.other->crew.Refused.Add([&](uint32_t) { refused++; });

    EXPECT_TRUE(crew.guest->purchases.TryPurchaseTool(crew.guest.id, tool));
    EXPECT_TRUE(crew.other->purchases.TryPurchaseTool(crew.other.id, tool)); // the money buys only one
    crew.Play(2);
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) {
        EXPECT_TRUE((*member)->inventories.OwnsTool(crew.guest.id, tool));
        EXPECT_FALSE((*member)->inventories.OwnsTool(crew.other.id, tool));
    }
    EXPECT_EQ(crew.host->money.Balance(), 0);
    EXPECT_EQ(refused, 1);
}
