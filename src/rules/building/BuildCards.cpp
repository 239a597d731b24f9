#include "rules/building/BuildCards.h"
#include "rules/building/FoundationStyles.h"
#include "rules/building/StructureKinds.h"

#include <algorithm>

namespace {

using Module = VaelFoundationModule;
using Shape = Module::Shape;

struct Machine {
    int kind;
    const char* name; ///< may differ from the one in the catalogue
    int category;
    const char* picture;
};
constexpr Machine Machines[] = {
    {structure::RobotDock, VaelLoc::N("Robot vacuum Mk I"), 1, "robot_dock_mk1"},
    {structure::RobotDockMk2, VaelLoc::N("Robot vacuum Mk II"), 1, "robot_dock_mk2"},
    {structure::BigSweeperDock, "O.R.V.E.L.T.", 1, "orvelt"},
    {structure::CapsuleCatcher, VaelLoc::N("Capsule catcher"), 1, "capsule_catcher"},
    {structure::Garage, VaelLoc::N("Garage"), 1, "garage"},
    {structure::Belt, VaelLoc::N("Conveyor belt"), 2, "conveyor_belt"},
    {structure::Packager, VaelLoc::N("Packager"), 2, "packager"},
    {structure::Merger, VaelLoc::N("Merger"), 2, "merger"},
    {structure::Splitter, VaelLoc::N("Splitter"), 2, "splitter"},
    {structure::PressureChamber, VaelLoc::N("Pressure chamber"), 3, "pressure_chamber"},
    {structure::StonePress, VaelLoc::N("Stone press"), 3, "stone_press"},
    {structure::SolarPost, VaelLoc::N("Solar post (S)"), 4, "solar_post"},
    {structure::SolarTwin, VaelLoc::N("Solar twin (M)"), 4, "solar_twin"},
    {structure::SolarTracker, VaelLoc::N("Solar tracker (L)"), 4, "solar_tracker"},
};

/// The section of a piece; null if it has no card, for example because it is built automatically.
const char* SectionOf(const Module& module) {
    enum { Foundations, Railings, Walls, Floors, Roofs, Catwalks };
    bool hexagonal = module.worldHex || module.meshPolygon.size() == 6;
    if (module.shape == Shape::Catwalk) return BuildCard::Sections[Catwalks];
    if (module.shape == Shape::Corner || module.variant || hexagonal) return nullptr;
    if (module.MultiLevel()) return BuildCard::Sections[Floors];
    if (module.Concrete()) return BuildCard::Sections[Foundations];
    if (module.shape == Shape::Roof) return BuildCard::Sections[Roofs];
    if (module.shape == Shape::Wall) return BuildCard::Sections[Walls];
    return module.shape == Shape::EdgeRail ? BuildCard::Sections[Railings] : nullptr;
}

constexpr std::string_view Foundations = "Foundations/";

} // namespace

std::vector<BuildCard> BuildCard::All() {
    std::vector<BuildCard> cards;
    for (const Machine& machine : Machines)
        cards.push_back({machine.kind, machine.name, Categories[size_t(machine.category)], machine.picture});
    size_t machines = cards.size();
    for (int kind = 1; kind <= BuildCatalogue::LargestKind(); kind++) {
        const VaelDepotBuildDefinition* piece = BuildCatalogue::Find(kind);
        const char* section = piece && piece->module ? SectionOf(*piece->module) : nullptr;
        if (!section) continue;
        const Module& module = *piece->module;
        std::string folder(module.shape == Shape::Catwalk ? "Catwalks/"
                           : module.buildingKit           ? "Architecture/"
                                                          : Foundations);
        cards.push_back({kind, piece->displayName, section, folder + module.assetId});
    }
    std::ranges::stable_sort(
        cards.begin() + std::ptrdiff_t(machines), cards.end(), {},
        [](const BuildCard& card) { return std::ranges::find(Sections, card.category) - Sections.begin(); });
    return cards;
}

std::string BuildCard::Picture(int style) const {
    style = StyleFor(kind, style);
    if (style == 0 || !picture.starts_with(Foundations)) return "BuildMenu/" + picture;
    return "BuildMenu/FoundationSkins/" + picture.substr(Foundations.size()) + "__" +
           FoundationStyles[size_t(style)].key;
}
