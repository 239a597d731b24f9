#pragma once
#include "Game.h"
#include "engine/tasks/Routine.h"
#include "engine/tasks/Task.h"
#include "rules/records/VaelChunkSnapshot.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/regions/VaelRegionState.h"

#include <map>
#include <memory>
#include <span>
#include <vector>

class VaelWorld;

/// A whole world as a guest gets it from his host: all that a save holds, taken from the running world. A
/// guest plays in it and saves nothing.
struct CrewWorldCopy {
    using ChunkPtr = std::shared_ptr<VaelChunkSnapshot>;

    std::vector<VaelRegionState> regions;
    VaelLooseDustSnapshot loose;
    std::map<int, ChunkPtr> chunks;

    /// Fills `packed` over some frames; fails when a saved part can't be read.
    static Routine Pack(VaelWorld& world, std::shared_ptr<std::vector<uint8_t>> packed);
    /// On a worker; fails for damaged bytes.
    static Task<std::shared_ptr<const CrewWorldCopy>> Unpack(std::vector<uint8_t> packed);

    /// The one that a joined guest's next world begins with; none for everybody else.
    static const std::shared_ptr<const CrewWorldCopy>& Current();
    static void SetCurrent(std::shared_ptr<const CrewWorldCopy> copy);
};
