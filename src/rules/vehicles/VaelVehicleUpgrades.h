#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "rules/economy/VaelUpgradeTree.h"

#include <array>
#include <span>
#include <string>

/// The upgrades that players can buy for a vehicle at a garage, and what each level does. Level 0 is a
/// vehicle as it is sold.
class VaelVehicleUpgrades {
public:
    enum Kind : int32_t { Speed, Hopper, Turbo, Cruise, Suction, Unload, Lights };
    static constexpr int Count = 7;

    struct Def {
        Kind kind;
        VaelUpgradeTree::Glyph glyph;
        const char *title, *summary; ///< English
        std::array<int, 3> prices;   ///< dollars for each level of a $1,000 vehicle; 0 if there is none
        bool sweepersOnly = false;

        int MaxLevel() const;
        /// What the upgrade does at a level, in the player's language.
        std::string Effect(int level) const;
    };
    static std::span<const Def, Count> All(); ///< in the order of `Kind`

    static bool Sweeper(int vehicle);
    static bool Applies(const Def& def, int vehicle);
    /// The price of the level after the given one; 0 if there is none. Upgrades cost more for dearer
    /// vehicles, within limits.
    static Decimal Price(const Def& def, int vehicle, int level);

    // What the levels do
    static float SpeedFactor(int level) { return 1 + 0.1f * float(level); }
    static double HopperFactor(int level) { return 1 + 0.3 * level; }
    static float Boost(int level); ///< multiplies the top speed while the driver boosts
    static float UnloadFactor(int level) { return 1 + 0.5f * float(level); }

    // The suction settings of the intake, 0 to 4. Above `SuctionNormal` the cleaned strip is wider, but the
    // vehicle is slower while it cleans.
    static constexpr int SuctionNormal = 1, SuctionSettings = 5;
    static constexpr std::array<float, SuctionSettings> SuctionWidth{0.8f, 1, 1.25f, 1.5f, 1.75f};
    static constexpr std::array<float, SuctionSettings> SuctionSpeed{1, 1, 0.85f, 0.72f, 0.6f};
    static std::string_view SuctionName(int setting); ///< in the player's language
    static int SuctionBottom(int level) { return level < 1 ? SuctionNormal : 0; }
    static int SuctionTop(int level) { return level < 1 ? SuctionNormal : std::min(4, level + 1); }
};
