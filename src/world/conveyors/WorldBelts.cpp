#include "world/conveyors/WorldBelts.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/VaelWorld.h"

const VaelConveyorPath* WorldBelts::Path(BeltWay) const { return nullptr; }
VaelConveyorMesh::Ends WorldBelts::ConveyorEnds(const VaelConveyorSnapshot&) const { return {}; }
void WorldBelts::ConveyorPorts(Vec3, float, std::vector<Port>& found) const { found.clear(); }
VaelConveyorPath WorldBelts::ConveyorPath(const ConveyorPlan& plan) const {
    return {plan.start, plan.startDirection, plan.end, plan.endDirection, Vec3(0), plan.startUp, plan.endUp};
}
WorldBelts::Verdict WorldBelts::CheckConveyor(const ConveyorPlan&, Vec3) const { return {}; }
std::vector<ConveyorPlan> WorldBelts::RouteConveyor(const ConveyorPlan&, Vec3) const { return {}; }
Answer WorldBelts::Build(PlayerId, std::span<const ConveyorPlan>, Vec3, std::vector<BeltId>*) {
    return Answer::No();
}
Decimal WorldBelts::UndoConveyors(PlayerId, std::span<const BeltId>) { return {}; }
Answer WorldBelts::MayRemove(BeltId, Vec3) const { return Answer::No(); }
Answer WorldBelts::Remove(PlayerId, BeltId, Vec3) { return Answer::No(); }
Decimal WorldBelts::Refund(BeltId) const { return {}; }
BeltId WorldBelts::BeltStartingAt(Vec3) const { return {}; }
BeltId WorldBelts::BeltEndingAt(Vec3) const { return {}; }
void WorldBelts::Outfeeds(StructureId, std::vector<BeltId>& found) const { found.clear(); }
Answer WorldBelts::EmitCargo(BeltId, PlayerId, VaelCargo, double) { return Answer::No(); }
void WorldBelts::MachineCrossings(StructureId, std::vector<Vec3>& found) const { found.clear(); }
Vec3 WorldBelts::BeltSurfaceVelocity(BeltId, Vec3) const { return {}; }
void WorldBelts::Listen() {}
void WorldBelts::Restore(const VaelLooseDustSnapshot&) {}
void WorldBelts::SetUp() {}
void WorldBelts::Step() {}
void WorldBelts::BeforeSave() {}
void WorldBelts::Snapshot(VaelLooseDustSnapshot&) const {}
