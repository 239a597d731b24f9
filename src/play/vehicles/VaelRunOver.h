#pragma once
#include "engine/core/Event.h"
#include "play/player/body/VaelAstronautRagdoll.h"
#include "rules/records/StorageId.h"

#include <optional>
#include <string_view>

class VaelPlayerVisual;
class VaelWalker;

/// Makes an astronaut who is run over tumble like a rag doll, get up again, and stay dazed for a while. On
/// this computer's player and on each crewmate. Each computer knocks over only its own player. Crewmates fall
/// here when their computers report it, or at once if this computer's vehicle hits them.
class VaelRunOver final : public Component {
    COMPONENT(VaelRunOver);

public:
    /// The `VaelRunOver` of an astronaut, added when it is missing.
    static VaelRunOver& Of(SceneObject& astronaut) { return astronaut.GetOrAdd<VaelRunOver>(); }
    static bool IsFlat(const SceneObject& astronaut);
    /// Returns the velocity with which a vehicle throws an astronaut.
    static Vec3 Launch(Vec3 up, Vec3 vehicleVelocity, DVec3 vehicle, DVec3 astronaut);

    /// Knocks the player over. `by` names what hit them, for the notice, such as "your own rover". False when
    /// they can't fall now.
    bool Knock(std::string_view by, Vec3 launch);
    /// Makes a crewmate whom this computer's vehicle has hit fall at once, before their own computer reports
    /// it.
    void Predict(Vec3 launch);

    bool Flat() const;   ///< lies on the ground, or is falling
    bool JustUp() const; ///< began to get up a moment ago, and can't be knocked over again yet
    bool Down() const { return down; }
    DVec3 BodyAt() const; ///< the player's hips while they are down, otherwise the middle of their body
    Vec3 BodyVelocity() const;

    StorageId left; ///< the vehicle that they sit in, or have left and are still beside

    // For crewmates. Their computers report the values that begin with `reported`
    bool crewmate = false, reportedFlat = false;
    bool simulated = false; ///< a test player: this computer decides how long their fall lasts
    Vec3 reportedVelocity{0};

    void PhysicsStep();
    void Update();
    void LateUpdate();

private:
    void OnDisabled() override;

    bool GoDown(Vec3 velocity);
    void RememberView();
    void ClearVehicles(DVec3 from);
    void LetVehiclesHit(bool all);
    void WatchCrewmate();
    bool Settled() const;
    DVec3 Feet(DVec3 near) const;
    void GetUp(DVec3 feet, Vec3 facing);
    void EndAtOnce();
    void Reattach();
    void ShowEyes(int style);
    void BlendUp();
    void FinishGettingUp();
    DVec3 AboveGround(DVec3 eyes) const;
    void PlaceView();
    void DrawStars() const;
    void MakeRoomForWalker();
    float Since(double time) const;

    // The astronaut
    bool SetUp();
    Ref<VaelWalker> walker; ///< none for a crewmate
    Ref<VaelPlayerVisual> visual;
    Ref<SceneObject> model;
    std::optional<VaelAstronautRagdoll> ragdoll;

    bool knocked = false, down = false, gettingUp = false;
    // Game times
    double downSince = -99, landedAt = -99, upSince = -99, predictedUntil = -99, crewUpSince = -99,
           nextThud = 0;
    float stillFor = 0;
    Vec3 predictedLaunch{0};
    int shownEyes = -1;

    /// How the player's bones lay when they began to get up.
    struct Bone {
        Ref<SceneObject> object;
        Quat lying;
    };
    std::vector<Bone> skeleton; // hips first
    DVec3 lyingHips{0};
    Quat lyingTurn{1, 0, 0, 0};

    /// Lets the player's view follow their head while they fall.
    struct {
        Vec3 eye{0}; // in the head's space
        Quat turn{1, 0, 0, 0};
        DVec3 at{0};
        Quat shown{1, 0, 0, 0};
        bool known = false;
    } view;

    /// Vehicles' colliders: those that pass through the player's limbs, and those that pass through their
    /// standing body.
    std::vector<Ref<Collider>> clearing, passing;
};
