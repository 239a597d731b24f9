#pragma once
#include "Game.h"
#include "engine/tasks/Task.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/regions/VaelRegionState.h"
#include "world/save/CrewGround.h"

#include <map>
#include <memory>
#include <vector>

class VaelWorld;

/// The world that a guest gets from the host: nearly all that a save holds, taken from the running world, and
/// how its ground looks from afar. The cleaned ground itself follows chunk by chunk while the guest is
/// already playing. A guest's own copy of the world is never saved.
struct CrewWorldCopy {
    std::vector<VaelRegionState> regions;
    VaelLooseDustSnapshot loose;
    std::map<int, std::shared_ptr<const CoarseDust>> cleaned; ///< chunks with cleaned ground, seen from afar
    std::shared_ptr<CrewGround> ground; ///< only for guests: the ground that arrives later

    static Task<std::vector<uint8_t>> Pack(VaelWorld& world);
    /// One chunk of the running world, packed; empty when nothing was cleaned there.
    static Task<CrewGround::Packed> PackChunk(VaelWorld& world, int chunk);
    /// Runs on a worker. The task fails if the bytes are damaged.
    static Task<std::shared_ptr<const CrewWorldCopy>> Unpack(std::vector<uint8_t> packed);

    /// The copy from which a guest's next world starts; null for players who aren't guests.
    static const std::shared_ptr<const CrewWorldCopy>& Current();
    static void SetCurrent(std::shared_ptr<const CrewWorldCopy> copy);
};
