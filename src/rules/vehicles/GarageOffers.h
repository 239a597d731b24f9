#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"

#include <span>
#include <string>

/// A vehicle that garages sell.
struct GarageOffer {
    int vehicle; ///< its row in the equipment table
    Decimal price;
    const char* summary; ///< English, with a place for the key that loads and unloads

    std::string Picture() const; ///< path of its sprite

    static std::span<const GarageOffer> All();  ///< in the order of a garage's bays
    static const GarageOffer* For(int vehicle); ///< none: nobody sells it
};
