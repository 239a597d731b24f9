#include "world/conveyors/VaelProductionState.h"
#include "rules/building/StructureKinds.h"

#include <algorithm>

namespace {

constexpr double Speck = 1e-9; // kilograms by which sums may be off
constexpr double Crumb = 1e-6; // kilograms that aren't worth a cycle

} // namespace

double VaelProductionState::Total(const Store& store) {
    double sum = 0;
    for (const PlayerShare& share : store) sum += share.kilograms;
    return sum;
}

void VaelProductionState::Put(Store& store, PlayerId owner, double kilograms) {
    if (!(kilograms > 0)) return;
    auto share = std::ranges::find(store, owner, &PlayerShare::player);
    if (share != store.end())
        share->kilograms += kilograms;
    else if (store.size() < size_t(MostShares))
        store.push_back({owner, kilograms});
    else
        store.back().kilograms += kilograms; // none of it is lost, and the machine stays in the save
}

double VaelProductionState::Move(Store& from, Store& to, double kilograms) {
    double moved = 0;
    for (PlayerShare& share : from) {
        if (moved >= kilograms - Speck) break;
        double part = std::min(share.kilograms, kilograms - moved);
        Put(to, share.player, part);
        share.kilograms -= part, moved += part;
    }
    std::erase_if(from, [](const PlayerShare& share) { return share.kilograms <= Speck; });
    return moved;
}

bool VaelProductionState::CanStart(double now, double& batch) const {
    if (kind == structure::StonePress) {
        batch = press::BlockKg;
        return Stored(press::DustIn) >= press::DustPerBlockKg - Speck &&
               Stored(press::SandIn) >= press::SandPerBlockKg - Speck &&
               Room(press::StoneOut) >= batch - Speck;
    }
    if (kind != structure::PressureChamber) return false;
    double dust = Stored(chamber::DustIn);
    batch = std::min({dust, chamber::BatchKg, Room(chamber::SandOut)});
    return batch > Crumb &&
           (dust >= chamber::BatchKg - Speck || now - lastInput >= chamber::PartBatchSeconds);
}

void VaelProductionState::Start(double batch) {
    if (kind == structure::StonePress) {
        Move(stores[press::DustIn], stores[press::BatchDust], press::DustPerBlockKg);
        Move(stores[press::SandIn], stores[press::BatchSand], press::SandPerBlockKg);
    } else {
        Move(stores[chamber::DustIn], stores[chamber::Batch], batch);
    }
    progress = 0, running = true;
}

void VaelProductionState::Finish() {
    progress = 0, running = false, cycles++;
    if (kind != structure::StonePress) {
        Move(stores[chamber::Batch], stores[chamber::SandOut], chamber::BatchKg);
        return;
    }
    // The block is theirs who brought the dust.
    Store &dust = stores[press::BatchDust], &sand = stores[press::BatchSand],
          &stone = stores[press::StoneOut];
    double fired = Total(dust);
    for (const PlayerShare& share : dust) Put(stone, share.player, press::BlockKg * share.kilograms / fired);
    if (dust.empty() && !sand.empty()) Put(stone, sand.front().player, press::BlockKg);
    dust.clear(), sand.clear();
}
