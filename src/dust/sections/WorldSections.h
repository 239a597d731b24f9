#pragma once
#include "Game.h"
#include "world/regions/VaelRegionState.h"
#include "engine/core/Event.h"
#include "engine/maths/Vector.h"
#include "engine/tasks/Routine.h"

#include <memory>
#include <span>
#include <string_view>
#include <vector>

class VaelRegions;
class VaelWorld;

/// The regions of the moon as sections to clean: which are open, how much dust they had and have, and the checks that
/// complete them and have them paid. Owned by the world; main thread only.
class WorldSections {
public:
    explicit WorldSections(VaelWorld& world);
    ~WorldSections();

    /// The region grid; none before the ground's start has it. Shared with workers.
    const std::shared_ptr<const VaelRegions>& Regions() const { return regions; }
    /// Takes the grid, and the states of a save or none.
    void Begin(std::shared_ptr<const VaelRegions> grid, std::span<const VaelRegionState> saved);

    std::span<const VaelRegionState> States() const { return states; }
    VaelRegionState State(int region) const;
    bool IsOpen(int region) const { return State(region) == VaelRegionState::Open; }
    int CompletedCount() const { return completed; }
    int EmptyCount() const { return empty; }

    /// How much of a region's dust is gone, 0 to 1, and its kilograms at first and at its last check.
    float Progress(int region) const;
    double InitialDust(int region) const;
    double RemainingDust(int region) const;

    /// Has the open regions around a cleaned path checked soon. Positions are relative to the world's centre.
    void QueueChecks(Vec3 from, Vec3 to, float metres);
    /// One step of the check that runs, or the start of the next one.
    void UpdateChecks();
    /// Measures a region now; true when it is complete afterwards.
    bool Evaluate(int region);

    /// Marks an open region completed, or empty, with everything that follows. `told`: a crewmate said so.
    void Commit(int region, bool nothingToClean, std::string_view cleaner, bool told = false);

    Event<int> RegionCompleted;       ///< raised for a region that had dust
    Event<int, bool> RegionCommitted; ///< region, nothing to clean
    Event<int> LocalSection;          ///< a section that this machine paid: the crew is told

private:
    VaelWorld& world;
    std::shared_ptr<const VaelRegions> regions;
    std::vector<VaelRegionState> states;
    int completed = 0, empty = 0;
};
