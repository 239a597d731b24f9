#include "world/capsules/WorldDeposits.h"
#include "rules/map/WayText.h"
#include "rules/numbers/Hundredths.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "services/crew/VaelCrew.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldStations.h"
#include "world/capsules/WorldTrays.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"
#include "world/tools/WorldStorages.h"

#include <algorithm>
#include <cmath>

namespace {

// Kilograms
constexpr double Crumb = 1e-8;        // a launch also takes what would be left over, up to this much
constexpr double Tolerance = 1e-9;    // differences up to this don't count
constexpr double LeastCapsule = 1e-6; // a capsule with no more than this is removed
constexpr double MostStock = 1e12;    // the most that a host may report
const Decimal LeastPremium(std::string_view("0.000001"));

// Seconds within which a launch, or dust that came in through `PayCatch`, is saved.
constexpr double SaveSoon = 10;

bool Positive(double kilograms) { return kilograms > 0 && std::isfinite(kilograms); }

} // namespace

// What players do, and what the host sends

struct WorldDeposits::HandDeposit {
    static constexpr CrewKind Kind{CrewMessage::HandDeposit, Way::Action};
    int32_t station = NoStation;
    double kilograms = 0;
    std::string container; ///< the player's, or empty for a vehicle's dust
    StorageId vehicle;
    template <class V> void Visit(V& v) {
        v(station, kilograms, container, vehicle);
        v.Check(Positive(kilograms), "Deposit");
    }
};

struct WorldDeposits::CapsuleDeposit {
    static constexpr CrewKind Kind{CrewMessage::CapsuleDeposit, Way::Action};
    int32_t station = NoStation;
    CapsuleId id;
    template <class V> void Visit(V& v) { v(station, id); }
};

/// Dust that a guest has poured, but that the host refused and gives back.
struct WorldDeposits::DustBack {
    static constexpr CrewKind Kind{CrewMessage::DustBack, Way::Answer};
    double kilograms = 0;
    std::string container;
    StorageId vehicle;
    template <class V> void Visit(V& v) {
        v(kilograms, container, vehicle);
        v.Check(Positive(kilograms), "Returned dust");
    }
};

struct WorldDeposits::Stock {
    static constexpr CrewKind Kind{CrewMessage::StationStock, Way::FromHost};
    double kilograms = 0;
    template <class V> void Visit(V& v) {
        v(kilograms);
        v.Check(kilograms >= 0 && kilograms <= MostStock, "Station stock");
    }
};

/// What a guest was paid and is still owed, in totals: if a message is lost, the next one makes up for it.
struct WorldDeposits::Earnings {
    static constexpr CrewKind Kind{CrewMessage::Earnings, Way::FromHost};
    /// Dollars paid since the world was loaded; kilograms that aren't paid for yet; and extra ones for sand
    /// and stone, as in `premiums`.
    Decimal dollars, kilograms, premium;
    template <class V> void Visit(V& v) {
        v(dollars, kilograms, premium);
        const Decimal most(MostStock);
        v.Check(dollars >= 0 && kilograms >= 0 && kilograms <= most && premium >= 0 && premium <= most,
                "Launch pay");
    }
};

void WorldDeposits::Listen() {
    world.structures.OnRemoval({.leave = [this](auto& structure) { TakeOver(structure); }});
    world.inventories.Spilled.Add([this](PlayerId player, double kilograms) { PayCatch(player, kilograms); });
    WorldCrew& crew = world.crew;
    crew.Does<HandDeposit>([this](PlayerId player, auto& deed) {
        double taken = std::min(deed.kilograms, Room(StoreKg));
        if (deed.vehicle) {
            if (world.storages.sells(player, deed.vehicle, deed.kilograms)) return Answer::Yes();
            bool may = world.storages.mayDrive(player, deed.vehicle);
            taken = may ? world.storages.Take(deed.vehicle, taken) : 0;
        } else {
            taken = std::min(taken, world.inventories.MayHold(player, deed.container));
            world.inventories.ChangeContainer(player, deed.container, -taken);
        }
        if (double rest = deed.kilograms - taken; rest > Tolerance)
            GiveBack(player, rest, deed.container, deed.vehicle);
        if (taken <= 0) return Answer::No();
        Note(deed.station, [&] {
            Credit(player, VaelCargo::Dust, taken);
            return taken;
        });
        return Answer::Yes();
    });
    crew.Hears<DustBack>([this](auto&, auto& told) {
        if (told.vehicle)
            world.storages.Add(told.vehicle, told.kilograms);
        else
            world.inventories.ChangeContainer(VaelCrew::LocalPlayerId(), told.container, told.kilograms);
    });
    crew.Does<CapsuleDeposit>(
        [this](PlayerId player, auto& deed) {
            const VaelDroppedCanister* capsule = world.capsules.Find(deed.id);
            if (!capsule || world.capsules.CapsuleCarrier(deed.id) != player) return Answer::No();
            double taken = Note(deed.station, [&] { return DepositCapsule(*capsule); });
            return taken > 0 ? Answer::Yes() : Answer::No();
        },
        [this](auto& deed) { world.capsules.AskHost(deed.id); });

    crew.Repeats<Stock>(0.1, 2, [this] { return Stock{StoredStationKilograms()}; });
    crew.Hears<Stock>([this](auto&, auto& told) {
        hostStock = told.kilograms;
        std::erase_if(own, [&](const Own& deposit) { return world.crew.Counted(deposit.action); });
    });
    crew.Repeats<Earnings>(1, 10, [this](Machine to) {
        PlayerId player = VaelCrew::PlayerId(to.netId);
        auto of = [&](const Ledger& ledger) {
            auto found = ledger.find(player);
            return found == ledger.end() ? Decimal() : found->second;
        };
        return Earnings{of(earned), of(contributions), of(premiums)};
    });
    crew.Hears<Earnings>([this](auto&, auto& told) {
        PlayerId player = VaelCrew::LocalPlayerId();
        if (own.empty()) {
            contributions[player] = told.kilograms;
            premiums[player] = told.premium;
        }
        Decimal news = told.dollars - heard.value_or(told.dollars);
        heard = told.dollars;
        if (news > 0) Launched(player, news);
    });
}

void WorldDeposits::GiveBack(PlayerId guest, double kilograms, std::string container, StorageId vehicle) {
    world.crew.SendTo(world.crew.MachineOf(guest), DustBack{kilograms, std::move(container), vehicle});
}

// Into the store

double WorldDeposits::StoredStationKilograms() const {
    if (world.crew.IsHost() || hostStock < 0) return std::max(0.0, deposited - launched);
    double kilograms = hostStock;
    for (const Own& deposit : own) kilograms += deposit.dust.kilograms;
    return kilograms;
}

WorldDeposits::Dust WorldDeposits::Uncounted(int station) const {
    Dust sum;
    for (const Own& deposit : own) {
        if (deposit.station == station) {
            sum.kilograms += deposit.dust.kilograms;
            sum.worth += deposit.dust.worth;
        }
    }
    return sum;
}

std::string WorldDeposits::FullText(int station) const {
    auto sells = [&](int at) { return Hundredths(world.trays.Kilograms(at)) > 0; };
    if (sells(station)) return std::string(VaelLoc::T("The station is full: sell its dust first"));
    int other = 0; // all stations share one store
    for (const WorldStations::Station& at : world.stations.All()) {
        if (sells(other++))
            return VaelLoc::F("The station is full. First sell the dust that waits here: {0}",
                              way_text::StationName(at.site.name));
    }
    return std::string(VaelLoc::T("The station is full: wait for its launch"));
}

double WorldDeposits::Room(double capacity) const {
    return std::isfinite(capacity) ? std::max(0.0, capacity - StoredStationKilograms()) : 0;
}

double WorldDeposits::CargoValue(const VaelWorld& world, VaelCargo cargo) {
    if (cargo == VaelCargo::Sand) return std::max(1.0f, world.settings.sandValueMultiplier);
    if (cargo == VaelCargo::Stone) return std::max(1.0f, world.settings.stoneValueMultiplier);
    return 1;
}

void WorldDeposits::Credit(PlayerId player, VaelCargo cargo, double kilograms) {
    contributions[player] += Decimal(kilograms);
    Decimal premium = (Decimal(CargoValue(world, cargo)) - 1) * Decimal(kilograms);
    if (premium > 0) premiums[player] += premium;
    deposited += kilograms;
    world.progress.MarkDirty();
}

/// Makes a deposit and raises `Deposited` with its worth. A guest's computer also keeps it in `own` until the
/// host has dealt with it. Returns its kilograms.
template <class F> double WorldDeposits::Note(int station, F&& deposit) {
    Decimal before = WaitingWorth();
    Dust dust{.kilograms = deposit()};
    if (dust.kilograms <= 0) return 0;
    dust.worth = WaitingWorth() - before;
    if (!world.crew.IsHost()) own.push_back({world.crew.ThisAction(), station, dust});
    Deposited(station, dust.kilograms, dust.worth);
    return dust.kilograms;
}

double WorldDeposits::DepositAtStation(PlayerId player, int station, double capacity) {
    double kilograms = std::min(world.capsules.SureKilograms(player), Room(capacity));
    return Bring(player, {station, kilograms, world.inventories.LoadedContainerId(player), {}});
}

double WorldDeposits::DepositVehicleDust(StorageId vehicle, PlayerId player, int station, double capacity) {
    double kilograms = std::min(world.storages.Kilograms(vehicle), Room(capacity));
    return Bring(player, {station, kilograms, {}, vehicle});
}

double WorldDeposits::Bring(PlayerId player, const HandDeposit& deposit) {
    if (!player || !(deposit.kilograms > 0) || !world.crew.Act(player, deposit)) return 0;
    if (world.crew.IsLocal(player)) Brought(player);
    return deposit.kilograms;
}

Answer WorldDeposits::DeliverCarriedCapsule(PlayerId player, CapsuleId id, int station, double capacity) {
    const VaelDroppedCanister* capsule = world.capsules.Find(id);
    CapsuleHolder holder = world.capsules.Holder(id);
    bool carries = player && holder.player == player && holder.place != CapsuleHolder::Place::Flight;
    if (!capsule || !carries || !world.progress.MayChange())
        return Answer::No(VaelLoc::T("Cannot deliver this capsule right now."));
    if (capsule->kilograms > Room(capacity) + Tolerance) return Answer::No(FullText(station));
    Answer delivered = world.crew.Act(player, CapsuleDeposit{station, id});
    if (delivered && world.crew.IsLocal(player)) Brought(player);
    return delivered;
}

double WorldDeposits::DepositCapsuleAtStation(CapsuleId id) {
    const VaelDroppedCanister* capsule = world.capsules.Find(id);
    if (!capsule || world.capsules.IsCapsuleCarried(id) || !world.progress.MayChange()) return 0;
    return Note(NoStation, [&] { return DepositCapsule(*capsule); });
}

double WorldDeposits::DepositCapsule(VaelDroppedCanister capsule) {
    double kilograms = std::min(capsule.kilograms, Room(StoreKg));
    if (!(kilograms > 0)) return 0;
    Credit(capsule.owner, capsule.cargo, kilograms);
    double rest = capsule.kilograms - kilograms;
    if (rest > LeastCapsule)
        world.capsules.SetKilograms(capsule.id, rest);
    else
        world.capsules.RemoveCapsule(capsule.id);
    return kilograms;
}

double WorldDeposits::PayCatch(PlayerId owner, double kilograms, VaelCargo cargo) {
    if (!world.crew.IsHost() || !owner || !Positive(kilograms) || !world.progress.MayChange()) return 0;
    kilograms = std::min(kilograms, Room(StoreKg));
    if (kilograms <= 0) return 0;
    Note(NoStation, [&] {
        Credit(owner, cargo, kilograms);
        return kilograms;
    });
    world.progress.SaveWithin(SaveSoon);
    return kilograms;
}

/// Deposits the dust in all storages that belong to a structure that is being removed, such as the hoppers of
/// a garage's vehicles.
void WorldDeposits::TakeOver(const VaelDepotSnapshot& structure) {
    for (auto& row : StorageId::Kinds()) {
        for (StorageId id : std::vector(world.storages.Of(row.kind, structure.id))) {
            PayCatch(row.perPlayer ? id.Player() : structure.owner, world.storages.Kilograms(id));
            world.storages.Remove(id);
        }
    }
}

// What waits for a launch, and what it is worth

Decimal WorldDeposits::PendingDepositKilograms(PlayerId player) const {
    auto found = contributions.find(player);
    return found == contributions.end() ? Decimal() : found->second;
}

bool WorldDeposits::Rate(Decimal& dollars) const {
    float setting = world.settings.dollarsPerKilogram;
    if (!std::isfinite(setting) || setting < 0) return false;
    dollars = Decimal(setting);
    return true;
}

Decimal WorldDeposits::Share(double part, double whole) {
    Decimal all(whole); // can round to 0 for a trace of dust
    return all > 0 ? std::min(Decimal(1), Decimal(part) / all) : Decimal(1);
}

Decimal WorldDeposits::Worth(const Ledger& ledger) const {
    Decimal rate, sum;
    if (!Rate(rate)) return 0;
    for (auto& [player, kilograms] : ledger) sum += kilograms * rate * world.money.PayoutMultiplier(player);
    return sum;
}

Decimal WorldDeposits::Worth(const Decimal& share) const {
    return (Worth(contributions) + Worth(premiums)) * share;
}

Decimal WorldDeposits::WaitingWorth() const { return Worth(1); }

Decimal WorldDeposits::LaunchWorth(double kilograms) const {
    double stored = StoredStationKilograms();
    return kilograms > 0 && stored > 0 ? Worth(Share(kilograms, stored)) : Decimal();
}

// Launches

bool WorldDeposits::TryLaunchDust(double kilograms, std::optional<Decimal> worth) {
    double stored = StoredStationKilograms();
    Decimal rate;
    if (!Positive(kilograms) || stored + Crumb < kilograms || stored <= 0 || !Rate(rate)) return false;
    if (stored - kilograms <= Crumb) kilograms = stored;
    Decimal share = Share(kilograms, stored), premiumShare = share;
    if (Decimal extra = worth && share < 1 ? Worth(premiums) : Decimal(); extra > 0)
        premiumShare = std::clamp((*worth - Worth(contributions) * share) / extra, Decimal(0), Decimal(1));

    struct Pay {
        Ledger* ledger;
        PlayerId player;
        Decimal rest, dollars;
    };
    std::vector<Pay> pays;
    try {
        Decimal sum = world.money.Balance(); // throws if it gets too large, before anything is paid
        for (Ledger* ledger : {&contributions, &premiums}) {
            for (auto& [player, waiting] : *ledger) {
                Decimal used = waiting * (ledger == &premiums ? premiumShare : share);
                Decimal dollars = used * rate * world.money.PayoutMultiplier(player);
                sum += dollars;
                pays.push_back({ledger, player, waiting - used, dollars});
            }
        }
    } catch (const std::overflow_error&) {
        return false;
    }
    Ledger paid;
    for (const Pay& pay : pays) {
        paid[pay.player] += pay.dollars;
        world.money.Add(pay.player, pay.dollars);
        if (pay.rest <= (pay.ledger == &premiums ? LeastPremium : Decimal()))
            pay.ledger->erase(pay.player);
        else
            (*pay.ledger)[pay.player] = pay.rest;
    }
    launched = std::min(deposited, launched + kilograms);
    world.progress.SaveWithin(SaveSoon);
    for (auto& [player, dollars] : paid) {
        earned[player] += dollars;
        Launched(player, dollars);
    }
    return true;
}

// Saves

void WorldDeposits::Restore(const VaelLooseDustSnapshot& from) {
    deposited = from.depositedKilograms;
    launched = from.launchedKilograms;
    contributions.clear();
    premiums.clear();
    own.clear();
    hostStock = -1;
    for (auto& wallet : from.wallets) {
        if (wallet.pendingKilograms > 0) contributions[wallet.player] = wallet.pendingKilograms;
    }
    for (auto& premium : from.premiums) premiums[premium.player] += premium.kilograms;
}

void WorldDeposits::Snapshot(VaelLooseDustSnapshot& to) const {
    to.depositedKilograms = deposited;
    to.launchedKilograms = launched;
    for (auto& [player, kilograms] : contributions) {
        auto wallet = std::ranges::find(to.wallets, player, &VaelWalletSnapshot::player);
        if (wallet == to.wallets.end()) wallet = to.wallets.insert(wallet, {.player = player});
        wallet->pendingKilograms = kilograms;
    }
    for (auto& [player, kilograms] : premiums) to.premiums.push_back({0, player, kilograms});
}
