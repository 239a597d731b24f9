#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/records/Ids.h"

#include <functional>
#include <span>
#include <unordered_map>
#include <vector>

/// The id of a way on which capsules ride: a belt, or the path through a machine from one of its ports to
/// another.
struct BeltWay {
    static constexpr int Ports = 4; ///< capsules only pass between a machine's first four ports

    int64_t value = 0;

    constexpr BeltWay() = default;
    explicit constexpr BeltWay(BeltId belt) : value(belt.value) {}
    constexpr BeltWay(StructureId machine, int input, int output)
        : value(-(int64_t(machine.value) * Ports * Ports + input * Ports + output)) {}

    explicit constexpr operator bool() const { return value != 0; }
    constexpr bool IsBelt() const { return value > 0; }
    constexpr BeltId Belt() const { return BeltId(IsBelt() ? int32_t(value) : 0); }
    constexpr StructureId Machine() const {
        return StructureId(IsBelt() ? 0 : int32_t(-value / (Ports * Ports)));
    }
    constexpr int Input() const { return int(-value / Ports % Ports); }
    constexpr int Output() const { return int(-value % Ports); }
    constexpr auto operator<=>(const BeltWay&) const = default;
};
template <> struct std::hash<BeltWay> {
    size_t operator()(BeltWay way) const { return std::hash<int64_t>()(way.value); }
};

/// What rides on belts and through machines. A rider is stored as a distance along its way, so thousands cost
/// next to nothing; callers work out its position when they need it. Riders don't run into each other, wait
/// where nothing takes them, and pass from belt to belt by themselves. The same steps give the same result on
/// all computers of a crew.
class BeltTraffic {
public:
    static constexpr float Speed = 1.1f;    ///< metres per second
    static constexpr float Spacing = 0.75f; ///< metres that riders keep from each other

    struct Rider {
        CapsuleId capsule;
        float distance = 0;
        float lag = 0; ///< metres that this rider is still behind the host's copy of it; negative: ahead
        bool moving = true;
        float stood = 0; ///< seconds since it last moved
    };
    /// One way, and what follows at its end, if anything: `belt`, `machine` or `outside`.
    struct Lane {
        BeltWay way;
        float length = 0;
        BeltId belt;         ///< the belt that follows
        StructureId machine; ///< the machine that follows, if it passes capsules on
        int input = 0;
        bool outside = false;      ///< ends at a station or machine that uses up capsules: `Feed` offers them
        std::vector<Rider> riders; ///< the front one first
        bool busy = false;         ///< whether it is in `busy` or `woken`
    };
    /// Offers a capsule at the end of its way to the station or machine there. Returns whether that took it
    /// in.
    using Feed = std::function<bool(const Lane& lane, CapsuleId capsule)>;

    /// Adds a way, or updates its length and what lies at its end. Its riders stay.
    void Put(const Lane& lane);
    /// Removes a way and its riders.
    void Drop(BeltWay way);
    void Step(float seconds, const Feed& feed);
    /// Raised when a capsule came onto a way. The first way is the one that it left, or none.
    Event<CapsuleId, BeltWay, BeltWay> Moved;

    /// A way on which capsules ride, or did until just now. `BusyLanes` lists them in the order of their ids.
    /// A way that gets its first capsule joins the list with the next `Step`.
    struct Busy {
        BeltWay way;
        Lane* lane;
    };
    std::span<const Busy> BusyLanes() const { return busy; }
    const Lane* Find(BeltWay way) const;
    BeltWay WayOf(CapsuleId capsule) const; ///< none when it rides nowhere
    const Rider* RiderOf(CapsuleId capsule) const;
    int Riders() const { return int(ways.size()); }

    /// Whether a way has room for a capsule at its beginning.
    bool EntranceClear(BeltWay way) const;
    /// Puts a capsule at the beginning of a way. False if there is no room.
    bool Enter(BeltWay way, CapsuleId capsule);
    /// Puts a capsule onto a way at a distance from its beginning, however near the others are.
    void Board(BeltWay way, CapsuleId capsule, float distance);
    void Remove(CapsuleId capsule);

    /// Moves a rider to where the host has it. Small differences are evened out while it rides on.
    void Correct(BeltWay way, CapsuleId capsule, float distance);
    const std::unordered_map<StructureId, int>& Turns() const { return turns; }
    void SetTurn(StructureId machine, int turn) { turns[machine] = turn; }

private:
    Lane* At(BeltWay way);
    void Advance(Lane& lane, float seconds, const Feed& feed);
    void StepAside(BeltWay way, Rider last);
    bool HandOff(const Lane& lane, CapsuleId capsule, const Feed& feed);
    bool HasTurn(const Lane& belt);
    bool PassThrough(StructureId machine, int input, CapsuleId capsule);
    bool HasRoom(const Lane& route) const;
    bool PortsClear(BeltWay route) const;
    float MergeLimit(const Lane& route) const;
    void Wake(Lane& lane);

    std::unordered_map<BeltWay, Lane> lanes;
    std::vector<Busy> busy, woken; ///< `woken` ones become busy with the next step
    std::unordered_map<CapsuleId, BeltWay> ways;
    std::unordered_map<StructureId, int> turns;        ///< by machine: which connected output is served next
    std::unordered_map<StructureId, BeltWay> entering; ///< by machine: the belt whose riders go first
};
