#pragma once
#include "engine/core/Event.h"
#include "play/player/body/VaelAstronautRagdoll.h"
#include "rules/records/StorageId.h"

#include <optional>
#include <string_view>

class VaelPlayerVisual;
class VaelWalker;

/// An astronaut who is run over tumbles as a heap of limbs, lies until they have come to rest, gets up where
/// they lie and stays dazed for a while. On the player of this machine and on each crewmate. Each machine
/// knocks only its own player; crewmates fall here when they report it.
class VaelRunOver final : public Component {
    COMPONENT(VaelRunOver);

public:
    /// The `VaelRunOver` of an astronaut, added when it is missing.
    static VaelRunOver& Of(SceneObject& astronaut) { return astronaut.GetOrAdd<VaelRunOver>(); }
    static bool IsFlat(const SceneObject& astronaut);
    /// The speed at which a vehicle throws the player.
    static Vec3 Launch(Vec3 up, Vec3 vehicleVelocity, DVec3 vehicle, DVec3 astronaut);

    /// Knocks the player over. `by` names what hit them, for the notice, such as "your own rover". False when
    /// they can't fall now.
    bool Knock(std::string_view by, Vec3 launch);
    /// A crewmate whom this machine's vehicle has hit falls at once, before their own machine reports it.
    void Predict(Vec3 launch);

    bool Flat() const;   ///< lies, or is about to
    bool JustUp() const; ///< can't fall again yet
    bool Down() const { return down; }
    DVec3 BodyAt() const; ///< where the player's hips are
    Vec3 BodyVelocity() const;

    StorageId left; ///< the vehicle that they sit in, or have left and are still beside

    // For crewmates: what they report
    bool crewmate = false, reportedFlat = false;
    bool simulated = false; ///< nobody reports where this one falls, so it ends here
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
    void PlaceView();
    void DrawStars() const;
    void MakeRoomForWalker();
    float Since(double time) const;

    // Whose fall it is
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

    /// The player's eyes ride on their head.
    struct {
        Vec3 eye{0}; // in the head's space
        Quat turn{1, 0, 0, 0};
        DVec3 at{0};
        Quat shown{1, 0, 0, 0};
        bool known = false;
    } view;

    std::vector<Ref<Collider>> clearing,
        passing; ///< vehicles' colliders: those that the player's limbs don't feel, and those that their
                 ///< standing body doesn't
};
