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

/// A world as a guest gets it from their host: all that a save holds, taken from the running world, and how
/// its ground looks from afar. The cleaned ground itself follows chunk by chunk while they already play. A
/// guest saves nothing.
struct CrewWorldCopy {
    std::vector<VaelRegionState> regions;
    VaelLooseDustSnapshot loose;
    std::map<int, std::shared_ptr<const CoarseDust>> cleaned; ///< chunks with cleaned ground, seen from afar
    std::shared_ptr<CrewGround> ground;                       ///< a guest's

    static Task<std::vector<uint8_t>> Pack(VaelWorld& world);
    /// One chunk of the running world, packed; empty when nothing was cleaned there.
    static Task<CrewGround::Packed> PackChunk(VaelWorld& world, int chunk);
    /// On a worker; fails for damaged bytes.
    static Task<std::shared_ptr<const CrewWorldCopy>> Unpack(std::vector<uint8_t> packed);

    /// The one that a joined guest's next world begins with; none for everybody else.
    static const std::shared_ptr<const CrewWorldCopy>& Current();
    static void SetCurrent(std::shared_ptr<const CrewWorldCopy> copy);
};
