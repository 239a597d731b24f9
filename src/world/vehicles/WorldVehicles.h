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

/// The vehicles that players have bought, and their garages. It only keeps records: `play/vehicles` listens
/// to `Changed`, and makes, moves and removes the objects. Owned by the world; main thread only.
class WorldVehicles : public Topic {
public:
    using Upgrade = VaelVehicleUpgrades::Kind;

    explicit WorldVehicles(VaelWorld& world) : holders(world, owned), silos(world), world(world) {}

    // Looking up vehicles and garages
    const VaelOwnedVehicle* Find(StorageId id) const;
    const std::map<StorageId, VaelOwnedVehicle>& All() const { return owned; }
    bool IsGarage(StructureId id) const;
    Decimal Worth(StructureId garage) const;             ///< dollars paid for its vehicles and their upgrades
    int Level(StorageId vehicle, Upgrade upgrade) const; ///< 0 for an upgrade that nobody bought
    /// A vehicle was loaded, bought, upgraded or removed, has left or entered its garage, has another holder,
    /// or another computer has changed its record.
    Event<StorageId> Changed;

    // Names
    static std::string NameOf(int vehicle); ///< "rover", as within a sentence
    std::string OwnerName(const VaelOwnedVehicle& vehicle) const;
    /// "Anna's rover"; empty for the player's own.
    std::string Label(StorageId vehicle) const;

    // Buying. A new vehicle is in its garage.
    Answer MayBuy(PlayerId player, StructureId garage, int vehicle) const;
    Answer TryBuyVehicle(PlayerId player, StructureId garage, int vehicle);
    /// `level` is the one that the buyer was shown, so that a second click buys nothing.
    Answer TryUpgrade(PlayerId player, StorageId vehicle, Upgrade upgrade, int level);

    VehicleHolders holders;
    GarageSilos silos;

    // For the world
    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Step() override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;
    /// Call it while an action changes a vehicle. On a guest's computer, the host's lists then leave this
    /// vehicle alone until the host has counted the action.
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
    /// A guest's last action on each vehicle, until the host has counted that action.
    std::map<StorageId, uint32_t> foreseen;
    /// Kinds of this player's vehicles that were sold with a garage. `Step` tells the player of them, one per
    /// second.
    std::vector<int> sold;
    double nextLook = 0;
};
