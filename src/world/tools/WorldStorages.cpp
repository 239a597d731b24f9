#include "world/tools/WorldStorages.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "services/dev/VaelDevTools.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/save/WorldProgress.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <stdexcept>
#include <unordered_set>

/// Whether guests copy this storage from the host.
static bool Mirrored(const VaelVehicleStorageSnapshot& storage) { return storage.id.About().mirrored; }

/// The storages that guests copy from the host, with their contents.
struct WorldStorages::Mirror {
    static constexpr CrewKind Kind{CrewMessage::Storages, Way::FromHost};
    std::vector<Storage> storages;
    template <class V> void Visit(V& v) { v.List(storages, 65'536, "Machine storage"); }
};

void WorldStorages::Listen() {
    world.crew.Repeats<Mirror>(0.5, 5, [this] {
        Mirror mirror;
        std::ranges::copy_if(all, std::back_inserter(mirror.storages), Mirrored);
        return mirror;
    });
    world.crew.Hears<Mirror>([this](auto&, auto& told) {
        std::unordered_set<StorageId> gone;
        for (const Storage& storage : all) {
            if (Mirrored(storage)) gone.insert(storage.id);
        }
        for (const Storage& storage : told.storages) {
            gone.erase(storage.id);
            if (Mirrored(storage)) Put(storage);
        }
        for (const StorageId& id : gone) Remove(id);
    });
}

WorldStorages::Storage* WorldStorages::Find(StorageId id) {
    auto found = places.find(id);
    return found == places.end() ? nullptr : &all[found->second];
}

void WorldStorages::Put(const Storage& storage) {
    if (Storage* there = Find(storage.id)) {
        *there = storage;
        return;
    }
    const StorageId& id = storage.id;
    places[id] = all.size();
    all.push_back(storage);
    if (id.Structure()) ofStructures[{id.Type(), id.Structure()}].push_back(id);
}

void WorldStorages::Register(StorageId id, double capacity) {
    if (!id || !(capacity > 0) || !std::isfinite(capacity))
        throw std::invalid_argument("Invalid vehicle storage");
    if (!Has(id)) Put({id, 0, capacity});
}

void WorldStorages::Remove(StorageId id) {
    auto found = places.find(id);
    if (found == places.end()) return;
    places[all.back().id] = found->second;
    std::swap(all[found->second], all.back());
    all.pop_back();
    places.erase(id);
    if (!id.Structure()) return;
    auto shares = ofStructures.find({id.Type(), id.Structure()});
    std::erase(shares->second, id);
    if (shares->second.empty()) ofStructures.erase(shares);
}

double WorldStorages::Kilograms(StorageId id) const {
    const Storage* storage = Find(id);
    return storage ? storage->kilograms : 0;
}

double WorldStorages::Capacity(StorageId id) const {
    const Storage* storage = Find(id);
    return storage ? storage->capacity : 0;
}

void WorldStorages::RaiseCapacity(StorageId id, double capacity) {
    Storage* storage = Find(id);
    if (!storage || !std::isfinite(capacity) || capacity <= storage->capacity) return;
    storage->capacity = capacity;
    world.progress.MarkDirty();
}

void WorldStorages::Set(StorageId id, double kilograms, double capacity) {
    if (!id || !(kilograms >= 0) || !(capacity > 0) || !std::isfinite(capacity)) return;
    const Storage* there = Find(id);
    kilograms = std::min(kilograms, capacity);
    if (there && there->kilograms == kilograms && there->capacity == capacity) return;
    Put({id, kilograms, capacity});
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
    return kilograms > 0 && std::isfinite(kilograms) && world.progress.MayChange();
}

double WorldStorages::Add(StorageId id, double kilograms) {
    Storage* storage = Find(id);
    if (!storage || !MayMove(kilograms)) return 0;
    double moved = std::clamp(storage->capacity - storage->kilograms, 0.0, kilograms);
    storage->kilograms += moved;
    if (moved > 0) world.progress.MarkDirty();
    return moved;
}

double WorldStorages::Take(StorageId id, double kilograms) {
    Storage* storage = Find(id);
    if (!storage || !MayMove(kilograms)) return 0;
    double moved = std::min(storage->kilograms, kilograms);
    storage->kilograms -= moved;
    if (moved > 0) world.progress.MarkDirty();
    return moved;
}

double WorldStorages::Transfer(StorageId from, StorageId to, double most) {
    if (from == to || !Has(to)) return 0;
    return Add(to, Take(from, std::min(most, Capacity(to) - Kilograms(to))));
}

void WorldStorages::Restore(const VaelLooseDustSnapshot& from) {
    all.clear();
    places.clear();
    ofStructures.clear();
    for (const Storage& saved : from.vehicles) Put(saved);
}

void WorldStorages::Snapshot(VaelLooseDustSnapshot& to) const {
    std::ranges::copy_if(all, std::back_inserter(to.vehicles), [](const Storage& storage) {
        bool share = storage.id.About().perPlayer && storage.id.About().sendsToBelts;
        // Left out of saves: empty shares and the test yard's storages, which are made again when needed, and
        // `CrewSink`, which holds no dust.
        return storage.id != StorageId::CrewSink() && !(share && storage.kilograms == 0) &&
               !storage.id.Text().starts_with(VaelDevTools::YardStorages);
    });
}
