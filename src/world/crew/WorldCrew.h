#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "engine/core/Hash.h"
#include "engine/core/Reader.h"
#include "engine/core/Time.h"
#include "engine/core/Writer.h"
#include "engine/maths/Vector.h"
#include "services/crew/Machine.h"
#include "services/crew/PlayerId.h"
#include "services/crew/VaelCrew.h"
#include "services/text/Answer.h"
#include "world/Topic.h"
#include "world/crew/CrewMessage.h"
#include "world/crew/CrewPace.h"
#include "world/crew/CrewRecords.h"

#include <algorithm>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <type_traits>
#include <typeindex>
#include <unordered_map>
#include <vector>

class VaelWorld;

/// Who sends a message, and who receives it.
enum class Way : uint8_t {
    Crew,     ///< from any player to all others, or to one
    ToHost,   ///< from a guest; lost if the connection breaks, so only for what is soon repeated
    Action,   ///< from a guest: a deed that the host may refuse; done once, even if the connection breaks
    FromHost, ///< from the host to all guests, or to one
    /// From the host to the guest whose `Action` it answers, with at most one of each kind for an action.
    /// Arrives exactly once.
    Answer,
};

/// How a kind of message is sent. Each kind has a number of its own.
struct CrewKind {
    CrewMessage number;
    Way way;
    /// Only the newest counts: unless it is too long for one datagram, it is sent at once instead of waiting
    /// until lost messages are repeated. It is dropped if it arrives late. For what is sent many times per
    /// second; never for an `Action`.
    bool mayBeLost = false;
    /// How many messages of this kind a player may send per minute: more than honest play needs. An `Action`
    /// beyond the limit is done later, other messages are dropped. The host has no limit, since its robots,
    /// belts and machines send messages as well.
    int aMinute = 6000;
};

/// When `Repeats` sends a message before `alive` seconds have passed: whenever it has changed and, with
/// `AfterActions`, also after the receiving guest's actions, to replace what the guest's game has predicted.
/// `WhenChanged` is for what no guest predicts.
enum class Again : uint8_t { AfterActions, WhenChanged };

/// Who sent a message.
struct CrewSender {
    Machine machine;
    PlayerId player;
    uint32_t action = 0; ///< the number of an `Action`
};

/// Sends the messages that keep the worlds of a crew the same. A message is a struct with a `Kind` and its
/// fields. What a player does is a deed: a topic defines in `Listen` how it is done, and `Act` does it here
/// and in the host's world. Owned by the world; main thread only.
///
///     struct TrickMoney {
///         static constexpr CrewKind Kind{CrewMessage::TrickMoney, Way::Action};
///         Decimal pay;
///         template <class V> void Visit(V& v) { v(pay); }
///     };
///     crew.Does<TrickMoney>([this](PlayerId player, auto& deed) { return Pay(player, deed.pay); });
///     return world.crew.Act(player, TrickMoney{amount});
class WorldCrew : public Topic {
public:
    explicit WorldCrew(VaelWorld& world);
    ~WorldCrew();

    using From = CrewSender;
    template <class M> void Hears(std::function<void(const From& from, const M& told)> does) {
        AddHearer(M::Kind, [does = std::move(does)](const From& from, Reader& reader) {
            M told;
            reader(told);
            reader.End("Crew message");
            does(from, told);
        });
    }

    /// A message as an event, for things in the scene: `crew.On<ChessMove>().Add(this, &Chess::Hear)` listens
    /// until the component ends.
    template <class M> Event<const M&, const From&>& On() {
        auto& event = events[typeid(M)];
        if (!event) {
            auto made = std::make_shared<Event<const M&, const From&>>();
            event = made;
            Hears<M>([made](auto& from, auto& told) { (*made)(told, from); });
        }
        return *std::static_pointer_cast<Event<const M&, const From&>>(event);
    }

    /// Defines how a deed is done. `does` either does it and answers yes, or answers no and changes nothing.
    /// It runs in the player's own world and then in the host's, which may refuse it. `told` runs afterwards:
    /// in the player's own world if the deed was done; in the host's world after every deed of a guest, even
    /// a refused one, and again if the answer to it may have been lost.
    template <class M>
    void Does(
        std::function<Answer(PlayerId player, const M& deed)> does,
        std::function<void(const M& deed)> told = [](auto&) {}) {
        deeds[M::Kind.number] = [this, does, told](PlayerId player, const void* bare) {
            const M& deed = *static_cast<const M*>(bare);
            Answer answer = does(player, deed);
            if (answer) {
                Tell(player, deed);
                told(deed);
            }
            return answer;
        };
        Hears<M>([this, does, told](const From& from, const M& deed) {
            if (!does(from.player, deed)) Refuse(from);
            told(deed);
        });
        tellsAgain[M::Kind.number] = [told](Reader& reader) {
            M deed;
            reader(deed);
            told(deed);
        };
    }
    /// Does a deed for the player at this computer, and has the host do it as well.
    template <class M> Answer Act(PlayerId player, const M& deed) {
        return deeds.at(M::Kind.number)(player, &deed);
    }
    /// The host refused this computer's action with that number, mostly because a crewmate was quicker.
    Event<uint32_t> Refused;
    /// A crewmate's computer is connected. Send it what isn't in its copy of the world.
    Event<Machine> Arrived;
    /// The unscaled time since which a reconnected computer may have missed messages. None if it can't have
    /// missed any.
    std::optional<double> MissedSince(Machine machine) const;

    /// Sends what a player has done, if they play at this computer. So the host can call the same operation
    /// for a guest, without sending it back to them.
    template <class M> void Tell(PlayerId player, const M& message) {
        if (IsLocal(player)) Send(message);
    }
    /// Sends a message to all crewmates who should get its kind. Does nothing if this computer may not send
    /// that kind.
    template <class M> void Send(const M& message) {
        if (MaySend(M::Kind.way)) SendBytes({}, M::Kind, Pack(message));
    }
    template <class M> void SendTo(Machine machine, const M& message) {
        if (machine && MaySend(M::Kind.way)) SendBytes(machine, M::Kind, Pack(message));
    }

    /// Calls `build` at the interval `every`, in seconds, and sends the result if it differs from the last
    /// one (apart from its `VisitMoving` fields), if that was sent `alive` seconds ago, or when `again` says
    /// so. If each computer gets something different, `build` takes the receiver. It may return a
    /// std::optional: an empty one isn't sent.
    template <class M, class F>
    void Repeats(double every, double alive, F build, Again again = Again::AfterActions) {
        AddRepeat(M::Kind, every, alive, std::is_invocable_v<F, Machine>, again, [this, build](Machine to) {
            if constexpr (std::is_invocable_v<F, Machine>)
                return Built(build(to));
            else
                return Built(build());
        });
    }

    /// The same for things that matter only near by: guests known to be more than `metres` away aren't sent
    /// them. `each` must call `tell(place, make)` for every thing; `make` returns its row, which has an id. A
    /// row that hasn't changed is sent again after `alive` seconds.
    template <class M, class F> void RepeatsNear(float metres, double every, double alive, F each) {
        struct Told {
            uint64_t hash = 0;
            double at = -1e9; // unscaled time
        };
        auto known = std::make_shared<std::map<Machine, std::unordered_map<int32_t, Told>>>();
        Arrived.Add([known](Machine newcomer) { known->erase(newcomer); });
        Repeats<M>(every, 0, [=, this](Machine to) -> std::optional<M> {
            M news;
            std::optional<Vec3> here = placeOf(VaelCrew::PlayerId(to.netId));
            double now = Time::Unscaled();
            each([&](Vec3 place, auto&& make) {
                if (here && Distance(place, *here) > metres) return;
                auto row = make();
                uint64_t hash = FieldHash::Of(row);
                Told& last = (*known)[to][row.id.value];
                if (hash == last.hash && now < last.at + alive) return;
                last = {hash, now};
                news.rows.push_back(std::move(row));
            });
            return news.rows.empty() ? std::nullopt : std::optional(std::move(news));
        });
    }

    bool Connected() const { return !lines.empty(); }
    /// Whether this computer's world is the one that counts.
    bool IsHost() const;
    bool IsLocal(PlayerId player) const;
    /// The computer of a crewmate; an empty one if they aren't connected.
    Machine MachineOf(PlayerId player) const;
    /// Where a player stands, relative to the world's centre. Set by `WorldPlaces`.
    std::function<std::optional<Vec3>(PlayerId)> placeOf;
    /// Returns a new id for a record. Each guest takes them from a block of its own, so that two computers
    /// don't give out the same one.
    template <class Record> auto NewId(CrewRecords<Record>& records) const {
        if (!IsHost() && records.NextId() < VaelCrew::IdBlockSize) records.UseBlock(VaelCrew::GuestIdBlock());
        return records.NewId();
    }

    /// Whether the host had counted all of this guest's deeds of this kind when it sent the message that is
    /// being handled. If not, what the message says about the things that those deeds change is out of date.
    template <class M> bool Counted() const {
        return std::ranges::none_of(uncounted, [](const Sent& sent) { return sent.kind == M::Kind.number; });
    }
    /// The same for one `Action`, by its number.
    bool Counted(uint32_t action) const {
        return action <= lastAction && (uncounted.empty() || action < uncounted.front().action);
    }
    /// The number of the deed that this guest is doing. Valid until the deed is sent.
    uint32_t ThisAction() const { return lastAction + 1; }
    uint32_t LastAction() const { return lastAction; } ///< the number of this computer's last `Action`
    /// The last action of a guest that this host has counted.
    uint32_t CountedOf(Machine guest) const;

    // For the code that carries the bytes
    using Line = std::function<void(std::span<const uint8_t> message, bool mayBeLost)>;
    void Connect(Machine machine, Line line);
    void Receive(Machine from, std::span<const uint8_t> message);
    void Forget(Machine machine); ///< its connection has ended, but may come back
    /// Must be called when a guest gets a new copy of this world: its actions are then numbered from 1 again.
    void Welcome(Machine guest) {
        guests.erase(guest);
        left.erase(guest);
    }

    void Step() override;

private:
    struct Packed {
        std::vector<uint8_t> bytes;
        uint64_t hash = 0; ///< without the fields of `VisitMoving`; 0 if there is nothing to send
    };
    struct Repeat;
    struct Hearer {
        CrewKind kind;
        std::function<void(const From&, Reader&)> does;
    };

    template <class M> std::vector<uint8_t> Pack(const M& message) const {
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
    struct Refusal;
    void Refuse(const From& from);
    void SendActions();
    void AnswerAgain(const From& from, CrewMessage kind, Reader& deed);
    uint32_t ToldOf(Machine guest) const;
    void AddHearer(CrewKind kind, std::function<void(const From&, Reader&)> does);
    void AddRepeat(CrewKind kind, double every, double alive, bool each, Again again,
                   std::function<Packed(Machine)> build);
    bool MaySend(Way way) const;
    bool TooOften(Machine from, CrewKind kind);
    void SendBytes(Machine to, CrewKind kind, std::span<const uint8_t> body);

    VaelWorld& world;
    std::map<Machine, Line> lines;
    std::map<Machine, double> left; ///< when the connection to it ended; unscaled time
    std::map<CrewMessage, Hearer> hearers;
    std::map<std::type_index, std::shared_ptr<void>> events;
    std::vector<std::unique_ptr<Repeat>> repeats;
    std::map<CrewMessage, std::function<Answer(PlayerId, const void* deed)>> deeds;
    std::map<CrewMessage, std::function<void(Reader& deed)>> tellsAgain;

    struct Sent {
        CrewMessage kind;
        uint32_t action;
        std::vector<uint8_t> bytes;
    };
    std::deque<Sent> uncounted; ///< a guest's actions, until the host has counted them
    double nextSending = 0;     ///< when these are sent again; unscaled time
    uint32_t lastAction = 0;
    /// For each kind of `Answer`, the number of this guest's last action that got one.
    std::map<CrewMessage, uint32_t> answered;

    struct Guest {
        uint32_t counted = 0; ///< the last of its actions that was done or refused
        uint32_t told = 0;    ///< the last one that arrived, even if repeated, over this connection
        struct Said {
            uint32_t action;
            double at; ///< unscaled time
            std::vector<uint8_t> bytes;
        };
        std::deque<Said> answers; ///< sent lately, kept in case the connection broke
    };
    std::map<Machine, Guest> guests; ///< used by the host

    uint32_t lastOrder = 0; ///< the number of this computer's last message that may be lost
    /// For each crewmate and kind of message that may be lost, the number of the newest one received.
    std::map<std::pair<Machine, CrewMessage>, uint32_t> newest;
    std::map<std::pair<Machine, CrewMessage>, CrewPace> paces; ///< how often crewmates send each kind
};
