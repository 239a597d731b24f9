#pragma once
#include "rules/places/MoonPlace.h"
#include "rules/records/VaelLooseDustSnapshot.h"

class VaelWorld;

/// Returns adjoining rooms as a save would store them: decks in `wide` columns and `deep` rows round
/// `middle`, then walls until there are `pieces` in all. Replaces the world's own structures by the decks.
std::vector<VaelDepotSnapshot> Rooms(VaelWorld& world, const MoonPlace& middle, int wide, int deep,
                                     int pieces);
