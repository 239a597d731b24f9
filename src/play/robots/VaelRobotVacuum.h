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

/// A cleaning robot: its body and its moving parts. `VaelRobots` makes and moves it; its `RobotWork` decides
/// what it does next. On its model's root; metres and seconds unless stated otherwise.
class VaelRobotVacuum final : public Carrier {
    COMPONENT(VaelRobotVacuum, Carrier);

public:
    VaelRobotVacuum();
    ~VaelRobotVacuum() override;

    // The model can set these
    float halfLength = 0.65f, halfWidth = 0.65f;
    float cleaningSpeed = 0.9f, travelSpeed = 1.35f, acceleration = 1.2f;
    float turnRate = 150; ///< degrees per second
    float cleaningWidth = 1.3f, cleaningDepth = 0.5f;
    /// The middle of its strokes is this far ahead of the robot's. The strokes of small robots reach as far
    /// as the bumper.
    float cleaningOffset = 0.4f;
    float laneOverrun = 0.5f, laneEdgeRun = 0.3f;
    float bodyHeight = 0.3f, wheelRadius = 0.098f, brushRpm = 120;
    float dustModelledFraction = 0.7f;
    bool immovable = false; ///< of all that moves, only other immovable robots push it aside
    /// The height at which players stand on it, 0 for its top; and the size of its raised middle, as a share
    /// of its outline's.
    float deckHeight = 0, domeShare = 0;
    /// The height of the raised middle's underside if players can step in below it, else 0.
    float underside = 0;

    std::vector<Ref<SceneObject>> wheels, brushes;
    std::vector<float> brushDirections; ///< of each brush: 1 is clockwise from above, −1 the other way
    Ref<SceneObject> dustFill;          ///< the dust in its bin; the origin is at the bottom
    std::vector<Vec2> footprint;        ///< its outline, metres across and ahead; empty: an ellipse

    /// Makes it the robot of a dock, and puts it there.
    void Setup(VaelWorld& world, const RobotHome& home);
    StructureId Dock() const { return dock; }
    const RobotHome& Home() const { return *home; }
    /// Decides what the robot does; null on guests' computers, where it follows the host's.
    RobotWork* Work() const { return work.get(); }
    void TakeUpWork();
    /// Makes a map of its area, on which no dust is surveyed yet.
    std::unique_ptr<VaelRobotDustMap> MakeMap() const;

    float Radius() const { return std::max(halfLength, halfWidth); }
    float Deck() const { return deckHeight > 0.05f ? std::min(deckHeight, bodyHeight) : bodyHeight; }
    const Collider* Solid() const { return solid; }

    /// Begins to move the robot to a pose, which it reaches after `seconds`.
    void Move(DVec3 position, Quat rotation, float seconds);
    void Glide(); ///< continues what `Move` began; call this in every physics step
    /// Puts the robot somewhere. A player who stands there is lifted on top of it.
    void Place(DVec3 position, Quat rotation);
    Vec3 VelocityAt(Vec3 point) const override;

    bool cleaning = false;                    ///< whether its brushes turn, or its pads swing
    void PlayDocked();                        ///< plays the sound of locking into the dock
    void Puff(const CrewStroke& strip) const; ///< shows dust flying up where it has cleaned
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

    // The movement that `Move` began
    DVec3 from{0}, to{0};
    Quat turnFrom{1, 0, 0, 0}, turnTo{1, 0, 0, 0};
    float waySeconds = 0, driven = 0;

    DVec3 shownAt{0}; ///< where it was in the last frame
    float brushSpin = 0, shownFill = -1;
    std::vector<float> brushAngles;
    std::vector<DVec3> wheelPlaces;
};
