#include "world/tools/WorldStorages.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/save/WorldProgress.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

/// The host's machines.
struct WorldStorages::Mirror {
    static constexpr CrewKind Kind{32, Way::FromHost};
    std::map<StorageId, Storage> storages;
    template <class V> void Visit(V& v) { v.List(storages, 65'536, "Machine storage"); }
};

void WorldStorages::Listen() {
    world.crew.Repeats<Mirror>(0.5, 5, [this] {
        Mirror mirror;
        for (auto& [id, storage] : all) {
            if (Mirrored(id)) mirror.storages.emplace(id, storage);
        }
        return mirror;
    });
    world.crew.Hears<Mirror>([this](auto&, auto& told) {
        std::vector<StorageId> gone;
        for (auto& [id, storage] : all) {
            if (Mirrored(id) && !told.storages.contains(id)) gone.push_back(id);
        }
        for (const StorageId& id : gone) Remove(id);
        for (auto& [id, storage] : told.storages) {
            if (Mirrored(id)) Put(id, storage);
        }
    });
}

bool WorldStorages::Mirrored(const StorageId& id) {
    return id.Type() != StorageId::Kind::Other && id.Type() != StorageId::Kind::Vehicle;
}

WorldStorages::Storage& WorldStorages::Put(StorageId id, const Storage& storage) {
    auto [found, added] = all.insert_or_assign(id, storage);
    if (added && id.Structure()) ofStructures[{id.Type(), id.Structure()}].push_back(id);
    return found->second;
}

void WorldStorages::Register(StorageId id, double capacity) {
    if (!id || !(capacity > 0) || !std::isfinite(capacity))
        throw std::invalid_argument("Invalid vehicle storage");
    if (!Has(id)) Put(id, {0, capacity});
}

void WorldStorages::Remove(StorageId id) {
    if (all.erase(id) == 0 || !id.Structure()) return;
    auto shares = ofStructures.find({id.Type(), id.Structure()});
    std::erase(shares->second, id);
    if (shares->second.empty()) ofStructures.erase(shares);
}

double WorldStorages::Kilograms(StorageId id) const {
    auto found = all.find(id);
    return found == all.end() ? 0 : found->second.kilograms;
}

double WorldStorages::Capacity(StorageId id) const {
    auto found = all.find(id);
    return found == all.end() ? 0 : found->second.capacity;
}

void WorldStorages::RaiseCapacity(StorageId id, double capacity) {
    auto found = all.find(id);
    if (found == all.end() || !std::isfinite(capacity) || capacity <= found->second.capacity) return;
    found->second.capacity = capacity;
    world.progress.MarkDirty();
}

void WorldStorages::Set(StorageId id, double kilograms, double capacity) {
    if (!id || !(kilograms >= 0) || !(capacity > 0) || !std::isfinite(capacity)) return;
    auto found = all.find(id);
    Storage storage{std::min(kilograms, capacity), capacity};
    if (found != all.end() && found->second.kilograms == storage.kilograms &&
        found->second.capacity == capacity)
        return;
    Put(id, storage);
    world.progress.MarkDirty();
}

const std::vector<StorageId>& WorldStorages::Of(StorageId::Kind kind, StructureId structure) const {
    static const std::vector<StorageId> None;
    auto found = ofStructures.find({kind, structure});
    return found == ofStructures.end() ? None : found->second;
}

void WorldStorages::Structures(StorageId::Kind kind, std::vector<StructureId>& found) const {
    found.clear();
    for (auto row = ofStructures.lower_bound({kind, {}});
         row != ofStructures.end() && row->first.first == kind; ++row)
        found.push_back(row->first.second);
}

double WorldStorages::Kilograms(StorageId::Kind kind, StructureId structure) const {
    double sum = 0;
    for (const StorageId& id : Of(kind, structure)) sum += Kilograms(id);
    return sum;
}

bool WorldStorages::MayMove(double kilograms) const {
    return kilograms > 0 && std::isfinite(kilograms) && !world.progress.PendingSave().Failed();
}

double WorldStorages::Add(StorageId id, double kilograms) {
    auto found = all.find(id);
    if (found == all.end() || !MayMove(kilograms)) return 0;
    Storage& storage = found->second;
    double moved = std::clamp(storage.capacity - storage.kilograms, 0.0, kilograms);
    storage.kilograms += moved;
    if (moved > 0) world.progress.MarkDirty();
    return moved;
}

double WorldStorages::Take(StorageId id, double kilograms) {
    auto found = all.find(id);
    if (found == all.end() || !MayMove(kilograms)) return 0;
    double moved = std::min(found->second.kilograms, kilograms);
    found->second.kilograms -= moved;
    if (moved > 0) world.progress.MarkDirty();
    return moved;
}

double WorldStorages::Transfer(StorageId from, StorageId to, double most) {
    if (from == to || !Has(to)) return 0;
    return Add(to, Take(from, std::min(most, Capacity(to) - Kilograms(to))));
}

void WorldStorages::Restore(const VaelLooseDustSnapshot& from) {
    all.clear(), ofStructures.clear();
    for (auto& saved : from.vehicles) Put(saved.id, {saved.kilograms, saved.capacity});
}

void WorldStorages::Snapshot(VaelLooseDustSnapshot& to) const {
    using Kind = StorageId::Kind;
    for (auto& [id, storage] : all) {
        bool share = id.Type() == Kind::Packager || id.Type() == Kind::Catcher || id.Type() == Kind::Silo;
        if (id == StorageId::CrewSink() || (share && storage.kilograms == 0))
            continue; // made again when needed
        to.vehicles.push_back({id, storage.kilograms, storage.capacity});
    }
}
