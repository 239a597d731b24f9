#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"
#include "rules/records/VaelOwnedVehicle.h"
#include "rules/vehicles/VaelVehicleUpgrades.h"
#include "services/crew/PlayerId.h"
#include "services/text/Answer.h"
#include "world/Topic.h"
#include "world/vehicles/GarageSilos.h"
#include "world/vehicles/VehicleHolders.h"

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class VaelWorld;
struct VaelLooseDustSnapshot;

/// The vehicles that players have bought, and their garages. Records only: what drives about is made, moved
/// and taken away by `play/vehicles`, which listens to `Changed`. Owned by the world; main thread only.
class WorldVehicles : public Topic {
public:
    using Upgrade = VaelVehicleUpgrades::Kind;

    explicit WorldVehicles(VaelWorld& world) : holders(world, owned), silos(world), world(world) {}

    // What there is
    const VaelOwnedVehicle* Find(StorageId id) const;
    const std::map<StorageId, VaelOwnedVehicle>& All() const { return owned; }
    bool IsGarage(StructureId id) const;
    Decimal Worth(StructureId garage) const;             ///< what its vehicles cost
    int Level(StorageId vehicle, Upgrade upgrade) const; ///< 0 for one that nobody bought
    /// A vehicle was bought, stands elsewhere, changed hands or levels, or is gone. Not while this machine
    /// drives it.
    Event<StorageId> Changed;

    // Names
    static std::string NameOf(int vehicle); ///< "rover", as within a sentence
    std::string OwnerName(const VaelOwnedVehicle& vehicle) const;
    /// "Anna's rover"; empty for the player's own.
    std::string Label(StorageId vehicle) const;

    // Buying. A new vehicle is in its garage.
    Answer MayBuy(PlayerId player, StructureId garage, int vehicle) const;
    Answer TryBuyVehicle(PlayerId player, StructureId garage, int vehicle);
    /// The level names what the buyer was shown, so that a second click buys nothing.
    Answer TryUpgrade(PlayerId player, StorageId vehicle, Upgrade upgrade, int level);

    VehicleHolders holders;
    GarageSilos silos;

    // For the world
    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Step() override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;
    /// A guest's next action changes it: until the host has counted that, the host's lists say nothing about
    /// it.
    void Foresee(StorageId vehicle);

private:
    struct Purchase;
    struct List;

    Answer Buy(PlayerId player, StructureId garage, int vehicle);
    const char* LookAtUpgrade(PlayerId player, std::string_view id, int level,
                              std::optional<Decimal>& price) const;
    void RaiseLevel(std::string_view id);
    void Store(VaelOwnedVehicle vehicle);
    void Drop(StorageId vehicle);
    void DropGarage(StructureId garage);
    void NoteSold(StorageId vehicle);
    void FitHopper(const VaelOwnedVehicle& vehicle);
    bool Awaited(StorageId vehicle) const;
    void Hear(const List& told);
    void NoteNames();

    VaelWorld& world;
    std::map<StorageId, VaelOwnedVehicle> owned;
    std::map<StorageId, uint32_t> foreseen; ///< a guest's last deed on it that the host must count
    std::vector<int> sold; ///< kinds of the player's own; told after whoever sat in one got out
    double nextLook = 0;
};
