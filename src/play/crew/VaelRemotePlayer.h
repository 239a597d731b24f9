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

/// A crewmate's astronaut in this machine's world: goes where their poses say, wears their look and holds
/// their tool. Vehicles and doors notice them by a body that nothing pushes.
class VaelRemotePlayer final : public Component {
    COMPONENT(VaelRemotePlayer);

public:
    /// Sets the function that makes an astronaut, on an object in the middle of their body; `content` gives
    /// it at start.
    static void SetModel(VaelPlayerVisual& (*make)(SceneObject& body));

    /// Unseen until the crewmate's first pose.
    static VaelRemotePlayer& Spawn(VaelWorld& world, uint64_t netId);

    /// Gives the crewmate this name and look, whatever the crew's list says.
    void Play(std::string as, const VaelAstronautLook& look);

    uint64_t NetId() const { return netId; }
    const std::string& DisplayName() const { return name; }
    /// `sent` in seconds of the clock of the crewmate's machine.
    void Receive(const CrewPose& pose, double sent);
    double LastHeard() const { return lastHeard; } ///< game time
    bool Resting() const;                          ///< in a bed or a chair
    bool OnCrewVael() const { return latest.sections >= 0; }
    const CrewPose& Latest() const { return latest; }
    Collider* Solid() const; ///< by which others notice them; none for one who has gone
    /// Where the crewmate's name stands: over their helmet.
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
    std::optional<VaelAstronautLook> ownLook; ///< of one who is in no crew
    Ref<VaelWorld> world;
    Ref<VaelPlayerVisual> visual;
    Ref<VaelHelmetLamp> lamp;
    Ref<Body> body;
    Ref<SceneObject> seat; ///< of a passenger, where it is now
    Ref<SceneObject> head;
    CrewPose latest;
    PoseTrack track;
    double lastHeard = 0;
};
