#pragma once
#include "Game.h"
#include "rules/records/StorageId.h"
#include "services/crew/PlayerId.h"
#include "services/text/Answer.h"

class VaelWorld;

/// The silos of garages, into which vehicles unload their dust and from which belts carry it away. Each
/// player has a share of their own. Part of `WorldVehicles`.
class GarageSilos {
public:
    static constexpr double Capacity = 6'000; ///< kilograms that one silo holds
    static constexpr double UnloadKgPerSecond = 600;

    explicit GarageSilos(VaelWorld& world) : world(world) {}

    double Kilograms(StructureId garage) const;
    /// Moves up to `most` kilograms from a vehicle into the silo, and sets `moved` to how many. The answer
    /// says why it refuses.
    Answer UnloadIntoGarage(PlayerId player, StorageId vehicle, StructureId garage, double most,
                            double& moved);
    void Listen();

private:
    struct Unloaded;

    VaelWorld& world;
};
