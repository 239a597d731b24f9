#include "rules/records/VaelOwnedVehicle.h"
#include "engine/core/Unicode.h"
#include "rules/vehicles/GarageOffers.h"
#include "rules/vehicles/VaelVehicleUpgrades.h"

#include <cmath>

static constexpr size_t LongestName = 64; // UTF-16 units

bool VaelOwnedVehicle::Sound() const {
    float length = glm::dot(rotation, rotation);
    return garage && owner && Storage() && GarageOffer::For(vehicle) && IsFinite(position) && length > 0.9f &&
           length < 1.1f;
}

void VaelOwnedVehicle::Straighten() {
    if (Utf16Length(ownerName) > LongestName) ownerName.clear();
    if (!(odometer >= 0) || !std::isfinite(odometer)) odometer = 0;
    for (auto& upgrade : VaelVehicleUpgrades::All()) {
        uint8_t& level = upgrades[size_t(upgrade.kind)];
        level = std::min(level, uint8_t(upgrade.MaxLevel()));
    }
    float length = glm::dot(rotation, rotation);
    if (length >= 0.25f && std::isfinite(length)) rotation = glm::normalize(rotation);
}
