#include "rules/economy/VaelUpgradeCatalog.h"
#include "engine/maths/Scalar.h"

#include <algorithm>
#include <cmath>

Decimal VaelToolOffer::LegacyUpgradeRefund(int level) const {
    Decimal sum;
    for (int i = 0; i < std::min(level, int(legacyUpgradeDollars.size())); i++)
        sum += std::max(0, legacyUpgradeDollars[size_t(i)]);
    return sum;
}

const VaelToolOffer* VaelUpgradeCatalog::Find(std::string_view toolId) const {
    auto found = std::ranges::find_if(tools, [&](auto& offer) { return offer.tool->toolId == toolId; });
    return found == tools.end() ? nullptr : &*found;
}

ToolPtr VaelUpgradeCatalog::Tool(std::string_view toolId) const {
    const VaelToolOffer* offer = Find(toolId);
    return offer ? offer->tool : nullptr;
}

std::string_view VaelUpgradeCatalog::StarterId() const {
    return tools.empty() ? DefaultStarter : tools[0].tool->toolId;
}

Decimal VaelUpgradeCatalog::ContainerPrice(const VaelToolDefinition& tool, int tier) const {
    if (tier < 0 || tier >= int(containers.size())) return -1;
    const VaelContainerOffer& offer = containers[size_t(tier)];
    float dollars = std::ceil(tool.containerKg * offer.capacityMultiplier * offer.dollarsPerKilogram);
    return std::max(Decimal(dollars), Decimal(offer.minimumDollars));
}

Decimal VaelUpgradeCatalog::LegacyBagRefund(int tier) const {
    Decimal sum;
    for (int i = 0; i < std::min(tier, int(bags.size())); i++)
        sum += std::max(0, bags[size_t(i)].priceDollars);
    return sum;
}
