#pragma once
#include "TestWorld.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"
#include "world/tools/WorldInventories.h"

/// A world without ground whose shop sells a toothbrush (everybody's first tool, holds 1 kg), a hand brush
/// ($105, holds 0.7 kg), a broom ($300, holds 6 kg) and a building tool.
class TestShop : public TestWorld {
public:
    TestShop() : TestWorld(Settings()) {}

    /// Makes a player the owner of a tool.
    void Give(PlayerId player, std::string_view tool) {
        (*this)->inventories.PlayerLoadout(player).tools.push_back({std::string(tool)});
    }

private:
    static VaelToolOffer Offer(const char* id, const char* name, int dollars, float kilograms) {
        auto tool = std::make_shared<VaelToolDefinition>();
        tool->toolId = id;
        tool->displayName = name;
        tool->containerKg = kilograms;
        tool->buildTool = kilograms == 0;
        return {tool, dollars};
    }
    static VaelSettings Settings() {
        static const VaelUpgradeCatalog catalog = [] {
            VaelUpgradeCatalog made;
            made.tools = {
                Offer("toothbrush", "Toothbrush", 0, 1), Offer("hand_brush", "Hand brush", 105, 0.7f),
                Offer("household_broom", "Broom", 300, 6), Offer("building_tool", "Building tool", 30, 0)};
            return made;
        }();
        VaelSettings settings;
        settings.upgradeCatalog = &catalog;
        return settings;
    }
};
