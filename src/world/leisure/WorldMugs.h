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

/// Mugs that players left lying in the base and outside. The computer of the player who drops a mug decides
/// where it comes to rest. Owned by the world; main thread only.
class WorldMugs : public Topic {
public:
    static constexpr int Most = limit::Mugs;

    explicit WorldMugs(VaelWorld& world) : world(world) {}

    const std::unordered_map<uint64_t, VaelFloorMug>& All() const { return all; }
    const VaelFloorMug* Find(uint64_t id) const;

    /// How a mug leaves a hand.
    struct Flight {
        VaelFloorMug mug;
        Vec3 velocity{0}, spin{0}; ///< m/s, and radians per second
    };
    /// This computer's player lets a mug go. Returns the mug's new id. Crewmates nearby see it fly.
    uint64_t Drop(Flight flight);
    /// Stores where a mug that this player dropped has come to rest, and tells the crew.
    void Rest(VaelFloorMug mug);
    /// Stores where a crewmate's mug lies if their computer doesn't report it. This isn't sent to the crew.
    void Lay(VaelFloorMug mug);
    /// The player picks one up; false when it has gone.
    bool Take(uint64_t id);

    Event<uint64_t> Changed;             ///< this mug lies somewhere now, or has gone
    Event<const Flight&, Machine> Flung; ///< a crewmate has let a mug go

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
    std::map<Machine, int> laid; ///< mugs that each crewmate has left, minus those they took
    std::deque<uint64_t> gone;   ///< removed lately; late messages mustn't bring them back
    struct Told {
        double at; ///< unscaled time
        uint64_t id;
    };
    std::deque<Told> told; ///< this computer's last messages about mugs that lie somewhere or have gone
};
