#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include <array>
#include <string_view>

/// The four places where the collector stands: its home at the north pole and the sites of its three copies.
struct VaelStationSites {
    struct Site {
        std::string_view key;  ///< names the site in saves and file names
        std::string_view name; ///< English, for translation
        Quat turn;             ///< carries the home collector's pose to this site about the world's centre

        Vec3 Axis() const { return turn * Up; } ///< the direction of the site's centre
    };

    static const Site North;
    static const std::array<Site, 3> Others; ///< south, east, west

    // The flat crater that the ground gets at each copy's site, in metres
    static constexpr float Depth = 8;          ///< of the floor below the mean height around
    static constexpr float AverageRadius = 90; ///< how far around that mean looks
    static constexpr float Blend = 40;         ///< from the edge of the floor up to the rim
    static constexpr float RimHeight = 2.5f;   ///< above the natural ground
    static constexpr float RimFade = 30;       ///< from the rim back into the natural ground
};
