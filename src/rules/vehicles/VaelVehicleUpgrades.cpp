#include "rules/vehicles/VaelVehicleUpgrades.h"
#include "engine/maths/Scalar.h"
#include "rules/vehicles/GarageOffers.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "services/text/VaelLoc.h"

#include <algorithm>
#include <cmath>

using Def = VaelVehicleUpgrades::Def;
using Glyph = VaelUpgradeTree::Glyph;

namespace {

// Upgrades for a vehicle that is cheaper than `Gentlest` or dearer than `Dearest`, in dollars, cost as much
// as if it had that price.
constexpr int Gentlest = 500, Dearest = 3000;

std::string Percent(double share) { return VaelUpgradeTree::Pct(float(share)); }

} // namespace

std::span<const Def, VaelVehicleUpgrades::Count> VaelVehicleUpgrades::All() {
    static constexpr Def Defs[] = {
        {Speed,
         Glyph::Motor,
         VaelLoc::N("Tuned Motors"),
         VaelLoc::N("Retuned wheel motors: a higher top speed, and quicker to reach it."),
         {250, 600, 1500}},
        {Hopper,
         Glyph::Hopper,
         VaelLoc::N("Big Hopper"),
         VaelLoc::N("A bigger dust hopper: more dust before you have to unload."),
         {200, 500, 1200},
         true},
        {Turbo,
         Glyph::Turbo,
         VaelLoc::N("Turbo Kit"),
         VaelLoc::N("An overdrive for the motors: boost pushes it further past its cruising speed."),
         {400, 1200}},
        {Cruise,
         Glyph::Cruise,
         VaelLoc::N("Cruise Control"),
         VaelLoc::N("Holds the speed you set, so you can steer and sweep without holding the throttle. "
                    "The brake lets go."),
         {500}},
        {Suction,
         Glyph::Suction,
         VaelLoc::N("Suction Control"),
         VaelLoc::N("Set the intake's suction while sweeping: higher sweeps a wider strip but holds the "
                    "vehicle to a lower speed."),
         {400, 900, 2000},
         true},
        {Unload,
         Glyph::Unload,
         VaelLoc::N("Quick Release"),
         VaelLoc::N("Wider hopper gates: it empties into a garage's silo faster on the collector pad."),
         {150, 400},
         true},
        {Lights,
         Glyph::Floodlight,
         VaelLoc::N("Floodlights"),
         VaelLoc::N("Brighter, wider headlights that reach further across the night side."),
         {100, 300}},
    };
    return Defs;
}

int Def::MaxLevel() const { return int(std::ranges::find(prices, 0) - prices.begin()); }

std::string Def::Effect(int level) const {
    switch (kind) {
    case Speed:
        return VaelLoc::F("{0} top speed and pull", Percent(SpeedFactor(level) - 1));
    case Hopper:
        return VaelLoc::F("{0} hopper", Percent(HopperFactor(level) - 1));
    case Turbo:
        return VaelLoc::F("Boost to {0}% of cruising speed", int(std::nearbyint(Boost(level) * 100)));
    case Cruise:
        return std::string(level < 1 ? VaelLoc::T("Off") : VaelLoc::T("Holds your speed"));
    case Suction: {
        if (level < 1) return std::string(VaelLoc::T("Off"));
        int top = SuctionTop(level);
        return VaelLoc::F("Up to {0}: {1} width", SuctionName(top), Percent(SuctionWidth[size_t(top)] - 1));
    }
    case Unload:
        return VaelLoc::F("{0} unloading speed", Percent(UnloadFactor(level) - 1));
    case Lights:
        return VaelLoc::F("{0} brightness, {1} reach", Percent(0.5 * level), Percent(0.4 * level));
    }
    return {};
}

bool VaelVehicleUpgrades::Sweeper(int vehicle) {
    using Work = VaelPrototypeCatalog::Work;
    const VaelPrototypeCatalog::Item* row = VaelPrototypeCatalog::Vehicle(vehicle);
    return row && (row->work == Work::Clean || row->work == Work::Auto);
}

bool VaelVehicleUpgrades::Applies(const Def& def, int vehicle) {
    return VaelPrototypeCatalog::Vehicle(vehicle) && (!def.sweepersOnly || Sweeper(vehicle));
}

Decimal VaelVehicleUpgrades::Price(const Def& def, int vehicle, int level) {
    if (level < 0 || level >= def.MaxLevel()) return 0;
    const GarageOffer* offer = GarageOffer::For(vehicle);
    Decimal worth = offer ? std::clamp(offer->price, Decimal(Gentlest), Decimal(Dearest)) : Decimal(1000);
    return (Decimal(def.prices[size_t(level)]) * worth / 10'000).RoundHalfAway() * 10;
}

float VaelVehicleUpgrades::Boost(int level) { return 1.35f + 0.15f * float(std::clamp(level, 0, 2)); }

std::string_view VaelVehicleUpgrades::SuctionName(int setting) {
    static constexpr const char* Names[] = {VaelLoc::N("ECO"), VaelLoc::N("NORMAL"), VaelLoc::N("HIGH"),
                                            VaelLoc::N("MAX")};
    // "FULL" without a context is said of containers.
    if (setting >= SuctionSettings - 1) return VaelLoc::C("suction", "FULL");
    return VaelLoc::T(Names[std::max(setting, 0)]);
}
