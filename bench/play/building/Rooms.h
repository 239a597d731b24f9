#pragma once
#include "rules/places/MoonPlace.h"
#include "rules/records/VaelLooseDustSnapshot.h"

class VaelWorld;

/// Rooms beside each other, each a deck with walls, as a save would hold them: decks for `wide` × `deep`
/// cells round a place, then walls until there are `pieces`. The world's own structures are replaced by the
/// decks.
std::vector<VaelDepotSnapshot> Rooms(VaelWorld& world, const MoonPlace& middle, int wide, int deep,
                                     int pieces);
