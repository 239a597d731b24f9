#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/tools/GameTools.h"

#include <algorithm>

namespace {

struct Offer {
    const char* tool;
    int dollars;
    float containerKg;
};

// Every player owns the first tool from the start. The prices of brushes and brooms follow from how much dust
// they sweep, so that players can afford something new every few minutes.
constexpr Offer Offers[] = {
    {"toothbrush", 0, 1},       {"nailbrush", 5, 2},    {"hand_brush", 15, 4},
    {"household_broom", 45, 8}, {"wide_broom", 85, 12}, {"extra_wide_broom", 190, 20},
    {"building_tool", 20, 0},
};

} // namespace

const VaelUpgradeCatalog* GameCatalog() {
    static const VaelUpgradeCatalog catalog = [] {
        VaelUpgradeCatalog made;
        for (const Offer& offer : Offers) {
            auto tool = std::make_shared<VaelToolDefinition>(
                *std::ranges::find(GameTools(), std::string_view(offer.tool), &VaelToolDefinition::toolId));
            tool->containerKg = offer.containerKg;
            made.tools.push_back({tool, offer.dollars});
        }
        return made;
    }();
    return &catalog;
}
