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

/// From whom to whom a message goes.
enum class Way : uint8_t {
    Crew,     ///< from anybody to all others, or to one
    ToHost,   ///< reports of a guest that are soon repeated: a line that breaks swallows them
    Action,   ///< of a guest, done exactly once, also when the line breaks: whatever a player does
    FromHost, ///< to all guests, or to one
    Answer,   ///< of the host to the guest whose `Action` it does, one of a kind for each: heard exactly once
};

/// What a message is known by; each has a number of its own.
struct CrewKind {
    CrewMessage number;
    Way way;
    /// Only the newest counts: it goes at once instead of waiting behind what the line has to repeat, and one
    /// that comes late is left out. For whatever is told many times a second; never for an `Action`.
    bool mayBeLost = false;
    /// How often a player may say it, as far as anybody can tell honest play from harm. An `Action` beyond
    /// that is done later, all else isn't heard. The host alone may say as much as they like: their robots,
    /// belts and machines speak, too.
    int aMinute = 6000;
};

/// When `Repeats` tells a guest once more what they have already heard: after each of their actions, since
/// they foresaw its outcome and the host's word replaces that; or only when it has changed, for what no guest
/// foresees.
enum class Again : uint8_t { AfterActions, WhenChanged };

/// Who told something.
struct CrewSender {
    Machine machine;
    PlayerId player;
    uint32_t action = 0; ///< the number of an `Action`
};

/// How the machines of a crew change the world together. A message is a record with a `Kind`. What a player
/// does is a deed: a topic says once in `Listen` how it is done, and `Act` does it here and at the host's.
/// Owned by the world; main thread only.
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

    /// How a deed is done: `does` answers no and changes nothing, or does it. It runs where the player sits
    /// and again at the host, who may refuse it. `told` follows either way, once the answer is out, and at
    /// the host's once more if the answer may be lost.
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
    /// Does it for a player of this machine, and has the host do it as well.
    template <class M> Answer Act(PlayerId player, const M& deed) {
        return deeds.at(M::Kind.number)(player, &deed);
    }
    /// The host could not do this machine's action of that number: mostly a crewmate was quicker.
    Event<uint32_t> Refused;
    /// A machine is connected: tell it what isn't in its copy of the world.
    Event<Machine> Arrived;
    /// For a machine that comes back: since when it has missed what was said to it, in unscaled time.
    std::optional<double> MissedSince(Machine machine) const;

    /// Tells what a player has done, if they sit at this machine. So the host can call the same operation for
    /// a guest, and nothing echoes.
    template <class M> void Tell(PlayerId player, const M& message) {
        if (IsLocal(player)) Send(message);
    }
    /// Sends it to all whom this kind of message reaches from this machine; to nobody if this one may not
    /// send it.
    template <class M> void Send(const M& message) {
        if (MaySend(M::Kind.way)) SendBytes({}, M::Kind, Pack(message));
    }
    template <class M> void SendTo(Machine machine, const M& message) {
        if (machine && MaySend(M::Kind.way)) SendBytes(machine, M::Kind, Pack(message));
    }

    /// Calls `build` at this interval in seconds, and sends the result if it differs from the last one, or as
    /// a sign of life after `alive` seconds. `build` takes the receiver where each machine gets something
    /// else, and may give a std::optional: none sends nothing.
    template <class M, class F>
    void Repeats(double every, double alive, F build, Again again = Again::AfterActions) {
        AddRepeat(M::Kind, every, alive, std::is_invocable_v<F, Machine>, again, [this, build](Machine to) {
            if constexpr (std::is_invocable_v<F, Machine>)
                return Built(build(to));
            else
                return Built(build());
        });
    }

    /// The same for rows that each guest hears of only when near them. `each` calls `tell(place, make)` for
    /// all things; `make` gives the row, with an id. What they know isn't said again for `alive` seconds.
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
    /// Whether this machine's world is the one that counts.
    bool IsHost() const;
    bool IsLocal(PlayerId player) const;
    /// Where a crewmate sits now; none when they aren't here.
    Machine MachineOf(PlayerId player) const;
    /// Where a player stands, from the world's centre; `WorldPlaces` answers.
    std::function<std::optional<Vec3>(PlayerId)> placeOf;
    /// A new id for a record. Guests give theirs from a block of their own, so that no two players ever give
    /// out the same one.
    template <class Record> auto NewId(CrewRecords<Record>& records) const {
        if (!IsHost() && records.NextId() < VaelCrew::IdBlockSize) records.UseBlock(VaelCrew::GuestIdBlock());
        return records.NewId();
    }

    /// Whether the host knew of all deeds of this kind from here when sending the message that is being
    /// heard. Until then, what it says about the things that they change is out of date.
    template <class M> bool Counted() const {
        return std::ranges::none_of(uncounted, [](const Sent& sent) { return sent.kind == M::Kind.number; });
    }
    /// The same for one `Action`, by its number.
    bool Counted(uint32_t action) const {
        return action <= lastAction && (uncounted.empty() || action < uncounted.front().action);
    }
    /// The number of the deed that is being done here: while `Does` runs, and until it is sent.
    uint32_t ThisAction() const { return lastAction + 1; }
    uint32_t LastAction() const { return lastAction; } ///< sent from here
    /// For the host: the last action of a guest that was counted.
    uint32_t CountedOf(Machine guest) const;

    // For whoever carries the bytes
    using Line = std::function<void(std::span<const uint8_t> message, bool mayBeLost)>;
    void Connect(Machine machine, Line line);
    void Receive(Machine from, std::span<const uint8_t> message);
    void Forget(Machine machine); ///< its line has ended, and may be made again
    /// A guest gets a new copy of this world, and counts their actions from 1.
    void Welcome(Machine guest) {
        guests.erase(guest);
        left.erase(guest);
    }

    void Step() override;

private:
    struct Packed {
        std::vector<uint8_t> bytes;
        uint64_t hash = 0; ///< without what moves; 0 for nothing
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
    std::map<Machine, double> left; ///< when the line to it ended; unscaled time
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
    double nextSending = 0;     ///< of all these; unscaled time
    uint32_t lastAction = 0;
    std::map<CrewMessage, uint32_t> answered; ///< a guest's last action that such an `Answer` was about

    struct Guest {
        uint32_t counted = 0; ///< their last action that was done or refused
        uint32_t told = 0;    ///< the last one that was heard, or heard again, on this line
        struct Said {
            uint32_t action;
            double at; ///< unscaled time
            std::vector<uint8_t> bytes;
        };
        std::deque<Said> answers; ///< lately, for when their line has swallowed them
    };
    std::map<Machine, Guest> guests; ///< the host's

    uint32_t lastOrder = 0; ///< of this machine's messages that may be lost
    std::map<std::pair<Machine, CrewMessage>, uint32_t> newest; ///< of theirs
    std::map<std::pair<Machine, CrewMessage>, CrewPace> paces;  ///< how often they say what
};
