#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/records/SaveLimits.h"
#include "rules/records/VaelFloorMug.h"
#include "services/crew/Machine.h"
#include "world/Topic.h"

#include <deque>
#include <map>
#include <unordered_map>

class VaelWorld;

/// Mugs that lie about in the base and outside. Whoever lets one go decides where it comes to rest. Owned by
/// the world; main thread only.
class WorldMugs : public Topic {
public:
    static constexpr int Most = limit::Mugs;

    explicit WorldMugs(VaelWorld& world) : world(world) {}

    const std::unordered_map<uint64_t, VaelFloorMug>& All() const { return all; }
    const VaelFloorMug* Find(uint64_t id) const;

    /// How a mug leaves a hand.
    struct Flight {
        VaelFloorMug mug;
        Vec3 velocity{0}, spin{0}; ///< m/s, radians a second
    };
    /// The player lets one go; it gets an id, and crewmates see it fly.
    uint64_t Drop(Flight flight);
    /// The mug that the player dropped has come to rest.
    void Rest(VaelFloorMug mug);
    /// The same for a crewmate's mug of which nothing more is heard; crewmates aren't told.
    void Lay(VaelFloorMug mug);
    /// The player picks one up; false when it has gone.
    bool Take(uint64_t id);

    Event<uint64_t> Changed;             ///< it lies there now, or has gone
    Event<const Flight&, Machine> Flung; ///< by a crewmate

    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    bool Store(VaelFloorMug mug);
    bool Remove(uint64_t id);
    void Tell(uint64_t id, Machine to = {});
    void TellAgain(Machine comesBack);

    VaelWorld& world;
    std::unordered_map<uint64_t, VaelFloorMug> all;
    std::map<Machine, int> laid; ///< by each crewmate, less what they took
    std::deque<uint64_t> gone;   ///< taken lately: news that they were put there may come later
    struct Told {
        double at; ///< unscaled time
        uint64_t id;
    };
    std::deque<Told> told; ///< lately, from here
};
