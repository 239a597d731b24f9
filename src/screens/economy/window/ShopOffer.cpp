#include "screens/economy/window/ShopOffer.h"
#include "rules/economy/VaelUpgradeCatalog.h"
#include "rules/vehicles/GarageOffers.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "screens/economy/SuitShop.h"

#include <algorithm>

namespace {

using Icon = VaelShopConceptIcon;

/// Equipment that is only listed for trials: its type and symbol.
struct Concept {
    const char* type;
    Icon::Symbol symbol;
};
constexpr Concept ToolConcepts[] = {
    {"PRECISION", Icon::Brush},        {"EDGE CLEANING", Icon::Brush},
    {"EXTENDED REACH", Icon::Brush},   {"LOOSE MATERIAL", Icon::Rake},
    {"HARD DEPOSITS", Icon::Scraper},  {"POWERED CLEANING", Icon::Rotary},
    {"FINISHING", Icon::Rotary},       {"SPOT COLLECTION", Icon::Vacuum},
    {"BULK COLLECTION", Icon::Vacuum}, {"HEAVY COLLECTION", Icon::Vacuum},
    {"FINE DUST", Icon::Magnet},       {"MATERIAL RECOVERY", Icon::Magnet},
    {"SURVEYING", Icon::Scanner},      {"SORTING", Icon::Rake},
    {"HANDLING", Icon::Grabber},
};
constexpr Concept VehicleConcepts[] = {
    {"LIGHT TRANSPORT", Icon::Rover},  {"EXPLORATION", Icon::Rover},        {"TEAM TRANSPORT", Icon::Rover},
    {"LIGHT HAULING", Icon::Hauler},   {"DUST TRANSPORT", Icon::Hauler},    {"BULK HAULING", Icon::Hauler},
    {"ROUGH TERRAIN", Icon::Hauler},   {"ROUGH CLEANING", Icon::Crawler},   {"AREA CLEANING", Icon::Rover},
    {"BULK COLLECTION", Icon::Tanker}, {"MATERIAL HANDLING", Icon::Loader}, {"EXCAVATION", Icon::Crawler},
    {"HEAVY LIFTING", Icon::Loader},   {"BASE LOGISTICS", Icon::Loader},    {"FIELD SERVICE", Icon::Hauler},
    {"FIELD POWER", Icon::Tanker},     {"MAPPING", Icon::Crawler},          {"AUTOMATION", Icon::Rover},
};
constexpr Concept CarryConcepts[] = {
    {"TOOL CARRY", Icon::Belt},           {"GENERAL STORAGE", Icon::Backpack},
    {"FINE DUST STORAGE", Icon::Capsule}, {"SAMPLE STORAGE", Icon::Capsule},
    {"RUGGED STORAGE", Icon::Capsule},    {"BULK STORAGE", Icon::Capsule},
    {"COMPACTION", Icon::Capsule},        {"ORGANIZATION", Icon::Backpack},
    {"EXTERNAL CARRY", Icon::Belt},       {"QUICK ACCESS", Icon::Belt},
    {"POWER RESERVE", Icon::Power},       {"FIELD SUPPLIES", Icon::Crate},
    {"CARGO TRACKING", Icon::Scanner},    {"CARRY SUPPORT", Icon::Backpack},
    {"PORTABLE STORAGE", Icon::Crate},
};
constexpr Concept BaseConcepts[] = {
    {"WORKSHOP", Icon::Workbench},    {"MAINTENANCE", Icon::Module}, {"POWER", Icon::Power},
    {"PROCESSING", Icon::Module},     {"PACKAGING", Icon::Capsule},  {"DUST STORAGE", Icon::Capsule},
    {"LOGISTICS", Icon::Grabber},     {"OPERATIONS", Icon::Scanner}, {"COORDINATION", Icon::Antenna},
    {"BASE EXPANSION", Icon::Module},
};
/// The concepts of a category. In `VaelPrototypeCatalog` they begin at `firstRow`.
struct ConceptList {
    ShopOffer::Category category;
    int firstRow;
    std::span<const Concept> concepts;
};
constexpr ConceptList ConceptLists[] = {{ShopOffer::Tools, 5, ToolConcepts},
                                        {ShopOffer::Vehicles, 2, VehicleConcepts},
                                        {ShopOffer::Containers, 5, CarryConcepts},
                                        {ShopOffer::BaseEquipment, 10, BaseConcepts}};

constexpr Icon::Symbol GearSigns[] = {Icon::Belt, Icon::Backpack, Icon::Power};

// How many tool containers can be tried. Each uses one of the first rows of
// `VaelPrototypeCatalog::Inventory`.
constexpr int CapacityTrials = 5;

/// Returns the row of `VaelPrototypeCatalog` for trying a tool that is for sale; −1 if there is none.
int TrialOf(const VaelToolDefinition& tool) {
    auto tools = VaelPrototypeCatalog::Tools();
    auto found = std::ranges::find(tools, std::string_view(tool.displayName),
                                   [](const auto& item) { return std::string_view(item.name); });
    return found == tools.end() ? -1 : int(found - tools.begin());
}

} // namespace

std::vector<ShopOffer> ShopOffer::All(const VaelUpgradeCatalog& catalog) {
    std::vector<ShopOffer> all;
    for (const VaelToolOffer& offer : catalog.tools)
        all.push_back({.kind = Kind::Tool,
                       .category = Tools,
                       .name = offer.tool->displayName,
                       .row = TrialOf(*offer.tool),
                       .tool = offer.tool,
                       .picture = offer.tool->icon,
                       .turn = offer.tool->iconRotation});
    auto sign = std::begin(GearSigns);
    for (const VaelUpgradeTree::Node& gear : VaelUpgradeTree::Gear())
        all.push_back({.kind = Kind::Gear,
                       .category = Suit,
                       .name = std::string(gear.title),
                       .gear = &gear,
                       .picture = suit_shop::Picture(gear),
                       .symbol = *sign++});
    for (int vehicle : {VaelPrototypeCatalog::PushSweeper, VaelPrototypeCatalog::RideOnSweeper})
        all.push_back({.kind = Kind::Vehicle,
                       .category = Vehicles,
                       .name = VaelPrototypeCatalog::Vehicle(vehicle)->name,
                       .row = vehicle,
                       .picture = GarageOffer::For(vehicle)->Picture()});
    int container = 0;
    for (const VaelToolOffer& offer : catalog.tools) {
        if (offer.tool->buildTool || offer.tool->containerKg <= 0) continue;
        all.push_back({.kind = Kind::Container,
                       .category = Containers,
                       .name = offer.tool->displayName + " container",
                       .row = container < CapacityTrials ? container : -1,
                       .tool = offer.tool,
                       .picture = offer.tool->icon,
                       .turn = offer.tool->iconRotation});
        container++;
    }
    for (const ConceptList& list : ConceptLists) {
        int row = list.firstRow;
        for (const Concept& idea : list.concepts) {
            all.push_back({.kind = Kind::Concept,
                           .category = list.category,
                           .name = VaelPrototypeCatalog::Get(list.category, row)->name,
                           .row = row,
                           .symbol = idea.symbol,
                           .type = idea.type});
            row++;
        }
    }
    return all;
}
