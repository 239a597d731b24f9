#pragma once
#include "Game.h"
#include "rules/records/VaelVehicleStorageSnapshot.h"
#include "world/Topic.h"

#include <functional>
#include <map>
#include <unordered_map>
#include <vector>

class VaelWorld;
struct VaelLooseDustSnapshot;

/// Storages for dust: the hoppers of vehicles, the bins of robots and their docks, and the players' shares in
/// packagers, catchers and silos. Owned by the world; main thread only.
///
///     storages.Register(StorageId::Packager(packager, player), 240);
///     double all = storages.Kilograms(StorageId::Kind::Packager, packager);
class WorldStorages : public Topic {
public:
    explicit WorldStorages(VaelWorld& world) : world(world) {}

    /// Makes an empty storage. If there already is one with this id, nothing changes. Throws if the id is
    /// empty, or the capacity isn't a positive number.
    void Register(StorageId id, double capacity);
    void Remove(StorageId id);
    bool Has(StorageId id) const { return places.contains(id); }

    // Kilograms; 0 for a storage that isn't there
    double Kilograms(StorageId id) const;
    double Capacity(StorageId id) const;
    void RaiseCapacity(StorageId id, double capacity); ///< never lowers it
    /// Sets what a storage holds, which can't be more than its capacity. Makes the storage if it is missing.
    void Set(StorageId id, double kilograms, double capacity);

    // These return the kilograms that were moved: none while the world can't be saved.
    double Add(StorageId id, double kilograms); ///< as far as it fits
    double Take(StorageId id, double kilograms);
    double Transfer(StorageId from, StorageId to, double most);

    /// Whether a player may have driven this vehicle or, for an empty id, any vehicle. The host uses it to
    /// check guests. Set by `VehicleHolders`.
    std::function<bool(PlayerId player, StorageId vehicle)> mayDrive;
    /// For the host: a guest has sold this much dust from a vehicle. True if the guest had lost the vehicle
    /// by then, and the sale is already settled. Set by `VehicleHolders`.
    std::function<bool(PlayerId player, StorageId vehicle, double kilograms)> sells;

    // Storages of structures. When a structure is removed, they go with it, and players are credited with
    // their dust.
    double Kilograms(StorageId::Kind kind, StructureId structure) const;
    const std::vector<StorageId>& Of(StorageId::Kind kind, StructureId structure) const;
    /// Sets `found` to all structures that have a storage of this kind, without checking that they still
    /// stand.
    void Structures(StorageId::Kind kind, std::vector<StructureId>& found) const;

    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    using Storage = VaelVehicleStorageSnapshot;
    struct Mirror;
    bool MayMove(double kilograms) const;
    Storage* Find(StorageId id);
    const Storage* Find(StorageId id) const { return const_cast<WorldStorages*>(this)->Find(id); }
    void Put(const Storage& storage);

    VaelWorld& world;
    std::vector<Storage> all; ///< without gaps: `Remove` fills them with the last storage
    std::unordered_map<StorageId, size_t> places;
    std::map<std::pair<StorageId::Kind, StructureId>, std::vector<StorageId>> ofStructures;
};
