#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/maths/Rotation.h"
#include "rules/records/Ids.h"
#include "rules/robots/LaunchFlight.h"
#include "services/crew/PlayerId.h"
#include "world/Topic.h"

#include <map>
#include <optional>
#include <vector>

class VaelWorld;
struct VaelDepotSnapshot;
struct VaelLooseDustSnapshot;

/// Capsule catchers, and what the big sweeper shoots at them: when it arrives, and what becomes of its dust.
/// Times are game time, points relative to the world's centre. Owned by the world; main thread only.
class WorldCatchers : public Topic {
public:
    static constexpr double Spacing = 9;       ///< seconds between two arrivals at one catcher
    static constexpr double FullKg = 60;       ///< in all its shares; then its belt is backed up
    static constexpr double ShareKg = 240;     ///< that one player's share holds
    static constexpr double ShotKg = 20;       ///< the most that one shot carries
    static constexpr double PrepareTime = 2.2; ///< seconds between its doors' opening and a shot

    explicit WorldCatchers(VaelWorld& world) : world(world) {}

    // Catchers
    struct Point {
        Vec3 position, up;
    };
    bool IsCatcher(StructureId id) const;
    std::optional<Point> CatcherMouth(StructureId catcher) const; ///< where shots aim
    std::optional<Point> CatcherSeat(StructureId catcher) const;  ///< where they come to rest
    /// The nearest that isn't full; none when there is none.
    StructureId FindCatcher(Vec3 from) const;
    /// Whether there are any, and the belts of all are backed up.
    bool CatchersAllFull() const;
    bool CatcherFull(StructureId catcher) const;
    double CatcherKilograms(StructureId catcher) const;

    // Arrivals
    /// Books the next free one, not before `earliest`, and returns it.
    double ReserveCatch(StructureId catcher, double earliest);
    /// Books an arrival that another machine reserved.
    void BookCatch(StructureId catcher, double arrival);
    void ForgetCatch(StructureId catcher, double arrival);
    /// The first booked arrival not before a time; infinity when there is none.
    double NextCatch(StructureId catcher, double after) const;
    /// The host's: dust that landed in a catcher. Returns the kilograms that were taken.
    double DepositCatch(StructureId catcher, PlayerId owner, double kilograms);

    // Shots
    struct Shot {
        StructureId dock, catcher; ///< of the sweeper that shoots; the one that it aims at
        Vec3 from{0};
        Quat rotation{1, 0, 0, 0}; ///< in which it leaves
        double launch = 0, arrival = 0;
        double kilograms = 0;
        bool flying = false;
        PlayerId owner; ///< who is paid
        template <class V> void Visit(V& v);
    };
    /// The host's: a sweeper will shoot from there what its bin then holds. False when no catcher takes it.
    bool BookShot(StructureId dock, Vec3 from, Quat rotation);
    /// The one that a sweeper is about to fire; none when there is none.
    const Shot* NextShot(StructureId dock) const;
    LaunchFlight FlightOf(const Shot& shot) const;
    /// One leaves now, on every machine of the crew.
    Event<const Shot&> Fired;

    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override {
        catchers.clear();
        shots.clear();
    }
    void Snapshot(VaelLooseDustSnapshot& to) const override;
    void Step() override;

private:
    struct Told;
    struct Bookings {
        std::vector<double> arrivals; ///< in order
        double free = 0;
    };
    std::optional<Point> PointOf(StructureId catcher, Vec3 local) const;
    void Hear(Shot shot);
    void HearChange(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after);
    void Tell(Shot shot) const;
    bool Fire(Shot& shot);
    bool Land(Shot& shot);

    VaelWorld& world;
    std::map<StructureId, Bookings> catchers;
    std::vector<Shot> shots;
};
