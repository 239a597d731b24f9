#include "rules/building/BuiltFit.h"
#include "rules/building/BuildingPlanner.h"
#include "rules/building/EdgeRails.h"
#include "rules/building/GridPlanner.h"
#include "rules/building/KitSizes.h"
#include "rules/building/VaelDepotBuildDefinition.h"

using Module = VaelFoundationModule;
using Shape = Module::Shape;

// Metres. A part is fitted to its deck only if planning it again puts it this near to where it stands.
static constexpr float SamePlace = 0.05f;

static std::shared_ptr<const Module> FitRailing(const BuiltPiece& deck, const Module& railing,
                                                const BuiltPiece& piece) {
    if (!deck.module) return nullptr;
    Vec3 local = deck.Placed().ToLocal(piece.position);
    for (int edge = 0; edge < int(deck.module->surface.size()); edge++) {
        auto ends = EdgeRails::EndsOf(*deck.module, edge);
        if (!ends || Distance(ends->start, local) > SamePlace) continue;
        Vec3 way = ends->end - ends->start;
        return std::make_shared<Module>(EdgeRails::Fit(railing, Length(Vec3(way.x, 0, way.z)), way.y));
    }
    return nullptr;
}

std::shared_ptr<const Module> FitBuilt(const BuiltBase& base, const VaelSquareGrid& grid,
                                       const BuiltPiece& piece) {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(piece.kind);
    if (!definition || !definition->module) return nullptr;
    const Module& own = *definition->module;
    std::shared_ptr<const Module> fitted;
    if (own.worldSquare) {
        GridPlanner planner(base, grid, {});
        if (!planner.OffGrid(own, piece.position, piece.rotation))
            fitted = planner.Fit(own, piece.position, piece.rotation);
    } else if (const BuiltPiece* support = base.FindSupport(piece.support)) {
        if (own.shape == Shape::EdgeRail) {
            fitted = FitRailing(*support, own, piece);
        } else if (own.BuildingPart()) {
            StructurePlan plan = BuildingPlanner(base).Plan(piece.kind, piece.position, piece.support);
            // A wall may stand in front of a neighbouring house's wall that has been removed since, or isn't
            // loaded yet.
            float moved = own.shape == Shape::Wall ? kit_size::WallThickness : 0;
            if (Distance(plan.position, piece.position) < SamePlace + moved) fitted = plan.module;
        }
    }
    return fitted ? fitted : definition->module;
}
