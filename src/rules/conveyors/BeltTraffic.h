#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/records/Ids.h"

#include <functional>
#include <span>
#include <unordered_map>
#include <vector>

/// Names a way on which capsules ride: a belt, or the way through a machine from one of its ports to another.
struct BeltWay {
    static constexpr int Ports = 4; ///< of a machine: more of them take no part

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

/// What rides on belts and through machines. A rider is a distance along its way, so thousands cost next to
/// nothing; whoever draws or takes one works out where that is. Riders keep their distance, wait where
/// nothing takes them, and go on by themselves from belt to belt. Runs alike on all machines of a crew.
class BeltTraffic {
public:
    static constexpr float Speed = 1.1f;    ///< metres a second
    static constexpr float Spacing = 0.75f; ///< metres between two riders at least

    struct Rider {
        CapsuleId capsule;
        float distance = 0;
        float lag = 0; ///< metres by which the rider still differs from the host's
        bool moving = true;
    };
    /// One way, and what lies at its end: a belt or a machine, never both.
    struct Lane {
        BeltWay way;
        float length = 0;
        BeltId belt;         ///< the next one
        StructureId machine; ///< one that passes capsules on, through which port
        int input = 0;
        bool outside = false;      ///< a station or machine that uses capsules up: `Feed` decides
        std::vector<Rider> riders; ///< the front one first
        bool busy = false;         ///< is among the busy ones
    };
    /// Offers a capsule at the end of its way to whatever stands there; true when it was taken in.
    using Feed = std::function<bool(const Lane& lane, CapsuleId capsule)>;

    /// Adds a way, or takes over what lies at its end now; its riders stay.
    void Put(const Lane& lane);
    /// Takes a way out, with its riders.
    void Drop(BeltWay way);
    void Step(float seconds, const Feed& feed);
    /// A capsule came from one way, or from none, onto another.
    Event<CapsuleId, BeltWay, BeltWay> Moved;

    /// Ways on which something may ride, by their numbers.
    struct Busy {
        BeltWay way;
        Lane* lane;
    };
    std::span<const Busy> BusyLanes() const { return busy; }
    const Lane* Find(BeltWay way) const;
    BeltWay WayOf(CapsuleId capsule) const; ///< none when it rides nowhere
    const Rider* RiderOf(CapsuleId capsule) const;
    int Riders() const { return int(ways.size()); }

    /// Whether a capsule may be put at the beginning.
    bool EntranceClear(BeltWay way) const;
    /// Puts it there; false when there is no room.
    bool Enter(BeltWay way, CapsuleId capsule);
    /// Lets one ride on from where it lies, however near the others are.
    void Board(BeltWay way, CapsuleId capsule, float distance);
    void Remove(CapsuleId capsule);

    /// Takes over where the host has a rider: small differences are made up for while it rides on.
    void Correct(BeltWay way, CapsuleId capsule, float distance);
    const std::unordered_map<StructureId, int>& Turns() const { return turns; }
    void SetTurn(StructureId machine, int turn) { turns[machine] = turn; }

private:
    Lane* At(BeltWay way);
    void Advance(Lane& lane, float seconds, const Feed& feed);
    bool HandOff(const Lane& lane, CapsuleId capsule, const Feed& feed);
    bool PassThrough(StructureId machine, int input, CapsuleId capsule);
    bool HasRoom(const Lane& route) const;
    bool PortsClear(BeltWay route) const;
    float MergeLimit(const Lane& route) const;
    void Wake(Lane& lane);

    std::unordered_map<BeltWay, Lane> lanes;
    std::vector<Busy> busy, woken; ///< those that join them with the next step
    std::unordered_map<CapsuleId, BeltWay> ways;
    std::unordered_map<StructureId, int> turns; ///< which connected output comes next
};
