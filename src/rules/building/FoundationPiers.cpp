#include "rules/building/FoundationPiers.h"
#include "rules/building/KitSizes.h"
#include "rules/building/PieceFit.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"

#include <algorithm>

using namespace kit_size;

static constexpr float Deepest = 16; // metres that each pier's box reaches down, however near the ground is

std::vector<PieceOverlap::Box> PiersOf(const VaelFoundationModule* fitted, StructureId support) {
    // A foundation that was placed freely isn't fitted. It has no piers, since something may lie below it.
    bool free = fitted == BuildCatalogue::Module(structure::Foundation);
    if (!fitted || fitted->shape != VaelFoundationModule::Shape::Foundation || support || free) return {};
    std::vector<PieceOverlap::Box> piers;
    for (float x : {-PierMiddle, PierMiddle}) {
        for (float z : {-PierMiddle, PierMiddle}) {
            Vec2 at = PieceFit::Map(fitted->meshPolygon, fitted->polygon, {x, z}).at;
            piers.push_back({{at.x, PierTop - Deepest / 2, at.y}, {PierWidth, Deepest, PierWidth}});
        }
    }
    return piers;
}

bool PiersMeet(const PlacedPiece& tile, StructureId support, const PieceOverlap::Box& box, Quat turn) {
    if (tile.ToLocal(box.centre).y > 0) return false; // most boxes lie above the tile
    return std::ranges::any_of(PiersOf(tile.module, support), [&](const PieceOverlap::Box& pier) {
        return PieceOverlap::Boxes({tile.ToWorld(pier.centre), pier.size}, tile.rotation, box, turn);
    });
}
