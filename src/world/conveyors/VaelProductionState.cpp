#include "world/conveyors/VaelProductionState.h"

#include <algorithm>
#include <span>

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
        store.back().kilograms += kilograms; // a saved slot holds no more players, so the last one gets it
}

double VaelProductionState::Move(Store& from, Store& to, double kilograms) {
    double moved = 0;
    for (PlayerShare& share : from) {
        if (moved >= kilograms - Speck) break;
        double part = std::min(share.kilograms, kilograms - moved);
        Put(to, share.player, part);
        share.kilograms -= part;
        moved += part;
    }
    std::erase_if(from, [](const PlayerShare& share) { return share.kilograms <= Speck; });
    return moved;
}

double VaelProductionState::NextBatch(double now) const {
    if (!spec) return 0;
    constexpr double Whole = 1 - Speck;
    double there = 1;
    for (int input = 0; input < spec->Inputs(); input++)
        there = std::min(there, Stored(input) / Capacity(spec->Inputs() + input));
    double batch = std::min(there, Room(spec->Output()) / spec->BatchKilograms());
    if (batch >= Whole) return 1;
    bool waits = spec->patience <= 0 || (there < Whole && now - lastInput < double(spec->patience));
    return waits || batch * spec->BatchKilograms() <= Crumb ? 0 : batch;
}

void VaelProductionState::Start(double batch) {
    for (int input = 0; input < spec->Inputs(); input++) {
        int taken = spec->Inputs() + input;
        Move(stores[size_t(input)], stores[size_t(taken)], batch * Capacity(taken));
    }
    progress = 0;
    running = true;
}

/// The product belongs to those who brought its first ingredient: for a stone, the dust.
void VaelProductionState::Finish() {
    progress = 0;
    running = false;
    cycles++;
    std::span batch(stores.begin() + spec->Inputs(), size_t(spec->Inputs()));
    double all = 0;
    for (const Store& part : batch) all += Total(part);
    auto first = std::ranges::find_if(batch, [](const Store& part) { return !part.empty(); });
    if (first == batch.end()) return;
    double brought = Total(*first);
    for (const PlayerShare& share : *first)
        Put(stores[size_t(spec->Output())], share.player, all * share.kilograms / brought);
    for (Store& part : batch) part.clear();
}
