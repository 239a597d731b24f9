#pragma once
#include "screens/map/MapCard.h"
#include "screens/map/MapMarks.h"

class VaelWalker;

/// The texts of the map's card, in the player's language.
class MapWords {
public:
    explicit MapWords(const VaelWalker& player);

    /// `here` is the station at which the player is, `armed` the one to which another click takes them.
    MapCard::Subject Of(const MapMarks::Mark& mark, int here, int armed) const;
    /// For a place on the ground. `landmark` is the flag or site there; −1 for none.
    MapCard::Subject Of(Vec3 direction, int region, int landmark) const;

    static std::string Price(); ///< of teleporting

private:
    MapCard::Subject OfStation(const MapMarks::Mark& mark, int here, int armed) const;
    std::string Way(Vec3 direction) const; ///< "120 m north-east"
    std::string StateOf(int region) const;
    std::string Facts(int region, int landmark) const;

    const VaelWalker& player;
    VaelWorld& world;
    std::string click, remove; ///< what the player does for these actions: a word or a button's name
};
