#pragma once
#include "journeys/deeds/DeedPlayer.h"

#include <span>

/// Something that random players do. To add a deed, write a function in the file of its topic, and a line in
/// the list at the end of that file.
struct Deed {
    const char* name;
    bool (*act)(DeedPlayer&); ///< returns whether the deed was done
    int weight;               ///< how often it is chosen, compared to the others
};

std::span<const Deed> BuildingDeeds();
std::span<const Deed> CapsuleDeeds();
std::span<const Deed> HomeDeeds();
std::span<const Deed> MoonDeeds();
std::span<const Deed> VehicleDeeds();

// Build or remove something at once, without the player's hands.
bool BuildAnything(DeedPlayer& player);
bool RemoveAnything(DeedPlayer& player);
