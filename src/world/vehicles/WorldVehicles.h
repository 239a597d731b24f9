#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"
#include "rules/records/VaelOwnedVehicle.h"
#include "services/text/Answer.h"

#include <map>
#include <span>
#include <string>

class VaelWorld;
struct VaelLooseDustSnapshot;

/// The vehicles that players have bought, and the silos of their garages. Records only: what drives about is
/// made, moved and taken away by `play/vehicles`, which listens to `Changed`. Points are relative to the
/// world's centre. Owned by the world; main thread only.
class WorldVehicles {
public:
    static constexpr double SiloKg = 6'000; ///< that a garage's silo holds
    static constexpr double UnloadKgPerSecond = 600;

    explicit WorldVehicles(VaelWorld& world) : world(world) {}

    struct Offer {
        int vehicle; ///< row in the equipment table
        Decimal price;
        const char* summary; ///< English
    };
    static std::span<const Offer> Offers(); ///< in the order of a garage's bays

    // What there is
    const VaelOwnedVehicle* Find(StorageId id) const;
    const std::map<StorageId, VaelOwnedVehicle>& All() const { return owned; }
    bool IsGarage(StructureId id) const;
    /// It was bought, moved far, changed hands or levels, or is gone.
    Event<StorageId> Changed;

    // Buying and keeping
    Answer TryBuyVehicle(PlayerId player, StructureId garage, int vehicle);
    Answer TryUpgrade(PlayerId player, StorageId vehicle, int upgrade, int level);
    /// It is out, run by this player's machine, and stands there.
    void BringOut(PlayerId player, StorageId vehicle, Vec3 position, Quat rotation);
    /// Back in its garage.
    Answer RecallToGarage(PlayerId player, StorageId vehicle);
    /// Once a second, by the machine that runs it.
    void NotePose(StorageId vehicle, Vec3 position, Quat rotation);

    // Silos
    double SiloKilograms(StructureId garage) const;
    /// Moves dust out of a vehicle; the sentence says why none. `moved` are the kilograms.
    Answer UnloadIntoGarage(PlayerId player, StorageId vehicle, StructureId garage, double most,
                            double& moved);

    // For the world
    void Listen();
    void Restore(const VaelLooseDustSnapshot& from);
    void Step();
    void Snapshot(VaelLooseDustSnapshot& to) const;

private:
    VaelWorld& world;
    std::map<StorageId, VaelOwnedVehicle> owned;
};
