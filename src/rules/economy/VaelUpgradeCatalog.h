#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "rules/tools/VaelToolDefinition.h"

#include <string_view>
#include <vector>

/// A tool that is sold. Prices are in dollars.
struct VaelToolOffer {
    ToolPtr tool; ///< never null
    int purchaseDollars = 0;
    std::vector<int> legacyUpgradeDollars; ///< prices of tool levels, which only old saves have

    /// The refund for a tool that has this level in an old save.
    Decimal LegacyUpgradeRefund(int level) const;
};

/// A larger dust container, for every tool that cleans.
struct VaelContainerOffer {
    float capacityMultiplier = 2; ///< of the tool's own container
    float dollarsPerKilogram = 5; ///< of the capacity that is bought
    int minimumDollars = 5;
};

/// A bag that only old saves have. It isn't sold any more, only refunded.
struct VaelBagOffer {
    float capacityMultiplier = 2;
    int priceDollars = 5;
};

/// The tools and containers that players can buy. The first tool is the one that everybody owns from the
/// start.
class VaelUpgradeCatalog {
public:
    std::vector<VaelToolOffer> tools;
    std::vector<VaelContainerOffer> containers{{2}, {4}, {8}}; ///< one for each tier above the tool's own
    std::vector<VaelBagOffer> bags{{2, 5}, {5, 15}, {10, 40}, {25, 100}, {50, 250}};

    static constexpr std::string_view DefaultStarter = "toothbrush"; ///< in worlds that sell no tools

    const VaelToolOffer* Find(std::string_view toolId) const;
    /// The tool of this id; none when it isn't sold.
    ToolPtr Tool(std::string_view toolId) const;
    std::string_view StarterId() const;

    /// The price of the next container after this tier; −1 when there is none.
    Decimal ContainerPrice(const VaelToolDefinition& tool, int tier) const;
    /// The refund for all bags up to this tier.
    Decimal LegacyBagRefund(int tier) const;
};

/// The game's own catalogue, which worlds use unless their settings name another or none.
const VaelUpgradeCatalog* GameCatalog();
