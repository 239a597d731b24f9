#pragma once
#include "Game.h"
#include "capsules/stations/VaelStationSites.h"
#include "engine/core/Event.h"
#include "engine/scene/SceneObject.h"

#include <memory>
#include <string_view>

class VaelWorld;
namespace engine {
class Body;
class Camera;
class CapsuleCollider;
class MeshRenderer;
} // namespace engine

/// The astronaut of the player at this machine: his body on the moon, his eyes, and what he may do. Everybody
/// asks him whether the player is free to act; screens that take the player's input set `SetUIBlocked`. On
/// the player's object of the game scene, together with a `Body` and a `CapsuleCollider`. "Up" points away
/// from the moon's centre.
class VaelWalker final : public Component {
    COMPONENT(VaelWalker);

public:
    /// Saved with the player's place.
    enum class CameraView : int32_t { FirstPerson = 0, ThirdPersonBack = 1, ThirdPersonFront = 2 };

    VaelWalker();
    ~VaelWalker() override;

    // Given by the scene
    Ref<VaelWorld> world;
    Ref<Camera> viewCamera;
    float eyeOffset = 0.65f; ///< metres of the eyes above the body's centre

    // Whether the player may act
    /// Something holds the player: a screen, the tutorial, a travel, the pause menu.
    bool UIBlocked() const;
    /// For the screen that takes the player's input, from its opening to its closing.
    void SetUIBlocked(bool on) { uiBlocked = on; }
    bool MenuBlocked() const;          ///< a screen or the pause menu has the input
    bool HudBlocked() const;           ///< nothing of the HUD is to be seen
    bool Held() const { return held; } ///< stands still for the tutorial, and may look round
    void SetHeld(bool on) { held = on; }
    bool Building() const { return building; } ///< a tool that builds or places is in use
    void SetBuilding(bool on) { building = on; }

    // What he does. None of these: he is on foot.
    bool Mounted() const { return false; } ///< sits in a vehicle, as driver or passenger
    bool Passenger() const { return false; }
    bool Climbing() const { return climbing; }
    bool Resting() const { return resting; }       ///< in a bunk or a seat
    bool Knocked() const { return knocked; }       ///< flat on the ground
    bool Flying() const { return flying; }         ///< for developers
    bool Travelling() const { return travelling; } ///< between stations
    bool NewHire() const { return newHire; }       ///< came into this world for the first time

    // What he sees
    CameraView View() const { return cameraView; }
    bool IsFirstPerson() const;     ///< on foot and looking out of his eyes now
    bool IsFirstPersonView() const; ///< the view he has chosen, whatever he does
    bool SeatedFirstPerson() const { return false; }
    bool CameraAtEyes() const;
    bool Survey() const { return survey; }     ///< from high above
    bool Overview() const { return overview; } ///< the whole moon
    bool CloseUp() const { return closeUp; }   ///< for the look editor

    // Where he is and how he moves
    Vec3 Up() const { return up; }
    Vec3 Heading() const { return heading; }  ///< along the ground, at length 1
    float LookPitch() const { return pitch; } ///< degrees; positive looks down
    Vec3 MoveDirection() const;               ///< where the player steers, at most 1 long
    bool Grounded() const { return grounded; }
    Vec3 CarriedVelocity() const { return carriedVelocity; } ///< of the belt or robot under his feet
    Vec3 OwnVelocity() const;                                ///< without what carries him
    float ClimbHeight() const { return climbHeight; }        ///< metres up the ladder
    bool CanGrabLadder() const;
    bool HandCollectHeld() const; ///< the player scoops dust by hand

    // His gear
    /// The id under which the world keeps his money, tools and upgrades.
    std::string_view UpgradePlayer() const;
    float Gravity() const; ///< m/s²; the boots make it the Earth's
    bool OwnsGravityBoots() const;
    bool GravityBootsOn() const { return gravityBootsOn; }
    /// False when he doesn't own them.
    bool SetGravityBoots(bool on);
    bool ToggleGravityBoots() { return SetGravityBoots(!gravityBootsOn); }
    int JetpackBoosts() const; ///< between two landings
    int BoostsLeft() const { return boostsLeft; }
    bool Thrusting() const;
    void ToggleLamp();
    float equipmentSpeedMultiplier = 1;          ///< of walking, by what he carries
    float devSpeedMultiplier = 1, flySpeed = 20; ///< for developers; m/s

    Event<> Jumped, Landed, Boosted;
    Event<bool> GravityBootsChanged;

    // Being put somewhere. All end a climb, a rest and the map views.
    /// The ground in detail is there when it returns, if `refreshDetails`.
    void Teleport(DVec3 position, bool refreshDetails = true);
    void Place(DVec3 position, Vec3 facing, float pitch);
    void Face(Vec3 facing, float pitch);
    /// At one of a station's sixteen spawn places; false when all are taken.
    bool StandAtStation(const VaelStationSites::Site& site);
    void ReturnToDepot(); ///< to the nearest station
    void SetFlying(bool on, bool throughWalls);

    // Views
    void CycleView();
    void CycleMapView();  ///< none, survey, overview, none
    void SwitchMapView(); ///< between survey and overview
    void CloseMapView();
    void BeginCloseUp(Vec3 facing);
    void EndCloseUp();

    void PhysicsStep();
    void Update();
    void LateUpdate();

protected:
    void OnCreated() override;
    void OnStart() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    Ref<Body> body;
    Vec3 up{0, 1, 0}, heading{0, 0, 1}, carriedVelocity{0};
    float pitch = 0, climbHeight = 0;
    int boostsLeft = 0;
    CameraView cameraView = CameraView::FirstPerson;
    bool uiBlocked = false, held = false, building = false, climbing = false, resting = false,
         knocked = false, flying = false, travelling = false, newHire = false;
    bool survey = false, overview = false, closeUp = false, grounded = false, gravityBootsOn = false;
};
