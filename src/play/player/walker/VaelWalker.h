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

/// The astronaut of the player at this machine: their body on the moon, their eyes, and what they may do.
/// The astronaut of the player at this machine: their body on the moon, their eyes, and what they may do. All
/// other code asks it whether the player is free to act. On the player's object of the game scene, together
/// with a `Body` and a `CapsuleCollider`. "Up" points away from the moon's centre.
class VaelWalker final : public Component {
    COMPONENT(VaelWalker);

public:
    using CameraView = WalkerView;

    // Given by the scene
    Ref<VaelWorld> world;
    Ref<Camera> viewCamera;
    float eyeOffset = 0.65f; ///< metres from the body's centre up to the eyes

    // What the player may do. Open screens are taken into account.
    bool MayMove() const;  ///< steps, steering
    bool MayAct() const;   ///< slots, keys without aim
    bool MayReach() const; ///< tools, things in front of the player
    /// For tools that build and place, which keep the player's hands from all others.
    bool MayAim() const;
    bool SeesDisplay() const { return !HudBlocked(); }
    /// What the player carries in both hands, such as a capsule: its keys come first, and no tool can be
    /// used.
    Ref<Interaction> handsFilledBy;

    /// Something holds the player: a screen, the tutorial, travelling, the pause menu.
    bool UIBlocked() const { return HudBlocked() || Held(); }
    bool MenuBlocked() const { return Screen::TakesAll(); }
    bool HudBlocked() const { return MenuBlocked() || Travelling(); } ///< the HUD is hidden
    bool Building() const { return Screen::Taken() == Share::Hands; } ///< they build or place something

    // What the player does
    Posture Doing() const { return posture; }
    bool Held() const { return posture == Posture::Held; }
    void SetHeld(bool on); ///< by the tutorial; only while the player is on foot
    bool Mounted() const { return posture == Posture::Driving || Passenger(); } ///< sits in a vehicle
    bool Passenger() const { return posture == Posture::Passenger; }
    bool Climbing() const { return posture == Posture::Climbing; }
    bool Resting() const { return posture == Posture::Resting; }
    bool Knocked() const { return posture == Posture::Knocked; }
    bool Flying() const { return posture == Posture::Flying; }
    bool Travelling() const { return posture == Posture::Travelling; }
    bool newHire = false;                    ///< came into this world for the first time
    bool Arrived() const { return arrived; } ///< the player has a place in the world

    // What the player sees
    CameraView View() const { return camera.view; }
    /// On foot, and looking out of the player's eyes now.
    bool IsFirstPerson() const {
        return IsFirstPersonView() && !camera.Blending() && !Mounted() && !Climbing() && !Resting();
    }
    /// A passenger who looks out of their eyes.
    bool SeatedFirstPerson() const { return Passenger() && seat.atEyes && !camera.MapView(); }
    /// The view the player has chosen, whatever they do.
    bool IsFirstPersonView() const { return !camera.MapView() && camera.view == CameraView::FirstPerson; }
    bool CameraAtEyes() const { return camera.AtEyes(); }
    bool Survey() const { return camera.survey; }     ///< from high above
    bool Overview() const { return camera.overview; } ///< the whole moon
    bool CloseUp() const { return camera.closeUp; }   ///< for the look editor

    // Where the player is and how they move
    MoonPlace Where() const; ///< of the middle of the player's body, as they are drawn
    Vec3 Up() const { return up; }
    Vec3 Heading() const { return heading; }         ///< along the ground, at length 1
    float LookPitch() const { return camera.pitch; } ///< degrees; positive looks down
    Vec3 MoveDirection() const;                      ///< where the player steers, at most 1 long
    bool Grounded() const { return motion.grounded; }
    Vec3 CarriedVelocity() const { return motion.carriedVelocity; } ///< of the belt or robot under their feet
    Vec3 OwnVelocity() const;                                       ///< without what carries the player
    bool HandCollectHeld() const;                                   ///< the player scoops dust by hand

    // The player's gear
    /// The id under which the world keeps the player's money, tools and upgrades.
    PlayerId UpgradePlayer() const;
    float Gravity() const; ///< m/s²; the boots make it the Earth's
    bool OwnsGravityBoots() const;
    bool GravityBootsOn() const { return motion.gravityBootsOn; }
    bool SetGravityBoots(bool on); ///< false when the player doesn't own them
    bool ToggleGravityBoots() { return SetGravityBoots(!GravityBootsOn()); }
    int JetpackBoosts() const; ///< between two landings
    int BoostsLeft() const { return motion.boostsLeft; }
    bool Thrusting() const { return motion.Thrusting(); }
    void ToggleLamp();

    float equipmentSpeedMultiplier = 1;          ///< of walking, by what the player carries
    float devSpeedMultiplier = 1, flySpeed = 20; ///< for developers; m/s

    Event<> Jumped, Landed, Boosted;
    Event<bool> GravityBootsChanged;

    // Moving the player elsewhere. The detailed ground is there when these return, unless told otherwise.
    void Teleport(DVec3 position, bool refreshDetails = true);
    void Place(DVec3 position, Vec3 facing, float pitch);
    void Face(Vec3 facing, float pitch);
    void LookAt(DVec3 point);
    /// At one of a station's sixteen spawn places; false when all are taken.
    bool StandAtStation(const VaelStationSites::Site& site);
    void ReturnToStation();                     ///< to the nearest station
    void SetFlying(bool on, bool throughWalls); ///< for developers

    // Ladders, bunks and seats
    bool CanGrabLadder() const { return ladder.CanGrab() && MayLieDown() && !Climbing(); }
    void StartClimb(const LadderLine& line);
    float ClimbHeight() const { return ladder.height; } ///< metres up the ladder
    /// Lies or sits down in a pose, and looks about.
    void Rest(DVec3 position, Quat rotation, Vec3 look);
    void GetUp(); ///< where the player lay down, on the ground or on the ladder

    // Vehicles. A seat is an object on which the player sits, and which moves with the vehicle.
    void MountVehicle(SceneObject& where); ///< as the driver
    /// Called again for the same seat when the vehicle gets another view.
    void MountPassenger(SceneObject& where, SceneObject& vehicle);
    /// Puts the player's middle there, moving at that velocity.
    void LeaveVehicle(DVec3 position, Vec3 velocity = Vec3(0));
    Ride* Driven() const { return seat.driven; }
    Ride* Ridden() const; ///< the vehicle in which the player sits, at its wheel or not
    SceneObject* Seat() const { return seat.seat; }

    // Knocked over: the player's body is somewhere in the heap until they stand up
    bool Knock(); ///< false when the player can't be knocked over
    void FollowRagdoll(DVec3 hips);
    void StandUp(DVec3 feet, Vec3 facing);
    void Recover(); ///< the player controls their body again

    // To another station: the player waits there, unseen, until the ground has loaded
    bool TravelTo(const VaelStationSites::Site& site);
    void EndTravel();

    // Views
    void CycleView();
    void CycleMapView() { camera.CycleMapView(); }   ///< none, survey, overview, none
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
    /// Ends what the player's body was doing, and hands it over to physics or takes it back.
    void Become(Posture next);
    bool MayLieDown() const; ///< on foot or on a ladder
    void LeaveLadderAndBed();
    /// Puts the player there, at rest and not yet on any ground.
    void PutAt(DVec3 position, Vec3 facing);
    /// Turns the player to face this way along the ground, never towards the sky.
    void TurnTo(Vec3 facing);
    void Turn(Vec2 degrees); ///< to the right, and down
    /// Keeps the player upright as the ground curves under them.
    void FollowGround();
    Vec3 UpAt(DVec3 position) const;
    // As the player is drawn in this frame, between two physics steps
    Vec3 DrawnUp() const;
    Vec3 HeadingAcross(Vec3 drawnUp) const;

    Ref<Body> body;
    Vec3 up{0, 1, 0}, heading{0, 0, 1};
    WalkerSteering steering;
    Posture posture = Posture::OnFoot;
    bool arrived = false;
    double nextExit = 0; ///< unscaled time

    // For when the player gets up
    bool restedOnLadder = false;
    DVec3 restReturn{0};

    WalkerControls controls{*this};
    WalkerMotion motion{*this};
    WalkerLadder ladder{*this};
    WalkerCamera camera{*this};
    WalkerSeat seat{*this};
};
