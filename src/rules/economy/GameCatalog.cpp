#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/tools/GameTools.h"

#include <algorithm>

namespace {

struct Offer {
    const char* tool;
    int dollars;
    float containerKg;
};

// Everybody owns the first one, and holds it at first.
constexpr Offer Offers[] = {
    {"extra_wide_broom", 0, 40}, // only until stations empty containers; then the last one: 500, 16
    {"toothbrush", 0, 1},        {"nailbrush", 3, 1.5f},     {"hand_brush", 10, 2.5f},
    {"building_tool", 30, 0},    {"household_broom", 40, 6}, {"wide_broom", 160, 10},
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
