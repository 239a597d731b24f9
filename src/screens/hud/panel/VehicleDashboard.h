#pragma once
#include "screens/hud/panel/VehicleChips.h"

class Ride;
class VaelPrototypeVehicle;
class VaelWalker;

/// What the people in a vehicle see above the bottom of the screen: the speed, and for the driver also what
/// is switched on, how full the hopper is, and which keys work now.
class VehicleDashboard {
public:
    void Build(UiParent parent);
    /// Scales it with the rest of the display.
    void SetScale(float scale) { panel->SetScale(scale); }
    /// Call this every frame; hidden while the player is on foot.
    void Show(const VaelWalker& player);

private:
    void ShowSpeed(const Ride& ride, const VaelPrototypeVehicle* driven);
    void LightKeys(const VaelPrototypeVehicle& driven);
    void ShowKeys(const VaelPrototypeVehicle* driven);

    Ref<Element> panel, keys;
    Ref<Text> speed;
    VehicleChips chips;
    float shownSpeed = 0;   ///< metres a second, smoothed
    float boostWarmth = 0;  ///< 0 to 1
    bool boosted = false;   ///< in the last frame
    double kickedAt = -10;  ///< when the player began to boost, in unscaled time
    double nextText = 0;    ///< unscaled time
    double airborneAt = -1; ///< when it left the ground, in game time; negative on the ground
    struct KeysFor {
        int device = -1, vehicle = -1;
        bool air = false, overturned = false, cruise = false, suction = false;
        bool operator==(const KeysFor&) const = default;
    };
    KeysFor keysFor;            ///< the situation for which the row of keys was made
    std::array<float, 5> lit{}; ///< how brightly keys glow, 0 to 1
};
