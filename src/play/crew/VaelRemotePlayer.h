#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/crew/CrewPose.h"
#include "play/crew/PoseTrack.h"
#include "play/player/look/VaelAstronautLook.h"

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

class VaelHelmetLamp;
class VaelPlayerVisual;
class VaelWorld;
namespace engine {
class Body;
class CapsuleCollider;
class Collider;
} // namespace engine

/// A crewmate's astronaut in this computer's world. It moves as the crewmate's poses say, has their look and
/// holds their tool. Vehicles and doors notice it by a body that nothing can push.
class VaelRemotePlayer final : public Component {
    COMPONENT(VaelRemotePlayer);

public:
    /// Sets the function that adds an astronaut's model to a crewmate's object, `body`. `content` calls this
    /// at start.
    static void SetModel(VaelPlayerVisual& (*make)(SceneObject& body));

    /// Makes an astronaut that stays invisible until a pose says that the crewmate is in the crew's world.
    static VaelRemotePlayer& Spawn(VaelWorld& world, uint64_t netId);

    /// Gives a name and look to an astronaut that belongs to no member of the crew.
    void Play(std::string as, const VaelAstronautLook& look);

    uint64_t NetId() const { return netId; }
    const std::string& DisplayName() const { return name; }
    /// `sent`: when the crewmate's computer sent the pose, in seconds since any fixed moment.
    void Receive(const CrewPose& pose, double sent);
    double LastHeard() const { return lastHeard; } ///< game time
    bool Resting() const;                          ///< in a bed, in a chair or at air hockey
    bool OnCrewVael() const { return latest.sections >= 0; }
    const CrewPose& Latest() const { return latest; }
    /// The collider by which vehicles and doors notice the crewmate; null once they have gone.
    Collider* Solid() const;
    /// Where the crewmate's name is shown, above them.
    DVec3 NameTag() const;

    void Update();
    void PhysicsStep();

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    void ShowLook();
    bool MayDrive(StorageId vehicle) const;
    bool SitInVehicle();

    uint64_t netId = 0;
    std::string name;
    std::optional<VaelAstronautLook> ownLook; ///< set by `Play`
    Ref<VaelWorld> world;
    Ref<VaelPlayerVisual> visual;
    Ref<VaelHelmetLamp> lamp;
    Ref<Body> body;
    Ref<SceneObject> seat; ///< follows the seat in which the crewmate is a passenger
    Ref<SceneObject> head;
    CrewPose latest;
    PoseTrack track;
    double lastHeard = 0;
};
