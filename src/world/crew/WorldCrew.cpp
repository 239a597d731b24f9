#include "world/crew/WorldCrew.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "services/crew/VaelCrew.h"
#include "world/VaelWorld.h"

#include <stdexcept>

static constexpr uint8_t Protocol = 40; // version of the messages; a crew must have the same one

// When a connection ends, messages from up to this many seconds before may be lost: they may have waited 30 s
// to be sent and 30 s for an answer, and a few seconds are to spare.
static constexpr double LongestSilence = 65;
static constexpr double SendAgainSeconds = 3; // for actions that the host hasn't counted
static constexpr double AnswersKept = 150;    // seconds for which the host can send an answer again

struct WorldCrew::Refusal {
    static constexpr CrewKind Kind{CrewMessage::Refusal, Way::Answer};
    uint32_t action = 0;
    template <class V> void Visit(V& v) { v(action); }
};

struct WorldCrew::Repeat {
    CrewKind kind;
    double every, alive;
    bool each; ///< each computer gets a message of its own
    Again again;
    std::function<Packed(Machine)> build;
    double next = 0;
    struct Sent {
        uint64_t hash = 0;
        double time = 0;
    };
    std::map<Machine, Sent> sent;
};

WorldCrew::WorldCrew(VaelWorld& world) : world(world) {
    Hears<Refusal>([this](auto&, auto& told) { Refused(told.action); });
}
WorldCrew::~WorldCrew() = default;

bool WorldCrew::IsHost() const { return !VaelCrew::Joined(); }
bool WorldCrew::IsLocal(PlayerId player) const { return player && player == VaelCrew::LocalPlayerId(); }

Machine WorldCrew::MachineOf(PlayerId player) const {
    for (auto& [machine, line] : lines) {
        if (player && VaelCrew::PlayerId(machine.netId) == player) return machine;
    }
    return {};
}

void WorldCrew::AddHearer(CrewKind kind, std::function<void(const From&, Reader&)> does) {
    if (!hearers.try_emplace(kind.number, Hearer{kind, std::move(does)}).second)
        throw std::logic_error(Format("Two crew messages have the number {}.", int(kind.number)));
}

void WorldCrew::AddRepeat(CrewKind kind, double every, double alive, bool each, Again again,
                          std::function<Packed(Machine)> build) {
    repeats.emplace_back(new Repeat{kind, every, alive, each, again, std::move(build)});
}

// Connections, and what goes over them

void WorldCrew::Connect(Machine machine, Line line) {
    lines[machine] = std::move(line);
    Arrived(machine); // before the actions, which may depend on what its listeners send
    SendActions();
}

void WorldCrew::Forget(Machine machine) {
    if (lines.erase(machine)) left[machine] = Time::Unscaled();
    if (auto guest = guests.find(machine); guest != guests.end()) guest->second.told = 0;
    std::erase_if(newest, [&](auto& heard) { return heard.first.first == machine; });
    for (auto& repeat : repeats) repeat->sent.erase(machine);
}

std::optional<double> WorldCrew::MissedSince(Machine machine) const {
    auto found = left.find(machine);
    return found == left.end() ? std::nullopt : std::optional(found->second - LongestSilence);
}

uint32_t WorldCrew::CountedOf(Machine guest) const {
    auto found = guests.find(guest);
    return found == guests.end() ? 0 : found->second.counted;
}

uint32_t WorldCrew::ToldOf(Machine guest) const {
    auto found = guests.find(guest);
    return found == guests.end() ? 0 : found->second.told;
}

void WorldCrew::Refuse(const From& from) { SendTo(from.machine, Refusal{from.action}); }

bool WorldCrew::MaySend(Way way) const {
    if (way == Way::Action) return !IsHost(); // also while disconnected: it is sent later
    if (lines.empty()) return false;
    return way == Way::Crew || (way != Way::ToHost) == IsHost();
}

/// Each message begins with:
/// - its `CrewMessage` number
/// - the version
/// - a serial number, only if the message may be lost. It is taken from the clock, so that it keeps growing
///   when this computer comes back with another world.
/// - the number of an action, except in `Crew` and `ToHost` messages
/// An `Action` contains its own number. A `FromHost` message or an `Answer` contains that of the receiver's
/// last action that the host has counted and that has arrived over this connection.
void WorldCrew::SendBytes(Machine to, CrewKind kind, std::span<const uint8_t> body) {
    if (kind.mayBeLost) lastOrder = std::max(lastOrder + 1, uint32_t(uint64_t(Time::Unscaled() * 1000)));
    auto pack = [&](uint32_t action) {
        Writer writer;
        writer.Byte(uint8_t(kind.number));
        writer.Byte(Protocol);
        if (kind.mayBeLost) writer.UInt32(lastOrder);
        if (kind.way != Way::Crew && kind.way != Way::ToHost) writer.UInt32(action);
        writer.Bytes(body);
        return writer.Take();
    };
    Machine host{VaelCrew::HostId()};
    if (kind.way == Way::Action) uncounted.push_back({kind.number, ++lastAction, pack(lastAction)});
    if (kind.way == Way::ToHost || kind.way == Way::Action) to = host;
    if (kind.way == Way::Answer)
        guests[to].answers.push_back({ToldOf(to), Time::Unscaled(), pack(ToldOf(to))});
    for (auto& [machine, line] : lines) {
        if (!to || machine == to)
            line(kind.way == Way::Action ? uncounted.back().bytes : pack(ToldOf(machine)), kind.mayBeLost);
    }
}

/// Sends the host all actions that it hasn't confirmed. It does none of them twice: see `AnswerAgain`.
void WorldCrew::SendActions() {
    nextSending = Time::Unscaled() + SendAgainSeconds;
    auto host = lines.find({VaelCrew::HostId()});
    if (host == lines.end()) return;
    for (const Sent& sent : uncounted) host->second(sent.bytes, false);
}

/// Answers a repeated action again if the first answer may have been lost with an earlier connection.
void WorldCrew::AnswerAgain(const From& from, CrewMessage kind, Reader& deed) {
    Guest& guest = guests[from.machine];
    if (from.action <= guest.told) return;
    guest.told = from.action;
    for (const Guest::Said& said : guest.answers) {
        if (said.action == from.action) lines.at(from.machine)(said.bytes, false);
    }
    if (auto tells = tellsAgain.find(kind); tells != tellsAgain.end()) tells->second(deed);
}

/// Whether a message is over the limit of its kind.
bool WorldCrew::TooOften(Machine from, CrewKind kind) {
    if (paces[{from, kind.number}].Take(1, kind.aMinute / 60.0)) return false;
    if (kind.way != Way::Action) // an action isn't refused: the guest sends it again
        LogErrorOnce(Format("A crewmate's message was refused: number {} came too often.", int(kind.number)));
    return true;
}

void WorldCrew::Receive(Machine machine, std::span<const uint8_t> message) {
    try {
        Reader reader(message);
        auto number = CrewMessage(reader.Byte());
        if (reader.Byte() != Protocol || !lines.contains(machine)) return;
        auto hearer = hearers.find(number);
        if (hearer == hearers.end()) return;

        auto& [kind, does] = hearer->second;
        Way way = kind.way;
        bool fromHost = !IsHost() && machine == Machine{VaelCrew::HostId()};
        bool hostSays = way == Way::FromHost || way == Way::Answer;
        if (hostSays ? !fromHost : way != Way::Crew && !IsHost()) return;

        if (kind.mayBeLost) {
            uint32_t order = reader.UInt32();
            auto [last, first] = newest.try_emplace({machine, number}, order);
            // Drops late messages. A number that is far lower isn't late: after 50 days, the numbers begin
            // again at 0.
            if (!first && last->second - order <= LongestSilence * 1000) return;
            last->second = order;
        }
        if (way != Way::Action && !fromHost && TooOften(machine, kind)) return;
        From from{machine, VaelCrew::PlayerId(machine.netId)};
        if (way == Way::Action) {
            from.action = reader.UInt32();
            Guest& guest = guests[machine];
            if (from.action <= guest.counted) return AnswerAgain(from, number, reader);
            // An action before it may be missing: lost with a connection, or over the limit. All are sent
            // again, in order.
            if (from.action != guest.counted + 1 || TooOften(machine, kind)) return;
            // An action counts even if it is refused, so that the guest's game stops predicting its outcome.
            guest.counted = guest.told = from.action;
        }
        if (hostSays) {
            uint32_t known = reader.UInt32();
            // Messages that may be lost can overtake those that bring the results of actions.
            while (!kind.mayBeLost && !uncounted.empty() && uncounted.front().action <= known)
                uncounted.pop_front();
            if (way == Way::Answer) {
                uint32_t& last = answered[number];
                if (known <= last) return; // the last connection had delivered it after all
                last = known;
            }
        }
        does(from, reader);
    } catch (const InvalidData& error) {
        LogErrorOnce(Format("A crewmate's message was refused: {}", error.what()));
    }
}

void WorldCrew::Step() {
    if (lines.empty()) return;
    double now = Time::Unscaled();
    for (auto& [machine, guest] : guests) {
        while (!guest.answers.empty() && guest.answers.front().at < now - AnswersKept)
            guest.answers.pop_front();
    }
    if (uncounted.empty())
        nextSending = now + SendAgainSeconds;
    else if (now >= nextSending)
        SendActions();
    auto tell = [&](Repeat& repeat) {
        Packed packed;
        if (!repeat.each) packed = repeat.build({});
        for (auto& [machine, line] : lines) {
            if (repeat.each) packed = repeat.build(machine);
            if (packed.hash == 0) continue;
            auto& sent = repeat.sent[machine];
            uint64_t hash = packed.hash;
            if (repeat.again == Again::AfterActions) hash += ToldOf(machine);
            if (hash == sent.hash && now < sent.time + repeat.alive) continue;
            sent = {hash, now};
            SendBytes(machine, repeat.kind, packed.bytes);
        }
    };
    for (auto& repeat : repeats) {
        if (now < repeat->next || !MaySend(repeat->kind.way)) continue;
        repeat->next = now + repeat->every;
        try {
            tell(*repeat);
        } catch (const InvalidData& error) { // the other messages must still be sent
            LogErrorOnce(Format("Crewmates can't be told: {}", error.what()));
        }
    }
}
