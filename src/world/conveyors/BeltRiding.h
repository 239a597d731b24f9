#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/conveyors/BeltTraffic.h"
#include "rules/conveyors/VaelConveyorPath.h"
#include "services/crew/Machine.h"
#include "services/crew/PlayerId.h"

#include <map>
#include <optional>
#include <set>
#include <vector>

class VaelWorld;

/// Puts capsules onto the belts on which they lie, hands them over to machines and stations, and updates
/// their records. Part of `WorldBelts`. A `BeltWay` is a belt, or a way through a machine.
///
/// While a capsule rides, only its distance along its way changes. Its record is updated at least every 30
/// frames, and isn't sent: capsules ride alike on all computers of a crew, and the host regularly sends
/// guests where they are.
class BeltRiding {
public:
    static constexpr float RideHeight = 0.03f; ///< metres from the course up to a capsule on it

    explicit BeltRiding(VaelWorld& world) : world(world) {}

    const BeltTraffic& Traffic() const { return traffic; }
    /// Where a riding capsule is now; none if it doesn't ride.
    std::optional<VaelConveyorPath::Pose> PoseOf(CapsuleId capsule) const;

    /// Adds a way, or updates what lies at its end.
    void Connect(BeltWay way);
    /// Removes a way. The capsules on it fall.
    void Disconnect(BeltWay way);
    /// Has the capsules near a place checked soon, since they may lie on a belt now.
    void LookAround(Vec3 place, float metres);
    bool Enter(BeltWay way, CapsuleId capsule);
    /// Puts a capsule onto the belt on which it lies, if any.
    void BoardOne(CapsuleId capsule);

    /// Takes all capsules off a way that is about to go, and returns them.
    std::vector<BeltTraffic::Rider> Unload(BeltWay way);
    /// Puts a capsule onto a way, `distance` metres from its start, wherever the capsule was.
    void GoOn(BeltWay way, CapsuleId capsule, float distance);

    Event<CapsuleId> Changed; ///< a capsule began to ride, or no longer does
    Event<CapsuleId, BeltWay, BeltWay>& Moved() { return traffic.Moved; }

    void Listen();
    void Step();
    void FollowAll(); ///< updates the records of all riding capsules

private:
    struct Riders;

    void HearChange(CapsuleId capsule);
    void Board();
    bool Feed(const BeltTraffic::Lane& lane, CapsuleId capsule);
    void Follow(CapsuleId capsule, const VaelConveyorPath::Pose& pose);
    void FollowSome();
    bool Near(BeltWay way, PlayerId player, float metres) const;
    Riders NewsFor(Machine guest);
    void Hear(const Riders& told);

    VaelWorld& world;
    BeltTraffic traffic;
    std::set<CapsuleId> unsettled; ///< capsules that may lie on a belt
    /// For guests: in how many messages in a row the host has left a capsule out.
    std::unordered_map<CapsuleId, int> missing;
    double nextBoarding = 0; ///< unscaled time
    size_t nextFollowed = 0; ///< counts round the busy lanes, to update their riders' records in turn
    std::map<Machine, size_t> nextTold; ///< index of the busy lane that each guest is sent next
};
