#pragma once
#include "Game.h"
#include "engine/core/Hash.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "services/crew/Machine.h"
#include "services/crew/PlayerId.h"
#include "services/crew/VaelCrew.h"
#include "world/crew/CrewRecords.h"

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <type_traits>
#include <vector>

class VaelWorld;

/// From whom to whom a message goes.
enum class Way : uint8_t {
    Crew,     ///< from anybody to all others, or to one
    ToHost,   ///< requests and reports of a guest
    Action,   ///< the same, numbered, done once and counted in the wallet: whatever is worth money
    FromHost, ///< to all guests, or to one
};

/// What a message is known by; each has a number of its own.
struct CrewKind {
    uint8_t number;
    Way way;
};

/// How the machines of a crew change the world together. A topic says in `Listen` what it hears, and tells
/// the others with `Tell` what its player did. A message is a record with a `Kind`. Owned by the world; main
/// thread only.
///
///     struct TrickMoney {
///         static constexpr CrewKind Kind{38, Way::Action};
///         Decimal pay;
///         template <class V> void Visit(V& v) { v(pay); }
///     };
///     crew.Hears<TrickMoney>([this](auto& from, auto& told) { PayTrick(from.player, told.pay); });
///     world.crew.Tell(player, TrickMoney{amount});
class WorldCrew {
public:
    explicit WorldCrew(VaelWorld& world);
    ~WorldCrew();

    /// Who told something.
    struct From {
        Machine machine;
        PlayerId player;
        uint32_t action = 0; ///< the number of an `Action`
    };
    template <class M> void Hears(std::function<void(const From& from, const M& told)> does) {
        AddHearer(M::Kind, [does = std::move(does)](const From& from, Reader& reader) {
            M told;
            reader(told);
            reader.End("Crew message");
            does(from, told);
        });
    }

    /// Tells what a player has done, if he sits at this machine. So the host can call the same operation for
    /// a guest, and nothing echoes.
    template <class M> void Tell(PlayerId player, const M& message) {
        if (IsLocal(player)) Send(message);
    }
    /// To all whom this kind of message reaches from this machine; to nobody if it isn't this one's to send.
    template <class M> void Send(const M& message) {
        if (MaySend(M::Kind.way)) SendBytes({}, M::Kind, Pack(message));
    }
    template <class M> void SendTo(Machine machine, const M& message) {
        if (machine && MaySend(M::Kind.way)) SendBytes(machine, M::Kind, Pack(message));
    }

    /// Looks every so many seconds what `build` makes, and sends what differs from the last one, or a sign of
    /// life after `alive` seconds. `build` takes the receiver where each machine gets something else, and may
    /// give a std::optional: none sends nothing.
    template <class M, class F> void Repeats(double every, double alive, F build) {
        AddRepeat(M::Kind, every, alive, std::is_invocable_v<F, Machine>, [this, build](Machine to) {
            if constexpr (std::is_invocable_v<F, Machine>)
                return Built(build(to));
            else
                return Built(build());
        });
    }

    bool Connected() const { return !lines.empty(); }
    /// This machine's world is the one that counts.
    bool IsHost() const;
    bool IsLocal(PlayerId player) const;
    /// Where a crewmate sits now; none when he isn't here.
    Machine MachineOf(PlayerId player) const;
    /// A new id for a record. Guests give theirs from a block of their own, so that no two players ever give
    /// out the same one.
    template <class Record> auto NewId(CrewRecords<Record>& records) const {
        if (!IsHost() && records.NextId() < VaelCrew::IdBlockSize) records.UseBlock(VaelCrew::GuestIdBlock());
        return records.NewId();
    }

    /// The number of the last `Action` sent from here.
    uint32_t LastAction() const { return lastAction; }
    /// For the host: the last action that he has counted of each guest.
    const std::map<Machine, uint32_t>& Counted() const { return counted; }

    // For whoever carries the bytes
    using Line = std::function<void(std::span<const uint8_t> message)>;
    void Connect(Machine machine, Line line);
    void Receive(Machine from, std::span<const uint8_t> message);
    void Forget(Machine machine);

    void Step();

private:
    struct Packed {
        std::vector<uint8_t> bytes;
        uint64_t hash = 0; ///< without what moves; 0 for nothing
    };
    struct Repeat;
    struct Hearer {
        Way way;
        std::function<void(const From&, Reader&)> does;
    };

    template <class M> std::vector<uint8_t> Pack(const M& message) const {
        if (lines.empty()) return {};
        Writer writer;
        writer(message);
        return writer.Take();
    }
    template <class M> Packed Built(const M& message) const {
        if constexpr (requires { message.has_value(); }) {
            return message ? Built(*message) : Packed();
        } else {
            return {Pack(message), FieldHash::Of(message) | 1};
        }
    }
    void AddHearer(CrewKind kind, std::function<void(const From&, Reader&)> does);
    void AddRepeat(CrewKind kind, double every, double alive, bool each,
                   std::function<Packed(Machine)> build);
    bool MaySend(Way way) const;
    void SendBytes(Machine to, CrewKind kind, std::span<const uint8_t> body);

    VaelWorld& world;
    std::map<Machine, Line> lines;
    std::map<uint8_t, Hearer> hearers;
    std::vector<std::unique_ptr<Repeat>> repeats;
    uint32_t lastAction = 0;
    std::map<Machine, uint32_t> counted;
};
