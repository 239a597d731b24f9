#pragma once
#include "Game.h"
#include "engine/physics/Collider.h"
#include "engine/scene/SceneObject.h"
#include "play/player/walker/Carrier.h"
#include "rules/records/Ids.h"

#include <memory>

class RobotWork;
class VaelRobotDustMap;
class VaelWorld;
struct CrewStroke;
struct RobotHome;
namespace engine {
class AudioSource;
class Body;
} // namespace engine

/// A robot that cleans by itself: its body and what moves on it. `VaelRobots` makes and moves it; its
/// `RobotWork` decides what it does next. On its model's root; metres and seconds unless stated otherwise.
class VaelRobotVacuum final : public Carrier {
    COMPONENT(VaelRobotVacuum, Carrier);

public:
    VaelRobotVacuum();
    ~VaelRobotVacuum() override;

    // The model sets these
    float halfLength = 0.65f, halfWidth = 0.65f;
    float cleaningSpeed = 0.9f, travelSpeed = 1.35f, acceleration = 1.2f;
    float turnRate = 150; ///< degrees a second
    float cleaningWidth = 1.3f, cleaningDepth = 0.5f;
    float cleaningOffset = 0.4f; ///< of the stroke's middle: it reaches as far ahead as the bumper
    float laneOverrun = 0.5f, laneEdgeRun = 0.3f;
    float bodyHeight = 0.3f, wheelRadius = 0.098f, brushRpm = 120;
    float dustModelledFraction = 0.7f;
    bool immovable = false;              ///< only other immovable robots push it aside
    float deckHeight = 0, domeShare = 0; ///< where players stand on it; the size of its raised middle
    float underside = 0;                 ///< of its raised middle, where they can step in below it; else 0

    std::vector<Ref<SceneObject>> wheels, brushes;
    std::vector<float> brushDirections; ///< 1 or −1
    Ref<SceneObject> dustFill;          ///< its origin is at its bottom
    std::vector<Vec2> footprint;        ///< across and ahead; empty: an ellipse

    /// Becomes the robot of a dock and stands in it.
    void Setup(VaelWorld& world, const RobotHome& home);
    StructureId Dock() const { return dock; }
    const RobotHome& Home() const { return *home; }
    /// The robot's work; none on a guest's machine, where it goes where the host says.
    RobotWork* Work() const { return work.get(); }
    void TakeUpWork();
    /// A picture of the dust in its area, not surveyed yet.
    std::unique_ptr<VaelRobotDustMap> MakeMap() const;

    float Radius() const { return std::max(halfLength, halfWidth); }
    float Deck() const { return deckHeight > 0.05f ? std::min(deckHeight, bodyHeight) : bodyHeight; }
    const Collider* Solid() const { return solid; }

    /// Drives the robot to a pose within `seconds`, from now on.
    void Move(DVec3 position, Quat rotation, float seconds);
    void Glide(); ///< its part of that in each physics step
    /// Puts the robot somewhere, and lets out a player whom it would shut in.
    void Place(DVec3 position, Quat rotation);
    Vec3 VelocityAt(Vec3 point) const override;

    bool cleaning = false;                    ///< its brushes turn
    void PlayDocked();                        ///< it has locked into its dock
    void Puff(const CrewStroke& strip) const; ///< it has taken dust there
    void Update();

private:
    void BuildBody();
    void TurnWheels();
    void Hum(float speed);

    Ref<VaelWorld> world;
    StructureId dock;
    std::unique_ptr<RobotHome> home;
    std::unique_ptr<RobotWork> work;
    Ref<Body> body;
    Ref<Collider> solid;
    Ref<AudioSource> hum;

    // Its way to where it has been told to go
    DVec3 from{0}, to{0};
    Quat turnFrom{1, 0, 0, 0}, turnTo{1, 0, 0, 0};
    float waySeconds = 0, driven = 0;

    DVec3 shownAt{0}; ///< at the last frame
    float brushSpin = 0, shownFill = -1;
    std::vector<float> brushAngles;
    std::vector<DVec3> wheelPlaces;
};
