#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "engine/maths/Vector.h"

class VaelWalker;

/// Where the player looks from when they are on foot. Saved with their place.
enum class WalkerView : int32_t { FirstPerson = 0, ThirdPersonBack = 1, ThirdPersonFront = 2 };

/// Places the view camera in every frame's late update, for example in the player's helmet, behind them, or
/// high above the moon. Owned by the walker.
class WalkerCamera {
public:
    explicit WalkerCamera(VaelWalker& walker) : walker(walker) {}

    void Place();
    /// Turns the view up or down, in degrees; positive looks down.
    void Tilt(float degrees);

    void CycleView();
    void CycleMapView();
    void SwitchMapView();
    void CloseMapView();
    void BeginCloseUp(Vec3 facing);
    void EndCloseUp();
    /// Call this when the player begins to rest, such as in a bunk. The camera then stands on the side to
    /// which their heading points, and looks at them.
    void BeginRest();
    void EndRest() { StartBlend(); }
    /// Shows the player's chosen view at once, as after a teleport.
    void Cut();
    /// Lets the camera glide from where it is now to where it belongs.
    void StartBlend();

    bool MapView() const { return survey || overview; }
    bool Blending() const { return blend < 1; }
    bool AtEyes() const;

    WalkerView view = WalkerView::FirstPerson;
    float pitch = 0; ///< degrees; positive looks down
    bool survey = false, overview = false, closeUp = false;

private:
    struct Eye {
        DVec3 position{0};
        Quat rotation{1, 0, 0, 0};
        float nearPlane = 0.03f;
    };
    Eye FirstPerson() const;
    Eye ThirdPerson();
    Eye Bedside();
    Eye Survey() const;
    Eye Overview() const;
    Eye Blend(const Eye& target);
    void BlendMapView();
    void SoftenSteps();
    /// The middle of the player's body. While they climb a step it lags a little, so that the picture doesn't
    /// jerk.
    DVec3 Middle() const;
    /// The camera as a ball, which stops at what is in its way.
    struct Ball {
        /// Metres: its radius, the gap that it keeps to what stops it, and its least distance from `focus`.
        float radius, gap, least;
    };
    /// How far the ball can go from `focus`, up to `distance`.
    static float FreeDistance(const Ball& ball, DVec3 focus, Vec3 direction, float distance);

    VaelWalker& walker;
    float thirdPersonPitch = 18;
    float orbit = 0; ///< metres from the player to the third-person camera; fewer if something is in the way
    DVec3 lastPosition{0};
    float sunk = 0;  ///< metres that the player's eyes still have to rise after a step
    float blend = 1; ///< progress from the old view to the new one, 0 to 1
    Eye blendFrom;
    double mapViewChanged = -99; ///< unscaled time at which the player last changed the map view

    Vec3 restLook{0}; ///< the player's heading when they began to rest

    // The view before the close-up, which `EndCloseUp` restores
    WalkerView normalView = WalkerView::FirstPerson;
    Vec3 normalHeading{0};
    float normalPitch = 0;
};
