#include "dust/sections/WorldSections.h"
#include "engine/core/NotBuiltYet.h"

WorldSections::WorldSections(VaelWorld& world) : world(world) {}
WorldSections::~WorldSections() = default;
void WorldSections::Begin(std::shared_ptr<const VaelRegions> grid, std::span<const VaelRegionState> saved) {}
VaelRegionState WorldSections::State(int region) const {
    return region >= 0 && region < int(states.size()) ? states[size_t(region)] : VaelRegionState::Open;
}
float WorldSections::Progress(int region) const { return 0; }
double WorldSections::InitialDust(int region) const { return 0; }
double WorldSections::RemainingDust(int region) const { return 0; }
void WorldSections::QueueChecks(Vec3 from, Vec3 to, float metres) {}
void WorldSections::UpdateChecks() { NOT_BUILT_YET("checks of cleaned sections"); }
bool WorldSections::Evaluate(int region) { return false; }
void WorldSections::Commit(int region, bool nothingToClean, std::string_view cleaner, bool told) {}
