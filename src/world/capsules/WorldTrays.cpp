#include "world/capsules/WorldTrays.h"
#include "engine/core/Time.h"
#include "rules/numbers/Hundredths.h"
#include "services/crew/VaelCrew.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldDeposits.h"
#include "world/capsules/WorldStations.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double Crumb = 1e-8; // kilograms; amounts up to this don't count
// Of the dust that is in no tray, at most this many kilograms are launched per frame, for each station.
constexpr double LaunchAtOnce = 100;
constexpr double MostDollars = 1e12; // the most that an amount in a message may be
constexpr int MostStations = 16;     // the most that a message may hold

} // namespace

/// One of the host's trays, as guests receive it.
struct WorldTrays::Word {
    double kilograms = 0, worth = 0;
    uint32_t run = 0;
    double selling = 0, sellingWorth = 0;
    bool sold = true;
    double age = 0; ///< seconds since the press that began the run
    template <class V> void Visit(V& v) {
        v(kilograms, worth, run, selling, sellingWorth, sold);
        for (double value : {kilograms, worth, selling, sellingWorth})
            v.Check(value >= 0 && value < MostDollars, "Tray");
    }
    template <class V> void VisitMoving(V& v) {
        v(age);
        v.Check(std::isfinite(age), "Tray");
    }
};

struct WorldTrays::Trays {
    static constexpr CrewKind Kind{CrewMessage::Trays, Way::FromHost};
    std::vector<Word> words;
    template <class V> void Visit(V& v) { v.List(words, MostStations, "Trays"); }
};

struct WorldTrays::IntakePress {
    static constexpr CrewKind Kind{CrewMessage::TrayPressed, Way::Action};
    int32_t station = 0;
    template <class V> void Visit(V& v) { v(station); }
};

void WorldTrays::Listen() {
    world.deposits.Deposited.Add([this](int station, double kilograms, const Decimal& worth) {
        if (!Known(station) || !world.crew.IsHost()) return; // what a guest brings is counted by the host
        trays[size_t(station)].kilograms += kilograms;
        trays[size_t(station)].worth += std::max(worth, Decimal());
    });
    world.crew.Does<IntakePress>([this](PlayerId, auto& deed) { return SellAll(deed.station); });
    world.crew.Repeats<Trays>(0.1, 2, [this] {
        Trays told;
        for (int i = 0; i < Count; i++) {
            const Tray& tray = trays[size_t(i)];
            told.words.push_back({tray.kilograms, Worth(i, tray.kilograms), tray.run, tray.selling,
                                  tray.sellingWorth, tray.sold, std::max(RunAge(i), 0.0)});
        }
        return told;
    });
    world.crew.Hears<Trays>([this](auto&, auto& told) {
        for (size_t i = 0; i < told.words.size(); i++) HearWord(int(i), told.words[i]);
    });
}

double WorldTrays::Kilograms(int station) const {
    if (!Known(station)) return 0;
    const Tray& tray = trays[size_t(station)];
    return std::max(0.0, tray.kilograms + world.deposits.Uncounted(station).kilograms - tray.foreseen);
}

double WorldTrays::Worth(int station, double kilograms) const {
    if (!Known(station) || kilograms <= 0) return 0;
    const Tray& tray = trays[size_t(station)];
    WorldDeposits::Dust own = world.deposits.Uncounted(station);
    double all = tray.kilograms + own.kilograms;
    if (all > Crumb) return (tray.worth + own.worth).ToDouble() * kilograms / all;
    return world.deposits.LaunchWorth(kilograms).ToDouble();
}

// Selling dust

double WorldTrays::RunAge(int station) const {
    double pressedAt = Known(station) ? trays[size_t(station)].pressedAt : -1;
    return pressedAt >= 0 ? Time::Now() - pressedAt : -1;
}

double WorldTrays::Selling(int station) const {
    if (RunAge(station) < 0 || trays[size_t(station)].sold) return 0;
    return trays[size_t(station)].selling;
}

bool WorldTrays::CanSell(int station) const {
    return RunAge(station) < 0 && Hundredths(Kilograms(station)) > 0;
}

bool WorldTrays::Press(int station) {
    return CanSell(station) && world.crew.Act(VaelCrew::LocalPlayerId(), IntakePress{station});
}

Answer WorldTrays::SellAll(int station) {
    double kilograms = Kilograms(station);
    if (kilograms <= 0) return Answer::No();
    const Tray& tray = trays[size_t(station)];
    Begin(station, tray.run + 1, tray.sold ? 0 : RunAge(station), kilograms);
    return Answer::Yes();
}

void WorldTrays::Begin(int station, uint32_t run, double age, double kilograms) {
    Tray& tray = trays[size_t(station)];
    tray.run = run;
    tray.pressedAt = Time::Now() - age;
    tray.selling = kilograms;
    tray.sellingWorth = Worth(station, kilograms);
    tray.sold = false;
    Pressed(station);
}

void WorldTrays::Step() {
    for (int i = 0; i < Count; i++) GoOn(i);
    LaunchTheRest();
}

void WorldTrays::GoOn(int station) {
    double age = RunAge(station);
    if (age >= SaleSeconds && !trays[size_t(station)].sold) Sell(station);
    if (age >= RunSeconds) trays[size_t(station)].pressedAt = -1;
}

void WorldTrays::Sell(int station) {
    Tray& tray = trays[size_t(station)];
    tray.sold = true;
    if (!world.crew.IsHost()) {
        if (tray.run > tray.hostRun) tray.foreseen += std::min(tray.selling, Kilograms(station));
        bool known = tray.sellingWorth > 0 && tray.sellingWorth < MostDollars;
        Sold(station, tray.selling, known ? Decimal(tray.sellingWorth) : Decimal());
        return;
    }
    double old = tray.kilograms;
    double kilograms = std::min({tray.selling, old, world.deposits.StoredStationKilograms()});
    Decimal all = tray.worth;
    tray.kilograms = std::max(0.0, old - tray.selling);
    tray.worth = tray.kilograms > Crumb ? tray.worth * Decimal(tray.kilograms / old) : Decimal();
    Decimal before = world.money.Balance();
    // If the launch is refused, the dust stays in the store, and `LaunchTheRest` sends it off later.
    if (kilograms <= 0 || !world.deposits.TryLaunchDust(kilograms, all - tray.worth)) return;
    Decimal dollars = world.money.Balance() - before;
    tray.sellingWorth = dollars.ToDouble();
    Sold(station, kilograms, dollars);
}

/// Launches the dust that is in no tray, such as what belts and machines bring: nobody has to press a button
/// for it.
void WorldTrays::LaunchTheRest() {
    if (!world.crew.IsHost() || Time::Delta() <= 0) return;
    double rest = world.deposits.StoredStationKilograms();
    for (const Tray& tray : trays) rest -= tray.kilograms;
    if (rest <= Crumb) return;
    Decimal worth = world.deposits.WaitingWorth();
    for (const Tray& tray : trays) worth -= tray.worth;
    double now = std::min(rest, LaunchAtOnce * double(world.stations.All().size()));
    world.deposits.TryLaunchDust(now, worth * Decimal(now / rest));
}

// Updates a guest's tray from the host's. If the host's kiosk is selling, the guest's kiosk starts at the
// same point of the run. If the guest's kiosk was already selling, it carries on, and its run gets the host's
// number.
void WorldTrays::HearWord(int station, const Word& word) {
    if (!Known(station)) return;
    Tray& tray = trays[size_t(station)];
    tray.kilograms = word.kilograms;
    tray.worth = Decimal(word.worth);
    if (!world.crew.Counted<IntakePress>()) return; // the host hasn't counted this player's last press yet
    bool selling = !tray.sold;
    if (word.sold) {
        tray.hostRun = word.run;
        tray.foreseen = 0;
        if (selling && word.run < tray.run) { // the host refused the press, since its tray was empty
            tray.sold = true;
            tray.pressedAt = -1;
        }
    } else if (selling) {
        tray.selling = word.selling;
        tray.sellingWorth = word.sellingWorth;
    } else if (word.run != tray.run && word.age < SaleSeconds) {
        Begin(station, word.run, std::max(word.age, 0.0), word.selling);
        tray.sellingWorth = word.sellingWorth;
    }
    tray.run = word.run;
}
