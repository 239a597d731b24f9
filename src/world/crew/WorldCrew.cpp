#include "world/crew/WorldCrew.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "services/crew/VaelCrew.h"
#include "world/VaelWorld.h"

#include <stdexcept>

static constexpr uint8_t Protocol = 38; // of all messages; machines of different versions don't play together

struct WorldCrew::Repeat {
    CrewKind kind;
    double every, alive;
    bool each; ///< every machine gets a message of its own
    std::function<Packed(Machine)> build;
    double next = 0;
    struct Sent {
        uint64_t hash = 0;
        double time = 0;
    };
    std::map<Machine, Sent> sent;
};

WorldCrew::WorldCrew(VaelWorld& world) : world(world) {}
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
    if (!hearers.try_emplace(kind.number, Hearer{kind.way, std::move(does)}).second)
        throw std::logic_error(Format("Two crew messages have the number {}.", kind.number));
}

void WorldCrew::AddRepeat(CrewKind kind, double every, double alive, bool each,
                          std::function<Packed(Machine)> build) {
    repeats.emplace_back(new Repeat{kind, every, alive, each, std::move(build)});
}

// Lines

void WorldCrew::Connect(Machine machine, Line line) { lines[machine] = std::move(line); }

void WorldCrew::Forget(Machine machine) {
    lines.erase(machine);
    counted.erase(machine);
    for (auto& repeat : repeats) repeat->sent.erase(machine);
}

bool WorldCrew::MaySend(Way way) const {
    if (lines.empty()) return false;
    return way == Way::Crew || (way == Way::FromHost) == IsHost();
}

void WorldCrew::SendBytes(Machine to, CrewKind kind, std::span<const uint8_t> body) {
    Writer writer;
    writer.Byte(kind.number), writer.Byte(Protocol);
    if (kind.way == Way::Action) writer.UInt32(++lastAction);
    writer.Bytes(body);
    if (kind.way == Way::ToHost || kind.way == Way::Action) to = {VaelCrew::HostId()};
    for (auto& [machine, line] : lines) {
        if (!to || machine == to) line(writer.Data());
    }
}

void WorldCrew::Receive(Machine machine, std::span<const uint8_t> message) {
    try {
        Reader reader(message);
        uint8_t number = reader.Byte();
        if (reader.Byte() != Protocol || !lines.contains(machine)) return;
        auto hearer = hearers.find(number);
        if (hearer == hearers.end()) return;

        Way way = hearer->second.way;
        bool fromHost = !IsHost() && machine == Machine{VaelCrew::HostId()};
        if (way == Way::FromHost ? !fromHost : way != Way::Crew && !IsHost()) return;

        From from{machine, VaelCrew::PlayerId(machine.netId)};
        if (way == Way::Action) {
            from.action = reader.UInt32();
            uint32_t& last = counted[machine];
            if (from.action <= last) return; // it came twice
            last = from.action;              // counted even if it is refused: his prediction ends
        }
        hearer->second.does(from, reader);
    } catch (const InvalidData& error) {
        LogErrorOnce(Format("A crewmate's message was refused: {}", error.what()));
    }
}

void WorldCrew::Step() {
    if (lines.empty()) return;
    double now = Time::Unscaled();
    for (auto& repeat : repeats) {
        if (now < repeat->next || !MaySend(repeat->kind.way)) continue;
        repeat->next = now + repeat->every;
        Packed packed;
        if (!repeat->each) packed = repeat->build({});
        for (auto& [machine, line] : lines) {
            if (repeat->each) packed = repeat->build(machine);
            auto& sent = repeat->sent[machine];
            if (packed.hash == 0 || (packed.hash == sent.hash && now < sent.time + repeat->alive)) continue;
            sent = {packed.hash, now};
            SendBytes(machine, repeat->kind, packed.bytes);
        }
    }
}
