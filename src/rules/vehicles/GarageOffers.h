#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"

#include <span>
#include <string>

/// A vehicle that garages sell.
struct GarageOffer {
    int vehicle; ///< its row in `VaelPrototypeCatalog::Vehicles`
    Decimal price;
    const char* summary; ///< English; {0} stands for the key that loads and unloads capsules

    std::string Picture() const; ///< path of its sprite

    static std::span<const GarageOffer> All();  ///< in the order in which the garage's menu shows them
    static const GarageOffer* For(int vehicle); ///< null if garages don't sell it
};
