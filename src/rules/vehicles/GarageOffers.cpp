#include "rules/vehicles/GarageOffers.h"
#include "engine/core/Culture.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "services/text/VaelLoc.h"

#include <algorithm>

std::span<const GarageOffer> GarageOffer::All() {
    using Catalog = VaelPrototypeCatalog;
    static const GarageOffer offers[] = {
        {Catalog::PushSweeper, 300, VaelLoc::N("Walk behind it: a 1.35 m sweep and a 100 kg hopper.")},
        {Catalog::RideOnSweeper, 1000, VaelLoc::N("Ride it, fast: a 2 m sweep and a 500 kg hopper.")},
        {Catalog::LunarSweeper, 2500,
         VaelLoc::N("Drive it from the cab: three brushes sweep a 2.8 m strip into a 1,200 kg hopper.")},
        {Catalog::MegaVacuumRover, 6000,
         VaelLoc::N("Six wheels and a 4 m front intake roller vacuum a 3.7 m strip into a 3,000 kg tank.")},
        {Catalog::CrewTransport, 2000,
         VaelLoc::N("Drive the crew's van from its cab, seen through its windows: quick between worksites, "
                    "with room for four capsules ({0}).")},
    };
    return offers;
}

const GarageOffer* GarageOffer::For(int vehicle) {
    auto found = std::ranges::find(All(), vehicle, &GarageOffer::vehicle);
    return found == All().end() ? nullptr : &*found;
}

std::string GarageOffer::Picture() const {
    std::string name = ToLower(VaelPrototypeCatalog::Vehicle(vehicle)->name);
    std::ranges::replace_if(
        name, [](char c) { return c == ' ' || c == '-'; }, '_');
    return "BuildMenu/vehicle_" + name;
}
