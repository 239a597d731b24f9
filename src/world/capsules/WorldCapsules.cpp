#include "world/capsules/WorldCapsules.h"
#include "engine/core/Time.h"
#include "engine/maths/Cells.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/crew/SharedRecordsCode.h"
#include "world/player/WorldPlaces.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double Crumb = 1e-9; // kilograms; amounts up to this don't count

/// Views let a new capsule drop from the hand for this many seconds. A capsule that is set down counts as
/// that old already, and doesn't drop.
constexpr double SetDownSeconds = 0.45;

/// At most a quarter of the capsules that a world can hold may be packed by the same guest. Otherwise that
/// guest could fill the moon with capsules of next to no dust.
constexpr int GuestsShare = 4;
/// Whether a guest packed a capsule by hand: only those have a guest's ids. The host makes the capsules from
/// machines and robots, and they have no such limit.
bool PackedByGuest(const VaelDroppedCanister& capsule) { return capsule.id.value >= VaelCrew::IdBlockSize; }

constexpr Cells Sectors{32};
uint64_t SectorOf(const VaelDroppedCanister& capsule) {
    return Cells::Key(Sectors.At(DVec3(capsule.position)));
}

} // namespace

/// What a player does with a capsule.
struct WorldCapsules::Deed {
    static constexpr CrewKind Kind{CrewMessage::CapsuleDeed, Way::Action};
    enum class Does : uint8_t {
        Ask, ///< changes nothing; the host answers with the capsule's state
        Make,
        Take,
        Lay,
        Free,
        Pour ///< dust into the player's container
    };

    Does does = Does::Ask;
    CapsuleId id;
    Place place = Place::Hand;                  ///< where the player has it now
    StorageId vehicle;                          ///< the vehicle that it was loaded on, if any
    std::optional<VaelDroppedCanister> capsule; ///< the new capsule, or how an old one lies now
    double kilograms = 0;                       ///< poured
    std::string container;                      ///< the player's, which the dust comes from or goes into

    std::vector<CapsuleId> Ids() const { return {id}; }
    template <class V> void Visit(V& v) {
        v(does, id, place, vehicle, capsule, kilograms, container);
        v.Check(does <= Does::Pour && place <= Place::Vehicle && kilograms >= 0 && std::isfinite(kilograms),
                "Capsule deed");
        v.Check(!capsule || capsule->id == id, "Capsule deed");
    }
};

void WorldCapsules::Listen() {
    records.Listen([this](auto& capsule) { Hear(capsule); },
                   [this](CapsuleId id) {
                       Drop(id);
                       Changed(id);
                   });
    records.Does<Deed>(
        [this](PlayerId player, auto& deed) { return Do(player, deed) ? Answer::Yes() : Answer::No(); });
    world.crew.Refused.Add([this](uint32_t action) { TakeBack(action); });
    world.crew.Arrived.Add([this](Machine machine) {
        // A newcomer's copy of the world doesn't say who holds which capsule. Checksums don't notice where
        // capsules lie, so a guest who comes back also gets those that were put down since.
        std::vector<CapsuleId> news(held.begin(), held.end());
        if (auto since = world.crew.MissedSince(machine)) {
            double passed = Time::Unscaled() - *since;
            for (auto& capsule : All()) {
                if (!capsule.holder && Time::Now() - capsule.restsSince <= passed) news.push_back(capsule.id);
            }
        }
        records.Tell(news, machine);
    });
}

// Records, where capsules lie, and who holds them

void WorldCapsules::Store(const VaelDroppedCanister& capsule) {
    uint64_t sector = SectorOf(capsule);
    const VaelDroppedCanister* before = Find(capsule.id);
    if (!before || SectorOf(*before) != sector) {
        if (before) Unindex(*before);
        sectors[sector].push_back(capsule.id);
    }
    records.Put(capsule);
    if (capsule.holder)
        held.insert(capsule.id);
    else
        held.erase(capsule.id);
}

void WorldCapsules::Drop(CapsuleId id) {
    if (const VaelDroppedCanister* capsule = Find(id)) Unindex(*capsule);
    records.Remove(id);
    held.erase(id);
}

void WorldCapsules::Unindex(const VaelDroppedCanister& capsule) {
    auto sector = sectors.find(SectorOf(capsule));
    std::erase(sector->second, capsule.id);
    if (sector->second.empty()) sectors.erase(sector);
}

void WorldCapsules::NearbyCapsules(Vec3 point, float radius,
                                   std::vector<const VaelDroppedCanister*>& found) const {
    found.clear();
    IVec3 low = Sectors.At(DVec3(point - radius)), high = Sectors.At(DVec3(point + radius));
    for (int x = low.x; x <= high.x; x++) {
        for (int y = low.y; y <= high.y; y++) {
            for (int z = low.z; z <= high.z; z++) {
                auto sector = sectors.find(Cells::Key({x, y, z}));
                if (sector == sectors.end()) continue;
                for (CapsuleId id : sector->second) {
                    const VaelDroppedCanister* capsule = Find(id);
                    if (LengthSquared(capsule->position - point) <= radius * radius && !capsule->holder)
                        found.push_back(capsule);
                }
            }
        }
    }
}

CapsuleHolder WorldCapsules::Holder(CapsuleId id) const {
    const VaelDroppedCanister* capsule = Find(id);
    return capsule ? capsule->holder : CapsuleHolder();
}

bool WorldCapsules::IsCapsuleFlying(CapsuleId id) const {
    CapsuleHolder holder = Holder(id);
    return holder && holder.place == Place::Flight;
}

CapsuleId WorldCapsules::InHand(PlayerId player) const {
    for (CapsuleId id : held) {
        if (CapsuleHolder holder = Holder(id); holder.player == player && holder.place == Place::Hand)
            return id;
    }
    return {};
}

int WorldCapsules::MostCapsules() const {
    return std::min(limit::Capsules, world.settings.maxDroppedCapsules);
}

// What players do

/// Makes a capsule of the dust in the player's container.
bool WorldCapsules::Make(PlayerId player, VaelDroppedCanister made, std::string_view container) {
    double most = world.inventories.MayHold(player, container);
    if (Count() >= MostCapsules() || !made.IsDust() || made.kilograms > std::min(CapacityKg, most + Crumb))
        return false;
    made.capacity = CapacityKg;
    made.owner = player;
    made.holder = {};
    auto byHand = [&](auto& capsule) { return capsule.owner == player && PackedByGuest(capsule); };
    if (!world.crew.IsLocal(player) &&
        (!byHand(made) || std::ranges::count_if(All(), byHand) >= MostCapsules() / GuestsShare))
        return false;
    made.createdAt = made.restsSince = Time::Now();
    Store(made);
    world.inventories.ChangeContainer(player, container, -made.kilograms);
    world.progress.Save();
    Changed(made.id);
    return true;
}

bool WorldCapsules::Do(PlayerId player, const Deed& deed) {
    using Does = Deed::Does;
    if (deed.does == Does::Ask) return true;
    const VaelDroppedCanister* there = Find(deed.id);
    if (deed.does == Does::Make) return !there && deed.capsule && Make(player, *deed.capsule, deed.container);
    if (!there) return false;

    const VaelDroppedCanister before = *there;
    VaelDroppedCanister capsule = before;
    CapsuleHolder& holder = capsule.holder;
    bool theirs = holder && holder.player == player, free = !holder || holder.place == Place::Flight;
    if (!holder && !world.places.MayReach(player, capsule.position, WorldPlaces::HandsReach)) return false;
    switch (deed.does) {
    case Does::Take:
        if (!theirs && !free) return false;
        holder = {player, deed.place, deed.vehicle};
        Store(capsule);
        break;
    case Does::Free:
        if (!theirs) return false;
        holder = {};
        Store(capsule);
        break;
    case Does::Lay:
        if (!theirs || !deed.capsule) return false;
        capsule.position = deed.capsule->position;
        capsule.up = deed.capsule->up;
        capsule.physicalPose = deed.capsule->physicalPose;
        capsule.rotation = deed.capsule->rotation;
        capsule.restsSince = Time::Now() - SetDownSeconds;
        holder = {};
        Store(capsule);
        world.progress.Save();
        break;
    case Does::Pour:
        if ((!theirs && !free) || !capsule.IsDust() || deed.kilograms > capsule.kilograms + Crumb)
            return false;
        capsule.kilograms -= deed.kilograms;
        if (capsule.kilograms > Crumb)
            Store(capsule);
        else
            Drop(deed.id);
        world.inventories.ChangeContainer(player, deed.container, deed.kilograms);
        world.progress.Save();
        break;
    default:
        return true;
    }
    Changed(deed.id);
    if (world.crew.IsHost()) Settle(deed, before); // guests hear from the host what falls
    return true;
}

/// After a deed, brings down the stack that stood on the capsule, or finds room for the capsule itself.
void WorldCapsules::Settle(const Deed& deed, const VaelDroppedCanister& before) {
    // If the capsule falls, those on top of it fall with it, and don't take its place.
    if (!before.holder && deed.place != Place::Flight) falling.LowerStack(before.position, before.up);
    // Another one may be there by now: the next of its stack, or one that a crewmate has just set down.
    if (deed.does == Deed::Does::Free)
        falling.PutOnTop(deed.id, falling.OutOfMachines(before.position), before.up);
    else if (deed.does == Deed::Does::Lay && !deed.capsule->physicalPose)
        falling.PutOnTop(deed.id, deed.capsule->position, deed.capsule->up);
}

bool WorldCapsules::Act(PlayerId player, Deed deed) {
    bool makes = deed.does == Deed::Does::Make;
    if (makes || deed.does == Deed::Does::Pour) deed.container = world.inventories.LoadedContainerId(player);
    if (!world.crew.Act(player, deed)) return false;
    double kilograms = makes ? -deed.capsule->kilograms : deed.kilograms;
    if (kilograms != 0 && !world.crew.IsHost())
        poured.push_back({world.crew.LastAction(), player, deed.container, kilograms});
    return true;
}

void WorldCapsules::TakeBack(uint32_t refused) {
    for (const Poured& dust : poured) {
        if (dust.action == refused)
            world.inventories.ChangeContainer(dust.player, dust.container, -dust.kilograms);
    }
}

void WorldCapsules::Step() {
    falling.Step();
    std::erase_if(poured, [this](const Poured& dust) { return world.crew.Counted(dust.action); });
}

void WorldCapsules::Hear(VaelDroppedCanister capsule) {
    const VaelDroppedCanister* before = Find(capsule.id);
    bool stayed = before && before->position == capsule.position;
    capsule.createdAt = before ? before->createdAt : Time::Now();
    capsule.restsSince = stayed ? before->restsSince : Time::Now() - (before ? SetDownSeconds : 0);
    Store(capsule);
    Changed(capsule.id);
}

Answer WorldCapsules::Refusal(PlayerId player) const {
    if (!player) return Answer::No();
    if (!world.progress.MayChange())
        return Answer::No(VaelLoc::T("Save unavailable. The capsules stay as they are."));
    return Answer::Yes();
}

float WorldCapsules::CapsuleReach(PlayerId player) const {
    return std::max(world.settings.capsulePickupReach, world.inventories.TrialReach(player)) +
           world.inventories.CapsuleReachBonus(player);
}

bool WorldCapsules::InReach(PlayerId player, Vec3 there, Vec3 here) const {
    float reach = CapsuleReach(player);
    return LengthSquared(there - here) <= reach * reach; // false for NaN
}

Answer WorldCapsules::Take(PlayerId player, CapsuleId id, Vec3 there, Vec3 here) {
    if (Answer refusal = Refusal(player); !refusal) return refusal;
    if (InHand(player) || !InReach(player, there, here) || !Act(player, {.does = Deed::Does::Take, .id = id}))
        return Answer::No(VaelLoc::T("Cannot carry this capsule right now."));
    return Answer::Yes();
}

Answer WorldCapsules::CarryCapsule(PlayerId player, CapsuleId id, Vec3 here) {
    const VaelDroppedCanister* capsule = Find(id);
    if (!capsule || IsCapsuleCarried(id))
        return Answer::No(VaelLoc::T("Cannot carry this capsule right now."));
    return Take(player, id, capsule->position, here);
}

Answer WorldCapsules::LoadCapsule(PlayerId player, CapsuleId id, StorageId vehicle, Vec3 here) {
    if (Answer refusal = Refusal(player); !refusal) return refusal;
    const VaelDroppedCanister* capsule = Find(id);
    Deed deed{.does = Deed::Does::Take, .id = id, .place = Place::Vehicle, .vehicle = vehicle};
    bool may = vehicle && capsule && !IsCapsuleCarried(id) && InReach(player, capsule->position, here);
    return may && Act(player, std::move(deed)) ? Answer::Yes() : Answer::No();
}

Answer WorldCapsules::CatchFlyingCapsule(PlayerId player, CapsuleId id, Vec3 there, Vec3 here) {
    if (!IsCapsuleFlying(id)) return Answer::No(VaelLoc::T("Cannot carry this capsule right now."));
    return Take(player, id, there, here);
}

bool WorldCapsules::BeginCapsuleFlight(PlayerId player, CapsuleId id) {
    CapsuleHolder holder = Holder(id);
    bool may = holder ? holder.player == player && holder.place != Place::Flight : Find(id) != nullptr;
    return player && may && Act(player, {.does = Deed::Does::Take, .id = id, .place = Place::Flight});
}

Answer WorldCapsules::SetDown(PlayerId player, VaelDroppedCanister capsule) {
    if (Answer refusal = Refusal(player); !refusal) return refusal;
    if (!capsule.Sound()) return Answer::No();
    CapsuleId id = capsule.id;
    return Act(player, {.does = Deed::Does::Lay, .id = id, .capsule = capsule}) ? Answer::Yes()
                                                                                : Answer::No();
}

Answer WorldCapsules::PlaceCarriedCapsule(PlayerId player, CapsuleId id, Vec3 point, Vec3 up) {
    const VaelDroppedCanister* there = Find(id);
    if (!there) return Answer::No();
    VaelDroppedCanister capsule = *there;
    capsule.position = point;
    capsule.up = up;
    capsule.physicalPose = false;
    capsule.rotation = Quat(1, 0, 0, 0);
    return SetDown(player, capsule);
}

Answer WorldCapsules::SettleCarriedCapsule(PlayerId player, CapsuleId id, Vec3 point, Quat rotation) {
    const VaelDroppedCanister* there = Find(id);
    if (!there) return Answer::No();
    VaelDroppedCanister capsule = *there;
    capsule.position = point;
    capsule.up = Normalize(point);
    capsule.physicalPose = true;
    capsule.rotation = rotation;
    return SetDown(player, capsule);
}

void WorldCapsules::ReleaseCarriedCapsule(PlayerId player, CapsuleId id) {
    if (player) Act(player, {.does = Deed::Does::Free, .id = id});
}

void WorldCapsules::ReleaseAllOf(PlayerId player) {
    std::vector<CapsuleId> theirs;
    for (CapsuleId id : held) {
        if (CapsuleCarrier(id) == player) theirs.push_back(id);
    }
    for (CapsuleId id : theirs) ReleaseCarriedCapsule(player, id);
}

// Dust in and out

Answer WorldCapsules::PackCapsule(PlayerId player, Vec3 point, Vec3 up, CapsuleId& made) {
    return PackDustPortion(player, point, up, CapacityKg, made);
}

Answer WorldCapsules::PackDustPortion(PlayerId player, Vec3 point, Vec3 up, double most, CapsuleId& made) {
    made = {};
    if (Answer refusal = Refusal(player); !refusal) return refusal;
    if (Count() >= MostCapsules())
        return Answer::No(VaelLoc::T("This moon is full of capsules. Deliver some first."));
    VaelDroppedCanister capsule{.id = CapsuleId(1), // a placeholder, until the rest is checked
                                .owner = player,
                                .kilograms = std::min({SureKilograms(player), most, CapacityKg}),
                                .capacity = CapacityKg,
                                .position = point,
                                .up = up};
    if (!capsule.Sound()) return Answer::No();
    capsule.up = Normalize(up);
    capsule.id = records.NewId();
    if (!Act(player, {.does = Deed::Does::Make, .id = capsule.id, .capsule = capsule})) return Answer::No();
    made = capsule.id;
    return Answer::Yes();
}

double WorldCapsules::SureKilograms(PlayerId player) const {
    double kilograms = world.inventories.Kilograms(player);
    for (const Poured& dust : poured) {
        if (dust.player == player && !world.crew.Counted(dust.action))
            kilograms -= std::max(0.0, dust.kilograms);
    }
    return std::max(0.0, kilograms);
}

double WorldCapsules::Pour(PlayerId player, const VaelDroppedCanister* capsule) {
    if (!capsule || !capsule->IsDust() || !Refusal(player)) return 0;
    double amount = std::min(capsule->kilograms, world.inventories.Space(player));
    if (!(amount > 0)) return 0;
    return Act(player, {.does = Deed::Does::Pour, .id = capsule->id, .kilograms = amount}) ? amount : 0;
}

double WorldCapsules::CollectCapsule(PlayerId player, CapsuleId id, Vec3 here) {
    const VaelDroppedCanister* capsule = Find(id);
    bool may = capsule && !IsCapsuleCarried(id) && InReach(player, capsule->position, here);
    return may ? Pour(player, capsule) : 0;
}

double WorldCapsules::CollectCarriedCapsule(PlayerId player, CapsuleId id) {
    CapsuleHolder holder = Holder(id);
    return holder && holder.player == player && holder.place != Place::Flight ? Pour(player, Find(id)) : 0;
}

double WorldCapsules::CollectFlyingCapsule(PlayerId player, CapsuleId id, Vec3 there, Vec3 here) {
    return IsCapsuleFlying(id) && InReach(player, there, here) ? Pour(player, Find(id)) : 0;
}

// Belts, machines and stations

CapsuleId WorldCapsules::MakeCapsule(VaelDroppedCanister capsule) {
    if (Count() >= MostCapsules()) return {};
    capsule.id = records.NewId();
    capsule.createdAt = capsule.restsSince = Time::Now();
    if (!capsule.Sound()) return {};
    Store(capsule);
    records.Tell({capsule.id});
    Changed(capsule.id);
    return capsule.id;
}

void WorldCapsules::MoveCapsuleRecord(CapsuleId id, Vec3 position, Vec3 up, std::optional<Quat> rotation) {
    const VaelDroppedCanister* there = Find(id);
    if (!there) return;
    VaelDroppedCanister capsule = *there;
    capsule.position = position;
    capsule.up = Normalize(up);
    capsule.physicalPose = rotation.has_value();
    capsule.rotation = rotation.value_or(Quat(1, 0, 0, 0));
    capsule.restsSince = Time::Now() - SetDownSeconds;
    Store(capsule);
    records.Tell({id});
    Changed(id);
}

void WorldCapsules::FollowCapsule(CapsuleId id, Vec3 position, Vec3 up, Quat rotation) {
    const VaelDroppedCanister* there = Find(id);
    if (!there) return;
    VaelDroppedCanister capsule = *there;
    capsule.position = position;
    capsule.up = up;
    capsule.physicalPose = true;
    capsule.rotation = rotation;
    if (uint64_t sector = SectorOf(capsule); sector != SectorOf(*there)) {
        Unindex(*there);
        sectors[sector].push_back(id);
    }
    records.Move(id, [&](VaelDroppedCanister& record) { record = capsule; });
}

void WorldCapsules::SetKilograms(CapsuleId id, double kilograms) {
    const VaelDroppedCanister* there = Find(id);
    if (!there || !(kilograms > 0)) return;
    VaelDroppedCanister capsule = *there;
    capsule.kilograms = std::min(kilograms, capsule.capacity);
    Store(capsule);
    records.Tell({id});
    Changed(id);
}

void WorldCapsules::RemoveCapsule(CapsuleId id) {
    if (!Find(id)) return;
    Drop(id);
    records.Tell({id});
    Changed(id);
}

void WorldCapsules::AskHost(CapsuleId id) {
    if (!world.crew.IsHost()) std::ignore = world.crew.Act(VaelCrew::LocalPlayerId(), Deed{.id = id});
}

// Saves

void WorldCapsules::Restore(const VaelLooseDustSnapshot& from) {
    std::vector<CapsuleId> all;
    for (auto& capsule : All()) all.push_back(capsule.id);
    sectors.clear();
    held.clear();
    poured.clear();
    std::vector<VaelDroppedCanister> saved = from.capsules;
    for (auto& capsule : saved) capsule.holder = {};
    records.Restore(saved, from.nextCapsuleId);
    for (auto& capsule : All()) {
        sectors[SectorOf(capsule)].push_back(capsule.id);
        all.push_back(capsule.id);
    }
    for (CapsuleId id : all) Changed(id);
}

void WorldCapsules::Snapshot(VaelLooseDustSnapshot& to) const {
    to.nextCapsuleId = records.NextId();
    to.Fill(to.capsules, All());
}
