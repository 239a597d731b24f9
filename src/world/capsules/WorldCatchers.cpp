#include "world/capsules/WorldCatchers.h"
#include "engine/core/Time.h"
#include "rules/records/StorageId.h"
#include "world/VaelWorld.h"
#include "world/conveyors/WorldBelts.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldDeposits.h"
#include "world/tools/WorldStorages.h"

#include <algorithm>
#include <limits>

static constexpr double Forgotten = 20; // seconds after a booked arrival

double WorldCatchers::ReserveCatch(StructureId catcher, double earliest) {
    double slot = std::max(catchers[catcher].free, earliest);
    catchers[catcher].free = slot + Spacing;
    BookCatch(catcher, slot);
    return slot;
}

void WorldCatchers::BookCatch(StructureId catcher, double arrival) {
    auto& arrivals = catchers[catcher].arrivals;
    std::erase_if(arrivals, [](double booked) { return booked < Time::Now() - Forgotten; });
    arrivals.insert(std::ranges::upper_bound(arrivals, arrival), arrival);
}

void WorldCatchers::ForgetCatch(StructureId catcher, double arrival) {
    auto& arrivals = catchers[catcher].arrivals;
    auto booked = std::ranges::find(arrivals, arrival);
    if (booked != arrivals.end()) arrivals.erase(booked);
}

double WorldCatchers::NextCatch(StructureId catcher, double after) const {
    constexpr double Never = std::numeric_limits<double>::infinity();
    auto found = catchers.find(catcher);
    if (found == catchers.end()) return Never;
    auto next = std::ranges::lower_bound(found->second.arrivals, after);
    return next == found->second.arrivals.end() ? Never : *next;
}

double WorldCatchers::CatcherKilograms(StructureId catcher) const {
    return world.storages.Kilograms(StorageId::Kind::Catcher, catcher);
}

double WorldCatchers::DepositCatch(StructureId catcher, PlayerId owner, double kilograms) {
    std::vector<BeltId> belts;
    world.belts.Outfeeds(catcher, belts);
    StorageId share = StorageId::Catcher(catcher, owner);
    if (belts.empty() || !share || !world.crew.IsHost()) return world.deposits.PayCatch(owner, kilograms);
    world.storages.Register(share, ShareKg);
    world.storages.RaiseCapacity(share,
                                 world.storages.Kilograms(share) + kilograms); // it has flown in already
    return world.storages.Add(share, kilograms);
}
