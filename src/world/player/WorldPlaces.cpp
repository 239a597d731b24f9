#include "world/player/WorldPlaces.h"
#include "engine/core/Time.h"
#include "engine/maths/Cells.h"
#include "engine/maths/Scalar.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "services/crew/VaelCrew.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/player/HeldContract.h"
#include "world/save/VaelSaveSlots.h"
#include "world/save/WorldProgress.h"

#include <cmath>
#include <limits>

namespace {

// Metres that a player must move for the world to need saving again
constexpr float WorthSaving = 3;
constexpr float FarthestFromGround = 400; // metres above or below the moon's radius
constexpr float SteepestPitch = 89;
constexpr double SaveContractWithin = 3; // seconds

// What the host remembers about where players were
constexpr double RememberSeconds = 300;
constexpr float WorthRemembering = 5; // metres; a report from nearer to a remembered place adds no new one
constexpr double FastestWay = 30;     // m/s; the host believes no guest to be faster on average
constexpr Cells SeenCells{32};        // 32 m wide: exact enough to check where a crewmate may clean

} // namespace

/// Where a guest stands, so that they return there when they next play in this world.
struct WorldPlaces::Standing {
    static constexpr CrewKind Kind{CrewMessage::PlayerPlace, Way::ToHost};
    Vec3 position{0}, heading{0};
    float pitch = 0;
    uint8_t view = 0;
    template <class V> void Visit(V& v) { v(position, heading, pitch, view); }
};

/// Cells in which the host has seen a crewmate.
struct WorldPlaces::Seeing {
    static constexpr CrewKind Kind{CrewMessage::PlayerSeen, Way::FromHost};
    PlayerId player;
    std::vector<uint64_t> cells;
    template <class V> void Visit(V& v) {
        v(player);
        v.List(cells, 1'000'000, "Places of a crewmate");
    }
};

/// A guest who has joined or reconnected asks where the others have been.
struct WorldPlaces::Asking {
    static constexpr CrewKind Kind{.number = CrewMessage::PlayersAsked, .way = Way::ToHost, .aMinute = 60};
    template <class V> void Visit(V&) {}
};

/// A player's answer to the contract. The host saves it, so that guests aren't asked again.
struct WorldPlaces::Signing : SignedContract {
    static constexpr CrewKind Kind{CrewMessage::Contract, Way::Action};
};

void WorldPlaces::Listen() {
    world.crew.placeOf = [this](PlayerId player) {
        auto place = TryGetPlayerPlace(player);
        return place ? std::optional(Vec3(place->place.position)) : std::nullopt;
    };
    world.crew.Does<Signing>([this](PlayerId player, auto& contract) {
        RecordContract(player, contract);
        return Answer::Yes();
    });
    world.crew.Repeats<Standing>(2, 5, [this]() -> std::optional<Standing> {
        auto own = records.find(VaelCrew::LocalPlayerId());
        if (own == records.end() || !own->second.placed) return {};
        const VaelPlayerRecordSnapshot& record = own->second;
        return Standing{record.position, record.heading, record.pitch, record.view};
    });
    world.crew.Hears<Standing>([this](auto& from, auto& told) {
        if (NearGround(told.position))
            NotePlayerPlace(from.player, MoonPlace(DVec3(told.position), told.heading), told.pitch,
                            told.view);
    });
    world.crew.Hears<Seeing>(
        [this](auto&, auto& told) { been[told.player].insert(told.cells.begin(), told.cells.end()); });
    world.crew.Arrived.Add([this](Machine machine) {
        if (machine.netId == VaelCrew::HostId()) world.crew.Send(Asking());
    });
    world.crew.Hears<Asking>([this](auto& from, auto&) {
        for (auto& [player, cells] : been)
            world.crew.SendTo(from.machine, Seeing{player, {cells.begin(), cells.end()}});
    });
}

void WorldPlaces::NotePlayerPlace(PlayerId player, const MoonPlace& place, float pitch, int view) {
    Vec3 position(place.position);
    if (!player || !IsFinite(position) || !IsFinite(place.ahead) || !std::isfinite(pitch)) return;
    Remember(player, position);
    if (!world.progress.MayChange()) return;
    VaelPlayerRecordSnapshot& record = PlayerRecord(player);
    bool moved = !record.placed || record.view != view || Distance(saved[player], position) > WorthSaving;
    record.placed = true;
    record.position = position;
    record.heading = place.ahead;
    record.pitch = Clamp(pitch, -SteepestPitch, SteepestPitch);
    record.view = uint8_t(Clamp(view, 0, 2));
    if (moved) world.progress.MarkDirty();
}

/// Returns a place where the player was seen in the last few minutes, at most `metres` from `point`. If there
/// is none, but they could have got to `point` by now, notes that they were there, and returns that. Null if
/// they couldn't.
WorldPlaces::Seen* WorldPlaces::Believe(PlayerId player, Vec3 point, float metres) {
    auto& [places, pace] = known[player];
    double now = Time::Unscaled();
    std::erase_if(places, [&](const Seen& seen) { return seen.at < now - RememberSeconds; });
    float nearest = std::numeric_limits<float>::max();
    for (size_t i = places.size(); i-- > 0;) { // newest first: the player is mostly still there
        float away = Distance(places[i].place, point);
        if (away <= metres) return &places[i];
        nearest = std::min(nearest, away);
    }
    if (!IsFinite(point) || (!places.empty() && !pace.Take(double(nearest), FastestWay))) return nullptr;
    Add(player, point);
    return &places.back();
}

void WorldPlaces::Add(PlayerId player, Vec3 place) {
    known[player].places.push_back({place, Time::Unscaled(), Time::Unscaled()});
    uint64_t cell = Cells::Key(SeenCells.At(DVec3(place)));
    if (world.crew.IsHost() && been[player].insert(cell).second) world.crew.Send(Seeing{player, {cell}});
}

void WorldPlaces::Remember(PlayerId player, Vec3 place) {
    if (world.crew.IsLocal(player)) return; // this computer's player needs no check
    if (Seen* seen = Believe(player, place, WorthRemembering)) seen->at = Time::Unscaled();
}

void WorldPlaces::Expect(PlayerId player, Vec3 place) {
    if (!world.crew.IsLocal(player)) Add(player, place);
}

bool WorldPlaces::StayedBehind(PlayerId player, double since) {
    if (world.crew.IsLocal(player)) return true;
    auto& places = known[player].places;
    auto isNew = [&](const Seen& seen) { return seen.since >= since; };
    if (std::ranges::all_of(places, isNew)) return false;
    std::erase_if(places, isNew);
    return true;
}

bool WorldPlaces::WasSeen(PlayerId player, Vec3 point, float metres) const {
    auto cells = been.find(player);
    if (cells == been.end()) return false;
    IVec3 low = SeenCells.At(DVec3(point - metres)), high = SeenCells.At(DVec3(point + metres));
    for (int x = low.x; x <= high.x; x++) {
        for (int y = low.y; y <= high.y; y++) {
            for (int z = low.z; z <= high.z; z++) {
                if (cells->second.contains(Cells::Key({x, y, z}))) return true;
            }
        }
    }
    return false;
}

bool WorldPlaces::MayReach(PlayerId player, Vec3 point, float metres) {
    return !world.crew.IsHost() || world.crew.IsLocal(player) || Believe(player, point, metres);
}

bool WorldPlaces::NearGround(Vec3 position) const {
    return std::abs(Length(position) - world.settings.radius) <= FarthestFromGround;
}

std::optional<WorldPlaces::PlayerPlace> WorldPlaces::TryGetPlayerPlace(PlayerId player) const {
    auto found = records.find(player);
    if (found == records.end() || !found->second.HasPlace()) return {};
    const VaelPlayerRecordSnapshot& record = found->second;
    if (!NearGround(record.position)) return {};
    return PlayerPlace{MoonPlace(DVec3(record.position), record.heading), record.pitch, record.view};
}

VaelPlayerRecordSnapshot& WorldPlaces::PlayerRecord(PlayerId player) {
    VaelPlayerRecordSnapshot& record = records[player];
    record.player = player;
    return record;
}

// The contract

bool WorldPlaces::HasSignedContract(PlayerId player) const {
    auto found = records.find(player);
    return found != records.end() && found->second.contract.signedTicks > 0;
}

void WorldPlaces::RecordContract(PlayerId player, SignedContract contract) {
    if (!player || contract.signedTicks < 1 || !contract.HasDate()) return;
    if (!world.progress.MayChange()) return;
    if (contract.signature.size() > SignedContract::MostValues) contract.signature.clear();
    PlayerRecord(player).contract = std::move(contract);
    world.progress.MarkDirty();
}

/// Takes over the contract that the player answered before this world began.
void WorldPlaces::TakeNewHireContract() {
    bool guest = VaelCrew::Joined();
    if (!guest && !world.progress.Store()) return; // this world isn't saved
    auto held = HeldContract::Take(guest ? HeldContract::Crew : VaelSaveSlots::Active());
    PlayerId player = VaelCrew::LocalPlayerId();
    if (!held || HasSignedContract(player)) return;
    if (world.crew.Act(player, Signing{std::move(*held)})) world.progress.SaveWithin(SaveContractWithin);
}

// In the save

void WorldPlaces::Restore(const VaelLooseDustSnapshot& from) {
    for (auto& record : from.players) {
        records[record.player] = record;
        if (record.placed) saved[record.player] = record.position;
    }
}

void WorldPlaces::Snapshot(VaelLooseDustSnapshot& to) const {
    for (auto& [player, record] : records) {
        to.players.push_back(record);
        if (record.placed) saved[player] = record.position;
    }
}
