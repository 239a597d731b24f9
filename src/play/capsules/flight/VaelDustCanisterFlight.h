#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/physics/Touch.h"
#include "engine/scene/Component.h"
#include "rules/records/Ids.h"
#include "services/crew/PlayerId.h"

class VaelDustCanisterView;
class VaelWorld;
namespace engine {
class Body;
} // namespace engine

/// The flight of a capsule that this computer's player threw, that their vehicle has hit, or that leaned on
/// one which was taken. It falls, bounces and rolls until it rests; then the world's record gets its place.
/// Crewmates are sent the same path. Ends with its object as soon as the capsule no longer flies, for
/// whatever reason. On a model with a `VaelDustCanisterView`.
class VaelDustCanisterFlight final : public Component {
    COMPONENT(VaelDustCanisterFlight);

public:
    /// Lets a capsule fly off from a pose, shown by a new object. False, and nothing happens, if that can't
    /// be.
    static bool Throw(VaelWorld& world, PlayerId player, CapsuleId id, DVec3 position, Quat rotation,
                      Vec3 velocity, Vec3 spin);
    /// Starts at the object's current place. False, and nothing happens, if somebody else holds the
    /// capsule.
    bool Launch(VaelWorld& world, PlayerId player, CapsuleId id, Vec3 velocity, Vec3 spin);

    void PhysicsStep();
    void Update();

protected:
    void OnDisabled() override;

private:
    void Feel(const Touch& touch);
    void Thud(float speed) const;
    bool LiftOut();
    void TellCrew();
    bool Rests() const;

    Ref<VaelWorld> world;
    Ref<VaelDustCanisterView> view;
    Ref<Body> body;
    PlayerId thrower;
    CapsuleId id;
    bool touching = false, touched = false; ///< touches something now; did since the last physics step
    bool unsteady = false, pushed = false;  ///< the same for things that are moving
    float fallSpeed = 0;                    ///< speed in the previous physics step, m/s
    float elapsed = 0, resting = 0;         ///< seconds
    double toldAt = -1;                     ///< real time of the last message to the crew
    Vec3 toldVelocity{0};
};
