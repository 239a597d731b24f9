#pragma once
#include "screens/hud/panel/VehicleChips.h"

class Ride;
class VaelPrototypeVehicle;
class VaelWalker;

/// What somebody in a vehicle reads above the lower edge of the screen: how fast it goes, and for its driver
/// what is switched on, how full the hopper is, and which keys count now.
class VehicleDashboard {
public:
    void Build(UiParent parent);
    /// The dashboard shrinks with the rest of the display.
    void SetScale(float scale) { panel->SetScale(scale); }
    /// Each frame; hidden while the player is on foot.
    void Show(const VaelWalker& player);

private:
    void ShowSpeed(const Ride& ride, const VaelPrototypeVehicle* driven);
    void LightKeys(const VaelPrototypeVehicle& driven);
    void ShowKeys(const VaelPrototypeVehicle* driven);

    Ref<Element> panel, keys;
    Ref<Text> speed;
    VehicleChips chips;
    float shownSpeed = 0;   ///< metres a second, eased
    float boostWarmth = 0;  ///< 0 to 1
    bool boosted = false;   ///< in the last frame
    double kickedAt = -10;  ///< unscaled time at which the player began to boost
    double nextText = 0;    ///< unscaled time
    double airborneAt = -1; ///< game time; negative on the ground
    struct KeysFor {
        int device = -1, vehicle = -1;
        bool air = false, overturned = false, cruise = false, suction = false;
        bool operator==(const KeysFor&) const = default;
    };
    KeysFor keysFor;            ///< what the row of keys was made for
    std::array<float, 5> lit{}; ///< how far keys glow, 0 to 1
};
