#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include <array>
#include <string_view>

/// The four places where the collector stands: its home at the north pole and the sites of its three copies.
struct VaelStationSites {
    struct Site {
        std::string_view key;  ///< the site's name in saves and file names
        std::string_view name; ///< English, for translation
        Quat turn;             ///< about the world's centre; takes the home collector's pose to this site

        Vec3 Axis() const { return turn * Up; } ///< the direction of the site's centre
    };

    static const Site North;
    static const std::array<Site, 3> Others; ///< south, east, west

    // The flat crater that is dug into the ground at each copy's site. In metres.
    static constexpr float Depth = 8;          ///< from the mean height around the site down to the floor
    static constexpr float AverageRadius = 90; ///< the mean height is taken within this distance
    static constexpr float Blend = 40;         ///< width of the slope between the floor's edge and the rim
    static constexpr float RimHeight = 2.5f;   ///< of the rim above the natural ground
    static constexpr float RimFade = 30;       ///< width of the slope between the rim and the natural ground
};
