#pragma once
#include "rules/places/MoonPlace.h"
#include "rules/records/VaelLooseDustSnapshot.h"

class VaelWorld;

/// Rooms next to each other, each a deck with walls, as a save would store them: decks for `wide` × `deep`
/// cells round a place, then walls until there are `pieces`. The decks replace the world's own structures.
std::vector<VaelDepotSnapshot> Rooms(VaelWorld& world, const MoonPlace& middle, int wide, int deep,
                                     int pieces);
