#include "rules/building/BuildCards.h"
#include "rules/building/VaelDepotBuildDefinition.h"

#include <algorithm>

namespace {

using Module = VaelFoundationModule;
using Shape = Module::Shape;

enum Section { Foundations, Railings, Walls, Floors, Roofs, Catwalks, None };

Section SectionOf(const Module& module) {
    bool hexagonal = module.worldHex || module.meshPolygon.size() == 6;
    if (module.shape == Shape::Corner || module.variant || (hexagonal && module.shape != Shape::Catwalk))
        return None;
    if (module.shape == Shape::Catwalk) return Catwalks;
    if (module.MultiLevel()) return Floors;
    if (module.Concrete()) return Foundations;
    if (module.shape == Shape::Roof) return Roofs;
    if (module.shape == Shape::Wall) return Walls;
    return module.shape == Shape::EdgeRail ? Railings : None;
}

} // namespace

std::vector<BuildCard> BuildCard::All() {
    std::vector<BuildCard> cards;
    for (int kind = 1; kind <= BuildCatalogue::LargestKind(); kind++) {
        const VaelDepotBuildDefinition* piece = BuildCatalogue::Find(kind);
        if (!piece || !piece->module) continue;
        const Module& module = *piece->module;
        Section section = SectionOf(module);
        if (section == None) continue;
        const char* folder = section == Catwalks  ? "Catwalks/"
                             : module.buildingKit ? "Architecture/"
                                                  : "Foundations/";
        cards.push_back(
            {kind, piece->displayName, section, std::string("BuildMenu/") + folder + module.assetId});
    }
    std::ranges::stable_sort(cards, {}, &BuildCard::section);
    return cards;
}
