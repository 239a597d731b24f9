#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/crew/PoseTrack.h"
#include "play/robots/drive/RobotMover.h"
#include "rules/records/Ids.h"
#include "world/robots/WorldRobots.h"

#include <map>
#include <vector>

class VaelRobotVacuum;
class VaelWorld;
struct CrewStroke;
struct RobotHome;
struct VaelConveyorSnapshot;
struct VaelDepotSnapshot;

/// Makes a robot for every robot dock near a player. The host's robots work; a guest's follow the host's. On
/// the world's object.
class VaelRobots final : public Component {
    COMPONENT(VaelRobots);

public:
    /// Returns the dock's robot; null while no player is near.
    VaelRobotVacuum* Find(StructureId dock) const;
    void Wake(StructureId dock); ///< if its robot waits, makes it decide now what to do next

    void PhysicsStep();
    void Update();

protected:
    void OnStart() override;

private:
    struct Row {
        Vec3 place; ///< of its dock
        Ref<VaelRobotVacuum> robot;
        Ref<SceneObject> outlines; ///< of the hexes that it cleans
        PoseTrack track{0.25};     ///< for guests: the poses that the host has sent
        float owed = 0;            ///< seconds since its last step
        bool built = false;        ///< whether something was built or removed in its area
    };
    void HearChange(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after);
    void LookAtBelt(const VaelConveyorSnapshot* before, const VaelConveyorSnapshot* after);
    void NoteBuilt(Vec3 place);
    void Hear(const WorldRobots::Pose& pose);
    void Puff(const CrewStroke& strip);
    bool Near(const Row& row, float metres) const;
    bool Make(StructureId dock, Row& row);
    void Drop(StructureId dock, Row& row);
    void Work(StructureId dock, Row& row, float seconds);
    void Follow(Row& row);
    void Survey();
    void ShowOutlines(StructureId dock, Row& row);

    Ref<VaelWorld> world;
    std::map<StructureId, Row> rows;
    std::vector<RobotMover> movers; ///< kept between steps to save allocations
    uint32_t step = 0;
    double nextLook = 0; ///< unscaled time of the next check of which docks need a robot
};
