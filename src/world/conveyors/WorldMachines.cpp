#include "world/conveyors/WorldMachines.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/VaelWorld.h"

const WorldMachines::State* WorldMachines::ProductionOf(StructureId) { return nullptr; }
Answer WorldMachines::LoadPackager(PlayerId, StructureId) { return Answer::No(); }
Answer WorldMachines::LoadProcessor(PlayerId, StructureId) { return Answer::No(); }
Answer WorldMachines::FeedCarriedCapsule(PlayerId, CapsuleId, StructureId) { return Answer::No(); }
double WorldMachines::PackagerKilograms(StructureId) const { return 0; }
bool WorldMachines::FeedProcessor(StructureId, int, CapsuleId) { return false; }
Answer WorldMachines::MayRemove(StructureId) const { return Answer::Yes(); }
bool WorldMachines::Spill(StructureId) { return true; }
void WorldMachines::Listen() {}
void WorldMachines::Restore(const VaelLooseDustSnapshot&) {}
void WorldMachines::Step() {}
void WorldMachines::Snapshot(VaelLooseDustSnapshot&) const {}
