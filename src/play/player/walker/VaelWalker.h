#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/scene/SceneObject.h"
#include "play/player/body/Posture.h"
#include "play/player/prompts/Interaction.h"
#include "play/player/walker/Ride.h"
#include "play/player/walker/WalkerCamera.h"
#include "play/player/walker/WalkerControls.h"
#include "play/player/walker/WalkerLadder.h"
#include "play/player/walker/WalkerMotion.h"
#include "play/player/walker/WalkerSeat.h"
#include "rules/capsules/VaelStationSites.h"
#include "rules/places/MoonPlace.h"
#include "services/crew/PlayerId.h"
#include "ui/screen/Screen.h"

#include <string_view>

class VaelWorld;
namespace engine {
class Body;
class Camera;
} // namespace engine

/// The astronaut of the player at this computer: their body on the moon, their eyes, and what they may do.
/// Other code asks it whether the player is free to act. On the player's object of the game scene, together
/// with a `Body` and a `CapsuleCollider`. "Up" points away from the moon's centre.
class VaelWalker final : public Component {
    COMPONENT(VaelWalker);

public:
    using CameraView = WalkerView;

    // The scene sets the world and the camera
    Ref<VaelWorld> world;
    Ref<Camera> viewCamera;
    float eyeOffset = 0.65f; ///< metres from the body's centre up to the eyes

    // What the player may do. Open screens are taken into account.
    bool MayMove() const;  ///< whether the player can walk and steer
    bool MayAct() const;   ///< whether they can change tools, and use keys that need no aim
    bool MayReach() const; ///< whether they can use tools, and things in front of them
    /// Like `MayReach`, for tools that build or place things: it stays true while one of them is in use.
    bool MayAim() const;
    bool SeesDisplay() const { return !HudBlocked(); }
    /// What fills the player's hands, such as a capsule. Its keys come before all others, and no tool can be
    /// used.
    Ref<Interaction> handsFilledBy;

    /// True while a screen or menu takes everything, while travelling, and while the tutorial holds the
    /// player.
    bool UIBlocked() const { return HudBlocked() || Held(); }
    bool MenuBlocked() const { return Screen::TakesAll(); }
    /// Whether a screen or travelling hides the display.
    bool HudBlocked() const { return MenuBlocked() || Travelling(); }
    /// Whether a tool that builds or places things is in use, or air hockey is being played.
    bool Building() const { return Screen::Taken() == Share::Hands; }

    // What the player does
    Posture Doing() const { return posture; }
    bool Held() const { return posture == Posture::Held; }
    void SetHeld(bool on); ///< for the tutorial; only stops a player who is on foot
    bool Mounted() const { return posture == Posture::Driving || Passenger(); } ///< drives or rides along
    bool Passenger() const { return posture == Posture::Passenger; }
    bool Climbing() const { return posture == Posture::Climbing; }
    bool Resting() const { return posture == Posture::Resting; }
    bool Knocked() const { return posture == Posture::Knocked; }
    bool Flying() const { return posture == Posture::Flying; }
    bool Travelling() const { return posture == Posture::Travelling; }
    bool newHire = false;                    ///< whether the player is in this world for the first time
    bool Arrived() const { return arrived; } ///< whether the player has been placed in the world

    // What the player sees
    CameraView View() const { return camera.view; }
    /// Whether the player sees out of their own eyes right now; false while climbing, resting or in a
    /// vehicle.
    bool IsFirstPerson() const {
        return IsFirstPersonView() && !camera.Blending() && !Mounted() && !Climbing() && !Resting();
    }
    /// Whether the player is a passenger and sees out of their own eyes.
    bool SeatedFirstPerson() const { return Passenger() && seat.atEyes && !camera.MapView(); }
    /// Whether the player has chosen to see out of their own eyes, even if their posture shows another view
    /// now. False while a map view or the look editor is open.
    bool IsFirstPersonView() const { return !camera.MapView() && camera.view == CameraView::FirstPerson; }
    bool CameraAtEyes() const { return camera.AtEyes(); }
    bool Survey() const { return camera.survey; }     ///< the camera is high above the player
    bool Overview() const { return camera.overview; } ///< the camera shows the whole moon
    bool CloseUp() const { return camera.closeUp; }   ///< the look editor shows the astronaut from near by

    // Where the player is and how they move
    MoonPlace Where() const; ///< the middle of the player's body, as drawn in this frame
    Vec3 Up() const { return up; }
    /// Along the ground, with a length of 1. A passenger's tilts with the vehicle.
    Vec3 Heading() const { return heading; }
    float LookPitch() const { return camera.pitch; } ///< degrees; positive looks down
    Vec3 MoveDirection() const;                      ///< where the player steers; its length is at most 1
    bool Grounded() const { return motion.grounded; }
    Vec3 CarriedVelocity() const { return motion.carriedVelocity; } ///< m/s, from what the player stands on
    Vec3 OwnVelocity() const;     ///< m/s, without what `CarriedVelocity` adds to it
    bool HandCollectHeld() const; ///< whether the key for scooping by hand is held down and works now

    // The player's gear
    /// The id under which the world keeps the player's tools and upgrades.
    PlayerId UpgradePlayer() const;
    float Gravity() const; ///< m/s²; gravity boots raise it to the Earth's
    bool OwnsGravityBoots() const;
    bool GravityBootsOn() const { return motion.gravityBootsOn; }
    bool SetGravityBoots(bool on); ///< false if they can't be switched on, because the player has none
    bool ToggleGravityBoots() { return SetGravityBoots(!GravityBootsOn()); }
    int JetpackBoosts() const; ///< how many a full jetpack holds
    int BoostsLeft() const { return motion.boostsLeft; }
    bool Thrusting() const { return motion.Thrusting(); }
    void ToggleLamp();

    float equipmentSpeedMultiplier = 1;          ///< factor for walking; worn equipment changes it
    float devSpeedMultiplier = 1, flySpeed = 20; ///< for developers: a factor for walking, and m/s in flight

    Event<> Jumped, Landed, Boosted;
    Event<bool> GravityBootsChanged;

    // Moving and turning the player. A call that moves them to another place returns once the detailed ground
    // there has loaded, unless `refreshDetails` is false.
    void Teleport(DVec3 position, bool refreshDetails = true);
    void Place(DVec3 position, Vec3 facing, float pitch);
    void Face(Vec3 facing, float pitch);
    void LookAt(DVec3 point);
    /// Puts the player on one of the station's sixteen spawn places; false when all are taken.
    bool StandAtStation(const VaelStationSites::Site& site);
    void ReturnToStation();                     ///< to the nearest station
    void SetFlying(bool on, bool throughWalls); ///< for developers

    // Ladders, bunks and seats
    bool CanGrabLadder() const { return ladder.CanGrab() && MayLieDown() && !Climbing(); }
    void StartClimb(const LadderLine& line);
    float ClimbHeight() const { return ladder.height; } ///< metres up the ladder
    /// Puts the player into a pose, such as lying in a bunk. `look` points from them to the camera.
    void Rest(DVec3 position, Quat rotation, Vec3 look);
    void GetUp(); ///< back to where the player was before, on the ground or on the ladder

    // Vehicles. A seat is an object on which the player sits, and which moves with the vehicle.
    void MountVehicle(SceneObject& where); ///< as the driver
    /// Call it again for the same seat when the vehicle's object has been replaced.
    void MountPassenger(SceneObject& where, SceneObject& vehicle);
    /// Puts the middle of the player's body at `position`. `velocity` is in m/s.
    void LeaveVehicle(DVec3 position, Vec3 velocity = Vec3(0));
    Ride* Driven() const { return seat.driven; }
    Ride* Ridden() const; ///< the vehicle in which the player sits, at its wheel or not
    SceneObject* Seat() const { return seat.seat; }

    // Knocked over: until the player stands up, their body follows a ragdoll.
    bool Knock(); ///< false when the player can't be knocked over
    void FollowRagdoll(DVec3 hips);
    void StandUp(DVec3 feet, Vec3 facing);
    void Recover(); ///< the player controls their body again

    // To another station: the player stands there, but can't move until `EndTravel`.
    bool TravelTo(const VaelStationSites::Site& site);
    void EndTravel();

    // Views
    void CycleView();
    void CycleMapView() { camera.CycleMapView(); }   ///< first the survey, then the overview, then neither
    void SwitchMapView() { camera.SwitchMapView(); } ///< between survey and overview
    void CloseMapView() { camera.CloseMapView(); }
    void BeginCloseUp(Vec3 facing) { camera.BeginCloseUp(facing); }
    void EndCloseUp() { camera.EndCloseUp(); }

    void PhysicsStep();
    void Update();
    void LateUpdate();

protected:
    void OnCreated() override;
    void OnStart() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    friend WalkerControls;
    friend WalkerMotion;
    friend WalkerLadder;
    friend WalkerCamera;
    friend WalkerSeat;

    bool Arrive();
    void NotePlace(DVec3 position) const;
    void NoteExit();
    /// Changes the posture. It decides whether physics or code moves the player's body.
    void Become(Posture next);
    bool MayLieDown() const; ///< on foot or on a ladder
    void LeaveLadderAndBed();
    /// Puts the player at `position`, without speed and as if in the air.
    void PutAt(DVec3 position, Vec3 facing);
    /// Turns the player towards `facing`, but only along the ground.
    void TurnTo(Vec3 facing);
    void Turn(Vec2 degrees); ///< to the right, and down
    /// Keeps the player upright as the ground curves under them.
    void FollowGround();
    Vec3 UpAt(DVec3 position) const;
    // The player's directions as drawn in this frame, between two physics steps
    Vec3 DrawnUp() const;
    Vec3 HeadingAcross(Vec3 drawnUp) const;

    Ref<Body> body;
    Vec3 up{0, 1, 0}, heading{0, 0, 1};
    WalkerSteering steering;
    Posture posture = Posture::OnFoot;
    bool arrived = false;
    double nextExit = 0; ///< unscaled time from which `NoteExit` may search again

    // Where `GetUp` puts the player
    bool restedOnLadder = false;
    DVec3 restReturn{0};

    WalkerControls controls{*this};
    WalkerMotion motion{*this};
    WalkerLadder ladder{*this};
    WalkerCamera camera{*this};
    WalkerSeat seat{*this};
};
