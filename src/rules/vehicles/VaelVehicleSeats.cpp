#include "rules/vehicles/VaelVehicleSeats.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"

std::span<const VaelVehicleSeats::Seat> VaelVehicleSeats::Layout(int vehicle) {
    static constexpr Seat CrewVan[MaxSeats] = {
        {{-0.658f, 1.4f, 1.966f}, 0},   {{0.658f, 1.4f, 1.966f}, 0},    {{-1.099f, 1.4f, 0.868f}, 90},
        {{-1.099f, 1.4f, -0.392f}, 90}, {{-1.099f, 1.4f, -1.652f}, 90}, {{1.099f, 1.4f, 0.868f}, -90},
        {{1.099f, 1.4f, -0.392f}, -90}, {{1.099f, 1.4f, -1.652f}, -90}};
    if (vehicle != VaelPrototypeCatalog::CrewTransport) return {};
    return CrewVan;
}
