#pragma once
#include "Game.h"
#include "rules/records/Ids.h"
#include "services/crew/PlayerId.h"
#include "world/Topic.h"

#include <map>
#include <vector>

class VaelWorld;

/// Capsule catchers: when the big sweeper's shots arrive at which, and what becomes of their dust. Times are
/// game time. Owned by the world; main thread only.
class WorldCatchers : public Topic {
public:
    static constexpr double Spacing = 9;   ///< seconds between two arrivals at one catcher
    static constexpr double FullKg = 60;   ///< in all its shares; then its belt is backed up
    static constexpr double ShareKg = 240; ///< that one player's share holds

    explicit WorldCatchers(VaelWorld& world) : world(world) {}

    /// The next free arrival, not before `earliest`, which is then booked.
    double ReserveCatch(StructureId catcher, double earliest);
    /// An arrival that another machine reserved.
    void BookCatch(StructureId catcher, double arrival);
    void ForgetCatch(StructureId catcher, double arrival);
    /// The first booked arrival not before a time; infinity when there is none.
    double NextCatch(StructureId catcher, double after) const;

    double CatcherKilograms(StructureId catcher) const;
    /// The host's: dust that landed in a catcher. Returns the kilograms that were taken.
    double DepositCatch(StructureId catcher, PlayerId owner, double kilograms);

private:
    struct Bookings {
        std::vector<double> arrivals; ///< in order
        double free = 0;
    };

    VaelWorld& world;
    std::map<StructureId, Bookings> catchers;
};
