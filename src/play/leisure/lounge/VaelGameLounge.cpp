#include "play/leisure/lounge/VaelGameLounge.h"
#include "engine/core/Time.h"
#include "play/capsules/stations/VaelCollector.h"
#include "play/leisure/lounge/SpotTaken.h"
#include "play/player/prompts/Prompts.h"
#include "play/player/walker/VaelWalker.h"
#include "services/crew/VaelLobby.h"
#include "world/VaelWorld.h"

namespace {

// Seconds
constexpr double CheckEvery = 1; // between checks whether crewmates who have a place are still there
constexpr double TellEvery = 3;  // between messages with the player's place
// A crewmate who says nothing about their place for so long has lost it, as when their game crashed and was
// started again. A slow connection may deliver messages half a minute late.
constexpr double SilentSeconds = 40;

} // namespace

void VaelGameLounge::OnCreated() {
    for (VaelLoungeSpot* spot : Object().AllInChildren<VaelLoungeSpot>()) {
        spot->lounge = this;
        spot->number = int(spots.size());
        spots.push_back(spot);
    }
}

void VaelGameLounge::OnStart() {
    VaelWorld* world = World();
    if (!world) return;
    world->crew.On<SpotTaken>().Add(this, &VaelGameLounge::Hear);
    world->crew.Arrived.Add(this, &VaelGameLounge::Greet);
}

VaelWorld* VaelGameLounge::World() const {
    const auto* building = Object().InParents<VaelCollector>();
    return building ? building->world.Get() : nullptr;
}

int VaelGameLounge::Station() const {
    const auto* building = Object().InParents<VaelCollector>();
    return building ? building->Station() : -1;
}

VaelLoungeSpot* VaelGameLounge::SpotOf(VaelLoungeSpot::Kind kind) const {
    auto found = std::ranges::find_if(spots, [&](auto& spot) { return spot && spot->kind == kind; });
    return found == spots.end() ? nullptr : found->Get();
}

void VaelGameLounge::OfferNearer(Prompts& prompts, VaelLoungeSpot::Kind first,
                                 VaelLoungeSpot::Kind second) const {
    DVec3 here = prompts.Player().Object().ExactPosition();
    auto rank = [&](const VaelLoungeSpot* spot) {
        return std::pair(bool(spot->Crewmate()), Distance(spot->Object().ExactPosition(), here));
    };
    VaelLoungeSpot *a = SpotOf(first), *b = SpotOf(second);
    if (!a || (b && rank(b) < rank(a))) a = b;
    if (a) a->Offer(prompts);
}

bool VaelGameLounge::Take(VaelLoungeSpot& spot) {
    if (spot.crewmate) return false;
    spot.mine = true;
    Tell(spot);
    Changed(spot);
    return true;
}

void VaelGameLounge::Leave(VaelLoungeSpot& spot) {
    if (!std::exchange(spot.mine, false)) return;
    Tell(spot);
    Changed(spot);
}

void VaelGameLounge::Greet(Machine machine) {
    if (Station() < 0) return;
    for (const Ref<VaelLoungeSpot>& spot : spots) {
        if (spot && spot->mine) World()->crew.SendTo(machine, State(*spot));
    }
    Greeted(machine);
}

SpotTaken VaelGameLounge::State(const VaelLoungeSpot& spot) const {
    return {uint8_t(Station()), uint8_t(spot.number), spot.mine};
}

void VaelGameLounge::Tell(const VaelLoungeSpot& spot) const {
    if (Station() >= 0) World()->crew.Send(State(spot));
}

/// A crewmate can only take a free place, and only give up their own.
void VaelGameLounge::Hear(const SpotTaken& told, const CrewSender& from) {
    if (told.station != Station() || told.spot >= spots.size() || !spots[told.spot]) return;
    VaelLoungeSpot& spot = *spots[told.spot];
    bool theirs = spot.crewmate == from.machine, free = !spot.mine && !spot.crewmate;
    if (told.taken && (theirs || free)) spot.heardAt = Time::Unscaled();
    if (told.taken ? !free : !theirs) return;
    spot.crewmate = told.taken ? from.machine : Machine();
    Changed(spot);
}

void VaelGameLounge::Update() {
    double now = Time::Unscaled();
    if (now < nextCheck) return;
    nextCheck = now + CheckEvery;
    bool tells = now >= nextWord;
    if (tells) nextWord = now + TellEvery;
    for (const Ref<VaelLoungeSpot>& spot : spots) {
        if (!spot) continue;
        if (spot->mine && tells) Tell(*spot);
        bool there = VaelLobby::IsMember(spot->crewmate.netId) && now < spot->heardAt + SilentSeconds;
        if (!spot->crewmate || there) continue;
        spot->crewmate = {};
        Changed(*spot);
    }
}
