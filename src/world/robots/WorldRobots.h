#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/maths/Vector.h"
#include "rules/records/Ids.h"
#include "rules/robots/RobotStatus.h"
#include "services/crew/PlayerId.h"
#include "services/text/Answer.h"
#include "world/Topic.h"

#include <map>
#include <set>
#include <unordered_map>
#include <vector>

class VaelWorld;
struct VaelDepotSnapshot;

/// Cleaning robots and their docks: which are switched on, what they hold, and what they are doing. In a
/// crew, only the host's computer simulates robots, and guests receive their poses and states. Owned by the
/// world; main thread only.
class WorldRobots : public Topic {
public:
    explicit WorldRobots(VaelWorld& world) : world(world) {}

    // Docks
    bool IsRobotDock(StructureId id) const;
    std::vector<StructureId> RobotDocksOf(PlayerId owner) const; ///< sorted by id
    /// The hexes that the dock's robot cleans or, if it roams, those on its first map; the dock's own comes
    /// first. Empty if there is no such dock, or while the world has no regions.
    std::vector<int> AreaOf(StructureId dock) const;
    std::vector<int> HexCellsAround(int hex, int rings) const;
    bool RobotDockHasOutfeed(StructureId dock) const;
    /// Metres from the ground up to a point, by the detailed mesh that is shown near players. Remembers the
    /// answers: robots ask for all belts and structures round them again whenever something is built there.
    float AboveGround(Vec3 point) const;

    bool RobotOn(StructureId dock) const { return !off.contains(dock); }
    /// Switches a robot on or off, which only its owner may.
    Answer SetRobotOn(PlayerId player, StructureId dock, bool on);

    // What robots are doing
    struct Pose {
        StructureId id; ///< of its dock
        Vec3 position;  ///< from the world's centre
        Quat rotation;
        float speed = 0; ///< m/s; negative while it backs into its dock
        bool cleaning = false;
        double at = 0; ///< when the robot had this pose, in seconds of the host's game time
        template <class V> void Visit(V& v);
        template <class V> void VisitMoving(V& v) { v(at); }
    };
    struct Robot {
        RobotStatus status;
        Pose pose;
    };
    /// The robots by their docks. The host has only those near players, as no others are simulated; a guest
    /// has those that the host has sent.
    const std::map<StructureId, Robot>& All() const { return robots; }
    const Robot* Find(StructureId dock) const;
    void Note(const Robot& robot); ///< for the host: stores a robot's present state
    void Forget(StructureId dock) { robots.erase(dock); }
    /// Raised for a guest when a robot's pose arrives.
    Event<const Pose&> Moved;

    // Called by the world
    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct Switch;
    struct SwitchedOff;
    struct Poses;
    struct Statuses;

    Answer Do(PlayerId player, const Switch& deed);
    void HearChange(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after);
    void Register(const VaelDepotSnapshot& dock);
    void Hear(const RobotStatus& told);

    VaelWorld& world;
    std::set<StructureId> off; ///< docks whose robot is switched off
    std::map<StructureId, Robot> robots;
    struct PointHash {
        size_t operator()(Vec3 point) const;
    };
    mutable std::unordered_map<Vec3, float, PointHash> heights; ///< what `AboveGround` has answered
};
