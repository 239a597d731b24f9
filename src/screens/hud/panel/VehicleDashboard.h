#pragma once
#include "screens/hud/panel/VehicleChips.h"

class Ride;
class VaelPrototypeVehicle;
class VaelWalker;

/// What players in a vehicle see at the bottom of the screen: the speed and the keys that work now, and for
/// the driver also the state of the vehicle.
class VehicleDashboard {
public:
    void Build(UiParent parent);
    /// Scales it with the rest of the display.
    void SetScale(float scale) { panel->SetScale(scale); }
    /// Call this every frame. It hides the dashboard while the player is on foot.
    void Show(const VaelWalker& player);

private:
    void ShowSpeed(const Ride& ride, const VaelPrototypeVehicle* driven);
    void LightKeys(const VaelPrototypeVehicle& driven);
    void ShowKeys(const VaelPrototypeVehicle* driven);

    Ref<Element> panel, keys;
    Ref<Text> speed;
    VehicleChips chips;
    float shownSpeed = 0;   ///< metres per second, smoothed
    float boostWarmth = 0;  ///< how far the speed's colour has changed for a boost, 0 to 1
    bool boosted = false;   ///< whether the vehicle boosted in the last frame
    double kickedAt = -10;  ///< when the player began to boost, in unscaled time
    double nextText = 0;    ///< unscaled time
    double airborneAt = -1; ///< for drivers, when the vehicle left the ground, in game time; otherwise −1
    struct KeysFor {
        int device = -1, vehicle = -1;
        bool air = false, overturned = false, cruise = false, suction = false;
        bool operator==(const KeysFor&) const = default;
    };
    KeysFor keysFor;            ///< the situation for which the row of keys was made
    std::array<float, 5> lit{}; ///< how brightly keys glow, 0 to 1
};
