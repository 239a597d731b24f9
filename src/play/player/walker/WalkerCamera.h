#pragma once
#include "Game.h"
#include "engine/core/Ref.h"
#include "engine/maths/Vector.h"

class VaelWalker;

/// Where the player looks from when they are on foot. Saved with their place.
enum class WalkerView : int32_t { FirstPerson = 0, ThirdPersonBack = 1, ThirdPersonFront = 2 };

/// The player's eyes: places the view camera after every frame, in their helmet, behind them, or high above
/// the moon. Owned by the walker.
class WalkerCamera {
public:
    explicit WalkerCamera(VaelWalker& walker) : walker(walker) {}

    void Place();
    /// Up and down, in degrees; positive looks down.
    void Tilt(float degrees);

    void CycleView();
    void CycleMapView();
    void SwitchMapView();
    void CloseMapView();
    void BeginCloseUp(Vec3 facing);
    void EndCloseUp();
    /// The player lies or sits, and is seen from the side they look towards.
    void BeginRest();
    void EndRest() { StartBlend(); }
    /// Back to the player's chosen view at once, as after a teleport.
    void Cut();
    /// Glides from where the camera is to where it belongs.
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
    void SoftenSteps();
    /// The middle of the player's body, as their eyes follow it.
    DVec3 Middle() const;
    /// The camera is a ball that keeps off what is in its way.
    struct Ball {
        float radius, gap, least; ///< metres; the distance is never shorter than `least`
    };
    /// How far the ball can go from a focus.
    static float FreeDistance(const Ball& ball, DVec3 focus, Vec3 direction, float distance);

    VaelWalker& walker;
    float thirdPersonPitch = 18;
    float orbit = 0; ///< metres of the camera behind the player; shorter where something is in the way
    DVec3 lastPosition{0};
    float sunk = 0;  ///< metres that the player's eyes still have to rise after a step
    float blend = 1; ///< from the old view to the new one; 1: there
    Eye blendFrom;

    Vec3 restLook{0}; ///< where the player looks when they begin to rest

    // As it was before the close-up
    WalkerView normalView = WalkerView::FirstPerson;
    Vec3 normalHeading{0};
    float normalPitch = 0;
};
