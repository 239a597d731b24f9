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

/// All places that hold dust, other than the players' containers: hoppers of vehicles, bins of robots, the
/// players' shares in machines. Owned by the world; main thread only.
///
///     storages.Register(StorageId::Packager(packager, player), 240);
///     double all = storages.Kilograms(StorageId::Kind::Packager, packager);
class WorldStorages : public Topic {
public:
    explicit WorldStorages(VaelWorld& world) : world(world) {}

    /// Makes an empty one, unless it is there already: then nothing changes. An id that names nothing, or a
    /// capacity that is none, is the caller's mistake.
    void Register(StorageId id, double capacity);
    void Remove(StorageId id);
    bool Has(StorageId id) const { return places.contains(id); }

    // Kilograms; 0 for a storage that isn't there
    double Kilograms(StorageId id) const;
    double Capacity(StorageId id) const;
    void RaiseCapacity(StorageId id, double capacity); ///< never lowers it
    /// Fills a storage as its owner says, and makes it when it is missing. Never holds more than fits in.
    void Set(StorageId id, double kilograms, double capacity);

    // All of these return what was moved. Nothing leaves or enters while the world can't be saved.
    double Add(StorageId id, double kilograms); ///< as far as it fits
    double Take(StorageId id, double kilograms);
    double Transfer(StorageId from, StorageId to, double most);

    /// Whether the host believes that a player has driven this vehicle, or any; `WorldVehicles` answers.
    std::function<bool(PlayerId player, StorageId vehicle)> mayDrive;
    /// For the host: this much was in a vehicle's hopper when a player sold from it. True if they are paid
    /// for it already, since another has the vehicle by now; `WorldVehicles` does it.
    std::function<bool(PlayerId player, StorageId vehicle, double kilograms)> sells;

    // What belongs to a structure. It goes with it; what it holds then is paid to those who brought it.
    double Kilograms(StorageId::Kind kind, StructureId structure) const;
    const std::vector<StorageId>& Of(StorageId::Kind kind, StructureId structure) const;
    /// Finds structures that have any storage of a kind, also when they are gone themselves.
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
    std::vector<Storage> all; ///< densely, as saves need them
    std::unordered_map<StorageId, size_t> places;
    std::map<std::pair<StorageId::Kind, StructureId>, std::vector<StorageId>> ofStructures;
};
