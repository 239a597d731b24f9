#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/conveyors/BeltTraffic.h"
#include "rules/conveyors/VaelConveyorPath.h"
#include "services/crew/Machine.h"
#include "services/crew/PlayerId.h"

#include <map>
#include <optional>
#include <unordered_set>
#include <vector>

class VaelWorld;

/// Brings capsules onto the belts on which they lie, hands them to machines and stations, and keeps their
/// records near them. Part of `WorldBelts`.
///
/// A riding capsule is a distance along its way. Its record follows twice a second, and nobody is told:
/// capsules ride alike on all machines of a crew, and now and then the host tells the guests where they are.
class BeltRiding {
public:
    static constexpr float RideHeight = 0.03f; ///< metres of a capsule above the course

    explicit BeltRiding(VaelWorld& world) : world(world) {}

    const BeltTraffic& Traffic() const { return traffic; }
    /// Where a capsule stands on its way; none when it rides nowhere.
    std::optional<VaelConveyorPath::Pose> PoseOf(CapsuleId capsule) const;

    /// A way is new, or something else is at its end now.
    void Connect(BeltWay way);
    /// A way is removed: what rode on it lies there now.
    void Disconnect(BeltWay way);
    /// Capsules that lie here may ride from now on.
    void LookAround(Vec3 place, float metres);
    bool Enter(BeltWay way, CapsuleId capsule);
    /// What carried a capsule is gone: it lies on a belt below, or comes down.
    void LetFall(CapsuleId capsule);

    /// Takes off all that rides on a way, as other ways take its place.
    std::vector<BeltTraffic::Rider> Unload(BeltWay way);
    /// A capsule rides on from there, wherever it lay.
    void GoOn(BeltWay way, CapsuleId capsule, float distance);

    Event<CapsuleId> Changed; ///< it began to ride, or no longer does
    Event<CapsuleId, BeltWay, BeltWay>& Moved() { return traffic.Moved; }

    void Listen();
    void Step();
    void FollowAll(); ///< brings all records to their capsules

private:
    struct Riders;

    void HearChange(CapsuleId capsule);
    void Board();
    void BoardOne(CapsuleId capsule);
    void Lower(CapsuleId capsule);
    bool Feed(const BeltTraffic::Lane& lane, CapsuleId capsule);
    void Follow(CapsuleId capsule, const VaelConveyorPath::Pose& pose);
    void FollowSome();
    bool Near(BeltWay way, PlayerId player, float metres) const;
    Riders NewsFor(Machine guest);
    void Hear(const Riders& told);

    VaelWorld& world;
    BeltTraffic traffic;
    std::vector<CapsuleId> unsettled;           ///< may lie on a belt
    std::vector<CapsuleId> boarding;            ///< the same, whose turn has come: the last one first
    std::unordered_set<CapsuleId> loose;        ///< their belt is gone
    std::unordered_map<CapsuleId, int> missing; ///< for guests: how often the host didn't name them
    double nextBoarding = 0;                    ///< unscaled time
    size_t nextFollowed = 0;                    ///< of the busy lanes
    std::map<Machine, size_t> nextTold;         ///< the same, for each guest
};
