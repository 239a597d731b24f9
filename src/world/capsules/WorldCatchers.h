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

/// Capsule catchers, and the dust that big sweepers shoot at them: when it arrives, and where it goes. Times
/// are game time, points relative to the world's centre. Owned by the world; main thread only.
class WorldCatchers : public Topic {
public:
    static constexpr double Spacing = 9; ///< seconds between two arrivals at one catcher, at least
    /// A catcher with a belt counts as full from this many kilograms on, those of all players together.
    static constexpr double FullKg = 60;
    /// Kilograms that one player's share of a catcher can hold. If more flies in, the share grows.
    static constexpr double ShareKg = 240;
    static constexpr double ShotKg = 20;       ///< the most that one shot carries
    static constexpr double PrepareTime = 2.2; ///< seconds from the sweeper's doors opening to the shot

    explicit WorldCatchers(VaelWorld& world) : world(world) {}

    // Catchers
    struct Point {
        Vec3 position, up;
    };
    bool IsCatcher(StructureId id) const;
    std::optional<Point> CatcherMouth(StructureId catcher) const; ///< where shots aim
    std::optional<Point> CatcherSeat(StructureId catcher) const;  ///< where capsules land, on the raised lift
    /// Returns the nearest catcher that isn't full, or none.
    StructureId FindCatcher(Vec3 from) const;
    /// Whether there are any catchers, and all of them are full.
    bool CatchersAllFull() const;
    bool CatcherFull(StructureId catcher) const;
    double CatcherKilograms(StructureId catcher) const;

    // Arrivals
    /// Books an arrival at `earliest`, or `Spacing` after the last one if that is later. Returns its time.
    double ReserveCatch(StructureId catcher, double earliest);
    /// Books an arrival at a time that the host has reserved.
    void BookCatch(StructureId catcher, double arrival);
    void ForgetCatch(StructureId catcher, double arrival);
    /// Returns the first booked arrival from `after` on; infinity if there is none.
    double NextCatch(StructureId catcher, double after) const;
    /// For the host: puts dust that has landed into the catcher, or sells it if no belt leads away. Returns
    /// the kilograms that were taken.
    double DepositCatch(StructureId catcher, PlayerId owner, double kilograms);

    // Shots
    struct Shot {
        StructureId dock, catcher; ///< the sweeper's dock, and the catcher that it aims at
        Vec3 from{0};
        Quat rotation{1, 0, 0, 0}; ///< of the capsule as it leaves
        double launch = 0, arrival = 0;
        double kilograms = 0;
        bool flying = false;
        PlayerId owner; ///< who is paid
        template <class V> void Visit(V& v);
    };
    /// For the host: plans a shot from a sweeper at the nearest catcher that has room. The dust is taken out
    /// of the sweeper's bin only when the shot is fired. Returns false if there is no dust, no such catcher,
    /// or a shot is already planned.
    bool BookShot(StructureId dock, Vec3 from, Quat rotation);
    /// Returns a sweeper's planned shot, or null if there is none.
    const Shot* NextShot(StructureId dock) const;
    LaunchFlight FlightOf(const Shot& shot) const;
    /// Raised when a shot leaves, on the computers of the whole crew.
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
        std::vector<double> arrivals; ///< in ascending order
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
